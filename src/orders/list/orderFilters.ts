import { isVoid } from "../../core/rules/orderState";
import { countSameEnds } from "../../core/rules/sameEnds";
import { mapInSlices, type SlicedWork } from "../../core/runtime/slices";
import { isOrderReadyToDispatch, isPickupExpected } from "../../sales/records/awaitingOrders";
import { createDayCheck } from "../../sales/records/orderDates";
import { type NamedProfile, nameCashier, type OrderCashier, usualPaymentLabels } from "../../sales/records/orderLabels";
import { isOrderDispatched } from "../../sales/records/orderStatus";
import { listOpenRows, type OrderRow } from "./orderRow";

type OrderStatusChipId = "all" | "pending_shipping" | "pending_delivery" | "delivered" | "sent" | "canceled";

interface OrderStatusChip {
  id: OrderStatusChipId;
  label: string;
  includes(row: OrderRow): boolean;
}

/** Nearly all rows are over: their status says it in one word, and needn't be read as carriers and older versions write it. */
const isCancelled = (row: OrderRow) => (row.isOver ? row.status === "canceled" : isVoid(row.record));
const isDispatched = (row: OrderRow) => row.isOver || isOrderDispatched(row.entry);

export const orderStatusChips: readonly OrderStatusChip[] = [
  { id: "all", label: "Todos", includes: (row) => !isCancelled(row) },
  {
    id: "pending_shipping",
    label: "Pendiente envío",
    includes: (row) => !row.isOver && isOrderReadyToDispatch(row.entry),
  },
  {
    id: "pending_delivery",
    label: "Pendiente entrega",
    includes: (row) => row.status === "pending_delivery" || (!row.isOver && isPickupExpected(row.entry)),
  },
  { id: "delivered", label: "Completado", includes: ({ status }) => status === "delivered" },
  { id: "sent", label: "Enviados", includes: (row) => !isCancelled(row) && row.hasParcel && isDispatched(row) },
  { id: "canceled", label: "Anulados", includes: isCancelled },
];

/** The chosen filters. An empty text filters nothing. */
export interface OrderFilters {
  chip: OrderStatusChipId;
  /** A local day, as yyyy-mm-dd. */
  day: string;
  /** Labels, as `listFilterOptions` gives them. */
  cashier: string;
  payment: string;
}

export const NO_FILTERS: OrderFilters = { chip: "all", day: "", cashier: "", payment: "" };

/** The rows among which the filters have to look. */
export function listPossibleRows(rows: readonly OrderRow[], { chip }: OrderFilters): readonly OrderRow[] {
  return chip === "pending_shipping" || chip === "pending_delivery" ? listOpenRows(rows) : rows;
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

/** All sellers and payment methods that occur in the list. */
export interface OrderFilterChoices {
  cashiers: readonly OrderCashier[];
  payments: readonly string[];
}

export const NO_CHOICES: OrderFilterChoices = { cashiers: [], payments: [] };

/** Counts the rows once, and then those that come and go. */
export function createOrderFilterChoices() {
  let known = {
    rows: [] as readonly OrderRow[],
    cashiers: new Map<string, { cashier: OrderCashier; count: number }>(),
    payments: new Map<string, number>(),
  };
  return function* follow(rows: readonly OrderRow[]): SlicedWork<OrderFilterChoices> {
    const [cashiers, payments] = [new Map(known.cashiers), new Map(known.payments)];
    const countBy = (step: 1 | -1) => (row: OrderRow) => {
      const { cashier, paymentLabel } = row;
      const key = `${cashier.id}/${cashier.knownName}`;
      cashiers.set(key, { cashier, count: (cashiers.get(key)?.count ?? 0) + step });
      payments.set(paymentLabel, (payments.get(paymentLabel) ?? 0) + step);
      // This also reads all that the other filters ask of a row.
      return row.hasParcel;
    };
    const [start, end] = countSameEnds(known.rows, rows);
    yield* mapInSlices(known.rows.slice(start, known.rows.length - end), countBy(-1));
    yield* mapInSlices(rows.slice(start, rows.length - end), countBy(1));
    known = { rows, cashiers, payments };
    return {
      cashiers: [...cashiers.values()].filter(({ count }) => count > 0).map(({ cashier }) => cashier),
      payments: [...payments].filter(([, count]) => count > 0).map(([label]) => label),
    };
  };
}

/** The filters' options sorted by name. The usual payment methods are always among them. */
export function listFilterOptions({ cashiers, payments }: OrderFilterChoices, profiles: readonly NamedProfile[]) {
  const names = cashiers.map((cashier) => nameCashier(cashier, profiles));
  return { cashiers: [...new Set(names)].sort(), payments: [...new Set([...usualPaymentLabels, ...payments])].sort() };
}
