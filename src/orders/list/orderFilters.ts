import { prepareRecordSearch } from "../../core/rules/recordSearch";
import { countSameEnds } from "../../core/rules/sameEnds";
import { isOrderReadyToDispatch } from "../../pos/records/awaitingOrders";
import { createDayCheck } from "../../pos/records/orderDates";
import { isOrderCancelled, isOrderDispatched } from "../../pos/records/orderStatus";
import { type NamedProfile, nameCashier, type OrderCashier, usualPaymentLabels } from "./orderLabels";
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

/** Whether a row passes all of them. */
export function createOrderFilter(
  { chip, day, cashier, payment }: OrderFilters,
  profiles: readonly NamedProfile[],
): (row: OrderRow) => boolean {
  const { includes } = orderStatusChips.find(({ id }) => id === chip) ?? { includes: () => true };
  const isOfDay = day ? createDayCheck(day) : () => true;
  return (row) =>
    includes(row) &&
    (!day || isOfDay(row.date)) &&
    (!payment || row.paymentLabel === payment) &&
    (!cashier || nameCashier(row.cashier, profiles) === cashier);
}

/**
 * What there is to choose from: who sold anything, and how it was paid, with the usual methods always. It counts the rows
 * once, and then those that come and go.
 */
export function createOrderFilterOptions() {
  let counted: readonly OrderRow[] = [];
  const cashiers = new Map<string, { cashier: OrderCashier; count: number }>();
  const payments = new Map<string, number>();

  const count = (rows: readonly OrderRow[], by: 1 | -1) => {
    for (const { cashier, paymentLabel } of rows) {
      const key = `${cashier.id}/${cashier.knownName}`;
      cashiers.set(key, { cashier, count: (cashiers.get(key)?.count ?? 0) + by });
      payments.set(paymentLabel, (payments.get(paymentLabel) ?? 0) + by);
    }
  };

  const followRows = (rows: readonly OrderRow[]) => {
    const [start, end] = countSameEnds(counted, rows);
    count(counted.slice(start, counted.length - end), -1);
    count(rows.slice(start, rows.length - end), 1);
    counted = rows;
  };

  return (rows: readonly OrderRow[], profiles: readonly NamedProfile[]) => {
    // A list that opens begins with none: what was counted last still holds.
    if (rows.length > 0) followRows(rows);
    const names = [...cashiers.values()]
      .filter((sold) => sold.count > 0)
      .map((sold) => nameCashier(sold.cashier, profiles));
    const methods = [...payments].filter(([, paid]) => paid > 0).map(([label]) => label);
    return { cashiers: [...new Set(names)].sort(), payments: [...new Set([...usualPaymentLabels, ...methods])].sort() };
  };
}

const readFiltered = (rows: readonly OrderRow[]) =>
  rows.filter((row) => row.hasParcel && row.paymentLabel && row.cashier);

/** Reads what the filters ask of each row while the page is idle, and gives what stops it. */
export const prepareOrderFilters = (rows: readonly OrderRow[]) => prepareRecordSearch(readFiltered, rows);
