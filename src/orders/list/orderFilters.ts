import { prepareRecordSearch } from "../../core/rules/recordSearch";
import { isOrderReadyToDispatch } from "../../pos/records/awaitingOrders";
import { createDayCheck } from "../../pos/records/orderDates";
import { isOrderCancelled, isOrderDispatched } from "../../pos/records/orderStatus";
import { type NamedProfile, nameCashier, usualPaymentLabels } from "./orderLabels";
import type { OrderRow } from "./orderRow";

export type OrderStatusChipId = "all" | "pending_shipping" | "pending_delivery" | "delivered" | "sent" | "canceled";

interface OrderStatusChip {
  id: OrderStatusChipId;
  label: string;
  includes(row: OrderRow): boolean;
}

/** Nearly all rows are over: their status says it in one word, and needn't be read as carriers and older versions write it. */
const isCancelled = (row: OrderRow) => (row.isOver ? row.status === "canceled" : isOrderCancelled(row));
const isDispatched = (row: OrderRow) => row.isOver || isOrderDispatched(row.entry);

export const orderStatusChips: readonly OrderStatusChip[] = [
  { id: "all", label: "Todos", includes: (row) => !isCancelled(row) },
  {
    id: "pending_shipping",
    label: "Pendiente envío",
    includes: (row) => !row.isOver && isOrderReadyToDispatch(row.entry),
  },
  { id: "pending_delivery", label: "Pendiente entrega", includes: ({ status }) => status === "pending_delivery" },
  { id: "delivered", label: "Completado", includes: ({ status }) => status === "delivered" },
  { id: "sent", label: "Enviados", includes: (row) => !isCancelled(row) && row.hasParcel && isDispatched(row) },
  { id: "canceled", label: "Anulados", includes: isCancelled },
];

/** What somebody wants to see. An empty text is no filter. */
export interface OrderFilters {
  chip: OrderStatusChipId;
  /** A local day, as yyyy-mm-dd. */
  day: string;
  /** Labels, as `listOrderFilterOptions` gives them. */
  cashier: string;
  payment: string;
}

export function filterOrders(
  rows: readonly OrderRow[],
  { chip, day, cashier, payment }: OrderFilters,
  profiles: readonly NamedProfile[],
): OrderRow[] {
  const { includes } = orderStatusChips.find(({ id }) => id === chip) ?? { includes: () => true };
  const isOfDay = day ? createDayCheck(day) : () => true;
  return rows.filter(
    (row) =>
      includes(row) &&
      (!day || isOfDay(row.date)) &&
      (!payment || row.paymentLabel === payment) &&
      (!cashier || nameCashier(row.cashier, profiles) === cashier),
  );
}

/** What there is to choose from: who sold anything, and how it was paid, with the usual methods always. */
export function listOrderFilterOptions(rows: readonly OrderRow[], profiles: readonly NamedProfile[]) {
  const cashiers = new Set<string>();
  const payments = new Set(usualPaymentLabels);
  for (const row of rows) {
    cashiers.add(nameCashier(row.cashier, profiles));
    payments.add(row.paymentLabel);
  }
  return { cashiers: [...cashiers].sort(), payments: [...payments].sort() };
}

/** Reads what the filters ask of each row while the page is idle, and gives what stops it. */
export function prepareOrderFilters(rows: readonly OrderRow[]): () => void {
  const read = (some: readonly OrderRow[]) => some.filter((row) => row.hasParcel && row.paymentLabel && row.cashier);
  return prepareRecordSearch(read, rows);
}
