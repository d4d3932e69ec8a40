import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { NO_FILTERS, type OrderFilters } from "../list/orderFilters";
import type { OrderRow } from "../list/orderRow";
import { normalizeOrderSortMode, type OrderSortMode } from "../list/orderSorting";
import type { PendingOrderViewId } from "../list/pendingOrderViews";

/** What somebody chose on the page of orders. Only the way of sorting outlives the visit. */
interface OrdersPageState {
  sortMode: OrderSortMode;
  pendingView: PendingOrderViewId;
  /** The filters of the list of all orders. */
  filters: OrderFilters;
  /** The search text, shared by that list and the pending orders. */
  searchText: string;
}

export function createOrdersPageState(storeId: string): OrdersPageState {
  return {
    sortMode: readOrdersSortMode(storeId),
    pendingView: "shipping",
    filters: NO_FILTERS,
    searchText: "",
  };
}

const getSortModeKey = (storeId: string) => `quorvi-orders-sort-mode:${storeId || "store"}`;

function readOrdersSortMode(storeId: string): OrderSortMode {
  return normalizeOrderSortMode(readStored(getSortModeKey(storeId)));
}

/** Sorts all lists of the page, also at the next visit of this store's. */
export function chooseSortMode(state: OrdersPageState, storeId: string, sortMode: OrderSortMode): OrdersPageState {
  writeStored(getSortModeKey(storeId), sortMode);
  return { ...state, sortMode };
}

/** The list of all orders opens with the newest of every day. */
export function openAllOrders(state: OrdersPageState, storeId: string): OrdersPageState {
  return chooseSortMode({ ...state, filters: { ...state.filters, day: "" } }, storeId, "recent");
}

export interface OpenOrderDetail {
  entry: OrderListEntry;
  /** The tab to go back to, or empty. */
  originTab: string;
  /** The key of the open menu; empty without one. */
  openMenuKey: string;
}

/**
 * Opens the detail of an order that another page, a notification or a link asks for. They pass its record, or as much
 * as they know. Returns null while the order has to be waited for, since a notification can arrive before it. Until all
 * rows are loaded, only an id proves that the right one is there.
 */
export function openRequestedDetail(
  request: Fields,
  rows: readonly OrderRow[],
  isComplete = true,
): OpenOrderDetail | null {
  const ids = [request.id, request.orderId, request.saleId].map((id) => toText(id).trim()).filter(Boolean);
  const number = toText(request.orderNumber).trim();
  const entry = findRequestedRow(rows, ids, isComplete ? number : "")?.entry;
  if (!entry && !isComplete) return null;
  if (!entry && request.notificationOpen && (number || ids.length > 0)) return null;
  const shown = entry ?? readAsEntry(request);
  return {
    entry: shown,
    originTab: toText(toFields(request.returnContext).tab),
    openMenuKey: request.openActionsMenu ? getOrderMenuKey(shown, "detail") : "",
  };
}

/** A record that isn't listed, such as one that this device doesn't have yet. */
function readAsEntry(request: Fields): OrderListEntry {
  const { id, status, sourceType } = request;
  const isOther = sourceType === "sale" || sourceType === "layaway";
  return { ...request, id: toText(id), status: toText(status), sourceType: isOther ? sourceType : "order" };
}

/** The open detail's entry in its present state: somebody may cancel the order from there. */
export function followOpenEntry(entry: OrderListEntry, rows: readonly OrderRow[]): OrderListEntry {
  return rows.find(({ sourceType, id }) => sourceType === entry.sourceType && id === entry.id)?.entry ?? entry;
}

/** Where an order is shown: in a pending view, among all orders, in its own detail, or elsewhere. */
export type OrderPlace = PendingOrderViewId | "all" | "detail" | "main";

/** A key for the menu of an order in one place. An order can be in two lists, and its menu is open in only one. */
export function getOrderMenuKey({ sourceType, id }: Fields, place: OrderPlace = "main"): string {
  return `${place}:${toText(sourceType) || "order"}:${toText(id)}`;
}

/** Two orders can have one number: it counts where no id leads to one. */
function findRequestedRow(rows: readonly OrderRow[], ids: readonly string[], number: string): OrderRow | undefined {
  const isNamed = ({ id, sourceType, record }: OrderRow) =>
    [id, record.orderId, sourceType === "sale" ? record.id : record.saleId].some((own) => ids.includes(toText(own)));
  return (
    (ids.length > 0 ? rows.find(isNamed) : undefined) ??
    (number ? rows.find(({ record }) => toText(record.orderNumber).trim() === number) : undefined)
  );
}
