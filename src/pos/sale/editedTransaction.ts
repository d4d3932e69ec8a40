import { type Fields, toFields } from "../../core/rules/cloudValues";
import { MIXED_PAYMENT_METHOD } from "../../core/rules/methodNames";
import { readAmount } from "../../core/rules/recordAmounts";
import { asArray, firstText, toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { applyInventoryPlan, buildInventoryPlan } from "../../goods/stock/inventoryPlan";
import { isDispatchStockPending } from "../../sales/records/inventoryDispatch";
import { normalizeSaleItems, type SaleItem } from "../../sales/records/saleItems";
import { getPersistedSaleId } from "../../sales/records/saleOrderLinks";
import { holdsReservedStock } from "../cart/staleReservations";
import type { EditedTransaction, PosSaleState } from "./posSaleState";
import type { PosData } from "./posShell";

/** Whether store credit is being changed. Earlier payments belong to the credit. */
export function isEditingStoreCredit({ editingLayaway }: Pick<PosSaleState, "editingLayaway">): boolean {
  return editingLayaway?.transactionKind === "layaway";
}

/** Whether the payment method has to stay, because the money comes later: on credit, or at the door. */
export function keepsPaymentMethod({ editingLayaway }: Pick<PosSaleState, "editingLayaway">): boolean {
  return editingLayaway !== null && editingLayaway.transactionKind !== "sale";
}

/**
 * What the carrier gets for the order; undefined if nobody knows. Where nothing was to be brought until now, nobody does: the
 * price that is typed is for whoever brings it.
 */
export function getEditedCarrierAmount({ editingLayaway }: Pick<PosSaleState, "editingLayaway">): number | undefined {
  return readAmount(toFields(editingLayaway?.shipping).providerAmount) || undefined;
}

/**
 * The order that is changed, or that shows the credit that is. Of a sale, what the page of orders showed of it: its order or
 * itself; empty for one that was opened at the till.
 */
export function getEditedOrderId(edited: EditedTransaction): string {
  const { transactionKind, adminOrderEditSource, persistedOrderId, orderId, layawaySnapshot, id } = edited;
  const requestedId = toFields(adminOrderEditSource).id;
  if (transactionKind === "sale") return firstText(requestedId);
  const ownId = transactionKind === "order" ? id : "";
  return firstText(requestedId, persistedOrderId, orderId, toFields(layawaySnapshot).orderId, ownId);
}

/** The account that its transfer went to; empty without one. */
export function getTransferredAccountId(paid: Fields): string {
  const isTransferred = ["Transferencia", MIXED_PAYMENT_METHOD].includes(toText(paid.paymentMethod));
  const { financeWalletId, paymentWalletId, financeWalletSnapshot } = paid;
  return isTransferred ? firstText(financeWalletId, paymentWalletId, toFields(financeWalletSnapshot).id) : "";
}

interface HeldGoods {
  /** The transaction, or the buyer's order, that has taken them. */
  taker: object;
  stock: PosData["activeInventory"];
  sellable: InventoryProduct[];
}

let latest: HeldGoods | undefined;

/**
 * What can be sold: whoever changes a sale can sell its own units again, and a buyer gets what the catalog holds back for
 * their order.
 */
export function getSellableInventory(
  sale: Pick<PosSaleState, "editingLayaway" | "loadedCatalogOrder" | "loadedCatalogOrderId">,
  data: PosData,
): PosData["activeInventory"] {
  const { editingLayaway: edited, loadedCatalogOrder: order } = sale;
  const { activeInventory: stock } = data;
  const reserving = order?.id === sale.loadedCatalogOrderId && holdsReservedStock(order) ? order : null;
  const taker = edited ?? reserving;
  if (!taker) return stock;
  if (latest?.taker !== taker || latest.stock !== stock) {
    const itemsToRestore = edited ? listEditedItems(edited, data) : normalizeSaleItems(taker.items);
    const returned = buildInventoryPlan({ itemsToRestore, activeInventory: stock });
    latest = { taker, stock, sellable: applyInventoryPlan(stock, returned) };
  }
  return latest.sellable;
}

function listEditedItems(edited: EditedTransaction, { allSales, orders }: PosData): SaleItem[] {
  // After a reload, only its name is known.
  const findRecord = () =>
    edited.transactionKind === "sale"
      ? allSales.find(({ id }) => id === getPersistedSaleId(edited))
      : orders.find(({ id }) => id === getEditedOrderId(edited));
  return listTakenItems(toFields(edited.items ? edited : findRecord()), toFields(edited.layawaySnapshot));
}

/**
 * The units that a transaction has taken. None for an order that waits for its parcel, or for store credit that took no
 * stock.
 */
export function listTakenItems(transaction: object, layaway: { stockAdjusted?: unknown } = {}): SaleItem[] {
  const hasTaken = !isDispatchStockPending(transaction) && layaway.stockAdjusted !== false;
  return hasTaken ? (asArray(toFields(transaction).items) as SaleItem[]) : [];
}
