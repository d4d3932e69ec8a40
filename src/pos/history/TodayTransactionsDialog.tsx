import { type ComponentProps, memo, useCallback, useDeferredValue, useState } from "react";
import { toText } from "../../core/rules/text";
import { getOrderDialogEditBlockReason } from "../../sales/records/orderEditGuards";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { leaveToOperation } from "../commit/restaurantBills";
import { findCancellationProblem } from "../commit/saleCancellation";
import { mayApproveDiscounts, mayEditOrdersInCart } from "../sale/posDerived";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { TransactionRow } from "./TransactionRow";
import type { TodayTransaction } from "./todayTransactions";
import { findNewestCorrectable, findTransactionRights } from "./transactionRights";
import { useTodayTransactions } from "./useTodayTransactions";
import { VoidSaleDialog } from "./VoidSaleDialog";

/** The day looked back on at the till: what was sold, and what of it can be put right. */
export function TodayTransactionsDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const openCredit = usePosShell(({ actions }) => actions.onOpenCreditOrder);
  const [voided, setVoided] = useState<TodayTransaction>();
  const startTransactionVoid = useCallback(
    (transaction: TodayTransaction) => {
      const text = "Anula o corrige esta cuenta desde Operación para conservar su trazabilidad.";
      if (leaveToOperation(stores, transaction, text)) return;
      const shell = stores.shell.getState();
      // Before they have written why.
      const problem = findCancellationProblem(shell, transaction);
      if (problem) shell.actions.showNotification(problem, "error");
      else setVoided(transaction);
    },
    [stores],
  );
  const startOrderEdit = useCallback(
    (order: TodayTransaction) => {
      const { actions } = stores.shell.getState();
      const reason = getOrderDialogEditBlockReason(order);
      if (reason) actions.showNotification(reason, "error");
      else actions.onEditOrderAtDoor({ ...order, sourceType: "order", status: toText(order.status) });
    },
    [stores],
  );
  return (
    <>
      <QuorviModal
        isOpen
        onClose={onClose}
        title={restaurantMode ? "Cobros directos de hoy y ayer" : "Mis transacciones de hoy"}
        maxWidth="sm:max-w-3xl"
        backLayerId="pos:cashier-history"
        backLayerLabel={restaurantMode ? "Cobros directos" : "Mis transacciones"}
        backLayerPriority={900}
      >
        <TransactionList onVoid={startTransactionVoid} onEditOrder={startOrderEdit} onOpenCredit={openCredit} />
      </QuorviModal>
      {voided && <VoidSaleDialog sale={voided} onClose={() => setVoided(undefined)} />}
    </>
  );
}

/** About as many as fit on a screen. */
const SHOWN_AT_ONCE = 5;

type TransactionListProps = Pick<ComponentProps<typeof TransactionRow>, "onVoid" | "onEditOrder" | "onOpenCredit">;

const TransactionList = memo(function TransactionList(actions: TransactionListProps) {
  const settings = usePosShell((shell) => shell.settings);
  const transactions = useTodayTransactions();
  const openedAt = useOpeningTime(transactions.length);
  // A busy day has hundreds: the others follow while somebody looks at the newest.
  const shown = useDeferredValue(transactions, transactions.slice(0, SHOWN_AT_ONCE));
  if (transactions.length === 0) {
    return (
      <EmptyPlace
        text={
          settings.restaurantMode
            ? "Aún no hay cobros directos registrados hoy. Las comandas viven en Operación."
            : "Aún no tienes transacciones registradas hoy."
        }
      />
    );
  }
  const onlooker = {
    openedAt,
    isApprover: mayApproveDiscounts(settings),
    mayOpenOrders: actions.onOpenCredit !== undefined,
    hasCart: settings.inventoryEnabled,
    mayEditOrdersInCart: mayEditOrdersInCart(settings),
    newestId: findNewestCorrectable(transactions),
  };
  return (
    <ul className="flex flex-col gap-3">
      {shown.map((transaction) => (
        <TransactionRow
          key={transaction.id}
          transaction={transaction}
          rights={findTransactionRights(transaction, onlooker)}
          {...actions}
        />
      ))}
    </ul>
  );
});

/** A list that stays open gives nobody more time than they had when they opened it, unless something was sold since. */
function useOpeningTime(transactionCount: number): number {
  const [opening, setOpening] = useState(() => ({ transactionCount, time: Date.now() }));
  if (opening.transactionCount === transactionCount) return opening.time;
  const reopening = { transactionCount, time: Date.now() };
  setOpening(reopening);
  return reopening.time;
}
