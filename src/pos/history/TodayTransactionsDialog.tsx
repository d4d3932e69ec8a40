import { type ComponentProps, memo, useCallback, useDeferredValue, useMemo, useState } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findProductByCode } from "../../goods/stock/findProduct";
import { getOrderDialogEditBlockReason } from "../../sales/records/orderEditGuards";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { EmptyPlace, showAll } from "../../ui/EmptyPlace";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";
import { describeUnknownCode } from "../cart/scannedCodes";
import { leaveToOperation } from "../commit/corrections/restaurantBills";
import { findCancellationProblem } from "../commit/corrections/saleCancellation";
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
  const { returned, found, seeAll } = useReturnedProduct(transactions);
  const openedAt = useOpeningTime(transactions.length);
  // A busy day has hundreds: the others follow while somebody looks at the newest.
  const shown = useDeferredValue(found, found.slice(0, SHOWN_AT_ONCE));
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
  if (found.length === 0) {
    return <EmptyPlace text={`Ninguna de estas transacciones tiene ${returned?.name}.`} action={showAll(seeAll)} />;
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
    <>
      {returned && (
        <div className="mb-3 flex items-center justify-between gap-3">
          <p className="min-w-0">Con {returned.name}</p>
          <QuorviSecondaryButton onClick={seeAll} className="shrink-0">
            Ver todo
          </QuorviSecondaryButton>
        </div>
      )}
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
    </>
  );
});

/** Finds the transactions with a product that somebody brings back. Its code is read here, and isn't for the next customer's cart. */
function useReturnedProduct(transactions: TodayTransaction[]) {
  const { shell } = usePosStores();
  const [returned, setReturned] = useState<InventoryProduct>();
  useKeyboardWedgeScanner((code) => {
    const { data, actions } = shell.getState();
    const product = findProductByCode(data.activeInventory, code);
    if (product) setReturned(product);
    else actions.showNotification(describeUnknownCode(code), "error");
  });
  const found = useMemo(
    () => (returned ? transactions.filter(({ items }) => holdsProduct(items, returned.id)) : transactions),
    [transactions, returned],
  );
  return { returned, found, seeAll: () => setReturned(undefined) };
}

const holdsProduct = (items: unknown, wantedId: string) =>
  asArray(items)
    .map(toFields)
    .some(({ productId, id }) => (productId || id) === wantedId);

/** A list that stays open gives nobody more time than they had when they opened it, unless something was sold since. */
function useOpeningTime(transactionCount: number): number {
  const [opening, setOpening] = useState(() => ({ transactionCount, time: Date.now() }));
  if (opening.transactionCount === transactionCount) return opening.time;
  const reopening = { transactionCount, time: Date.now() };
  setOpening(reopening);
  return reopening.time;
}
