import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { NO_FILTERS, type OrderFilters } from "../list/orderFilters";
import type { OrderRow } from "../list/orderRow";
import { normalizeOrderSortMode, type OrderSortMode } from "../list/orderSorting";
import type { PendingOrderViewId } from "../list/pendingOrderViews";

/** What somebody chose on the page of orders. Only how it is sorted outlives the visit. */
interface OrdersPageState {
  sortMode: OrderSortMode;
  pendingView: PendingOrderViewId;
  /** Of the list of all orders. */
  filters: OrderFilters;
  /** One text for that list and for what is pending. */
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

/** For all lists of the page, and for the next visit of this store's. */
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
  /** Empty for a closed menu. */
  openMenuKey: string;
}

/**
 * Another page, a notification or a link asks for an order, with its record or with as much as it knows. Null while it has to
 * wait: a notification can be faster than the order that it tells of. Until the rows are complete, only an id tells that the
 * right one is there already.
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

/** What the open detail shows, as it has become since: somebody may cancel it from there. */
export function followOpenEntry(entry: OrderListEntry, rows: readonly OrderRow[]): OrderListEntry {
  return rows.find(({ sourceType, id }) => sourceType === entry.sourceType && id === entry.id)?.entry ?? entry;
}

/** Where an order is shown: in a pending view, among all orders, in its own detail, or elsewhere. */
export type OrderPlace = PendingOrderViewId | "all" | "detail" | "main";

/** One order can be in two lists. Its menu is open and its summary is shown in one of them. */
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
