/*
 * Shows one record of the day's list as a card: the total with its badge, then the moment, payment
 * method and seller, the customer, the sold lines and the actions. Which actions appear follows
 * from the rights, which the row takes as given and doesn't work out. Loading a record into the
 * cart starts here, with the stores; voiding, editing an order and opening a credit are left to
 * the parent through callbacks. Editing needs a connection, so offline a disabled button stands in
 * for either way of editing.
 */
import { Trash2 } from "lucide-react";
import { toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { toNumber } from "../../core/rules/recordAmounts";
import { asArray, firstText } from "../../core/rules/text";
import { describeSoldItem } from "../../goods/stock/productWeightPricing";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { loadTransactionForEdit } from "../commit/corrections/transactionEditLoader";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { AdjustmentForm } from "./AdjustmentForm";
import { formatMoment } from "./formatMoment";
import type { TodayTransaction } from "./todayTransactions";
import type { TransactionRights } from "./transactionRights";

interface TransactionRowProps {
  transaction: TodayTransaction;
  rights: TransactionRights;
  /**
   * Called directly on the press, with no question asked in the row, so a confirmation or a reason
   * has to come from the receiver.
   */
  onVoid: (sale: TodayTransaction) => void;
  onEditOrder: (order: TodayTransaction) => void;
  /**
   * A parent whose rows can have `opensOrder` must pass this: the button depends on that right
   * alone, and `?.` turns its press into nothing without a callback.
   */
  onOpenCredit?: (credit: TodayTransaction) => void;
}

export function TransactionRow({ transaction, rights, onVoid, onEditOrder, onOpenCredit }: TransactionRowProps) {
  const stores = usePosStores();
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const isOnline = usePosShell(({ settings }) => settings.isOnline);
  const ownName = usePosShell(({ settings }) => settings.selectedProfile?.name);
  const { total, date, paymentMethod, customerName, items, sellerName } = transaction;
  // The seller is named only if it isn't the active profile: Ana sees no name on her own sale, and
  // "Luis" on one of his. The empty text is then dropped by `filter(Boolean)`, so no stray dash is
  // left in the line.
  const otherSeller = sellerName === ownName ? "" : sellerName;
  // `editPlace` chooses the way of editing: "cart" loads the record into the sale, "dialog" hands
  // it to the parent, and an empty value draws no edit button. `mayVoid` and `mayAsk` don't depend
  // on the connection here.
  const { label, tone, editPlace, mayVoid, mayAsk, opensOrder } = rights;
  const [who, nobody] = restaurantMode ? ["Comensal", "Comensal general"] : ["Cliente", "General"];
  return (
    <li className="flex flex-col gap-3 rounded-card border border-line p-3 sm:p-4">
      <div>
        <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1">
          <p className="font-bold text-title tabular-nums">{formatMoney(total)}</p>
          <QuorviStatusBadge label={label} tone={tone} />
        </div>
        <p className="text-muted text-small">
          {[formatMoment(date), firstText(paymentMethod), firstText(otherSeller)].filter(Boolean).join(" - ")}
        </p>
        <p className="break-words text-small">
          {who}: {firstText(customerName) || nobody}
        </p>
      </div>
      <ul className="flex flex-col gap-1 text-small">
        {asArray(items)
          .map(toFields)
          .map((item, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a sale that is over stay where they are
            <li key={place} className="flex justify-between gap-3">
              <span className="min-w-0">{describeSoldItem(item)}</span>
              <span className="tabular-nums">{formatMoney(toNumber(item.price) * toNumber(item.quantity))}</span>
            </li>
          ))}
      </ul>
      {(editPlace || mayVoid) && (
        <div className="flex gap-2 *:flex-1">
          {editPlace && !isOnline && <QuorviSecondaryButton disabled>Editar (con internet)</QuorviSecondaryButton>}
          {editPlace === "cart" && isOnline && (
            <QuorviSecondaryButton onClick={() => loadTransactionForEdit(stores, transaction)}>
              {restaurantMode ? "Editar cobro" : "Editar en carrito"}
            </QuorviSecondaryButton>
          )}
          {editPlace === "dialog" && isOnline && (
            <QuorviSecondaryButton onClick={() => onEditOrder(transaction)}>Editar pedido</QuorviSecondaryButton>
          )}
          {mayVoid && (
            <QuorviPrimaryButton icon={Trash2} onClick={() => onVoid(transaction)} className="bg-bad-ground text-bad">
              Eliminar
            </QuorviPrimaryButton>
          )}
        </div>
      )}
      {opensOrder && (
        <QuorviSecondaryButton onClick={() => onOpenCredit?.(transaction)}>Abrir pedido</QuorviSecondaryButton>
      )}
      {mayAsk && <AdjustmentForm transaction={transaction} />}
    </li>
  );
}
