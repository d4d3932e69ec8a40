import { toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { toValidDate } from "../../core/rules/text";
import { OWN_CORRECTION_MS } from "../../sales/records/saleCorrections";
import type { TodayTransaction } from "./todayTransactions";

/** What whoever looks at a transaction may do with it. */
export interface TransactionRights {
  label: string;
  tone: "success" | "warning" | "danger";
  /** The place where it is changed: the cart, or a dialog for people who aren't administrators. */
  editPlace?: "cart" | "dialog";
  mayVoid: boolean;
  /** Ask an administrator for either. */
  mayAsk: boolean;
  /** True if the page of orders changes and voids it, for whoever isn't asked here. */
  opensOrder?: boolean;
}

interface Onlooker {
  isApprover: boolean;
  mayOpenOrders: boolean;
  mayEditOrdersInCart: boolean;
  /** Stores without an inventory type each sale in one line. */
  hasCart: boolean;
  /** When they opened the list. */
  openedAt: number;
  /** The newest that a cashier could have got wrong. */
  newestId: string | undefined;
}

export function findTransactionRights(
  transaction: TodayTransaction,
  { isApprover, mayOpenOrders, mayEditOrdersInCart, hasCart, openedAt, newestId }: Onlooker,
): TransactionRights {
  const { id, date, transactionKind, localFirst } = transaction;
  const nothing = { mayVoid: false, mayAsk: false };
  const { pendingSync, operation } = toFields(localFirst);
  if (pendingSync && operation === "cancel") {
    return { ...nothing, label: "Anulacion pendiente de sincronizar", tone: "warning" };
  }
  // Its stock is back on the shelf, so any further change would count twice.
  if (isVoid(transaction)) return { ...nothing, label: "Anulada", tone: "danger" };
  if (transactionKind === "order") {
    const editPlace = mayEditOrdersInCart ? "cart" : "dialog";
    return { ...nothing, label: "Pedido editable", tone: "success", editPlace };
  }
  const waiting = transaction.isChangeAsked && "Esperando autorización";
  if (transactionKind === "layaway") {
    const opensOrder = isApprover && mayOpenOrders;
    return {
      ...nothing,
      label: waiting || "Fiado creado",
      tone: "warning",
      mayAsk: !opensOrder && !waiting,
      opensOrder,
    };
  }
  const isFresh = id === newestId && openedAt - toValidDate(date).getTime() <= OWN_CORRECTION_MS;
  if (!isApprover && !isFresh && hasCart && transaction.isEditApproved) {
    return { ...nothing, label: "Edición autorizada", tone: "success", editPlace: "cart" };
  }
  if (!isApprover && !isFresh) {
    return { ...nothing, label: waiting || "Requiere autorización", tone: "warning", mayAsk: !waiting };
  }
  const editPlace = hasCart ? "cart" : undefined;
  return { ...nothing, label: "Cambio directo permitido", tone: "success", editPlace, mayVoid: true };
}

/** Store credit is never a cashier's own to correct. What the administrators have agreed to change stands before the rest. */
export function findNewestCorrectable(transactions: readonly TodayTransaction[]): string | undefined {
  return transactions.find(({ transactionKind, isEditApproved }) => transactionKind !== "layaway" && !isEditApproved)
    ?.id;
}
