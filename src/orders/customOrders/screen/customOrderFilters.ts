import {
  type CustomOrderStatus,
  paymentPendingStatus,
  reservedCustomOrderStatusIds,
} from "../../../sales/customOrders/customOrderStatuses";
import { parseIsoDateAtNoon } from "../../../ui/controls/calendarDates";
import { type CustomOrderEntry, readFirstTime } from "./customOrderEntries";

const FIXED_FILTERS = {
  active: "Activos",
  balance: "Con saldo",
  overdue: "Vencidos",
  completed_recent: "Completados",
  all: "Todos",
} as const;

type FixedFilter = keyof typeof FIXED_FILTERS;

/** One of the fixed filters, or the id of a step. */
export type CustomOrderStatusFilter = FixedFilter | `status:${string}`;

const isFixed = (filter: string): filter is FixedFilter => Object.hasOwn(FIXED_FILTERS, filter);

export function isValidCustomOrderFilter(filter: unknown): filter is CustomOrderStatusFilter {
  return typeof filter === "string" && (isFixed(filter) || /^status:./.test(filter));
}

export interface CustomOrderChip {
  id: CustomOrderStatusFilter;
  label: string;
  /** The step's colour; missing for a fixed filter. */
  color?: string;
}

/** The chips above the list: the store's steps, and removed ones in which there are still orders. */
export function listCustomOrderChips(
  statuses: readonly CustomOrderStatus[],
  entries: readonly CustomOrderEntry[],
): CustomOrderChip[] {
  const offered = statuses.filter(({ hidden, requiresShipping }) => !hidden && !requiresShipping);
  const carried = entries.filter(({ isCompleted }) => !isCompleted).map(({ storedStatus }) => storedStatus);
  const chips = new Map<string, CustomOrderChip>();
  for (const { id, label, color } of [...offered, ...carried]) {
    if (!id || chips.has(id) || [paymentPendingStatus.id, ...reservedCustomOrderStatusIds].includes(id)) continue;
    chips.set(id, { id: `status:${id}`, label, color });
  }
  const production = chips.get("production");
  chips.delete("production");
  const fix = (id: FixedFilter): CustomOrderChip => ({ id, label: FIXED_FILTERS[id] });
  return [
    fix("active"),
    ...(production ? [production] : []),
    fix("balance"),
    ...chips.values(),
    ...[fix("overdue"), fix("completed_recent"), fix("all")],
  ];
}

export const customOrderSortModes = [
  { value: "recent", label: "Más recientes" },
  { value: "due", label: "A vencer" },
] as const;

export type CustomOrderSortMode = (typeof customOrderSortModes)[number]["value"];

/** Sorted by due date, the earliest promise comes first. Orders without one come last, with those whose promise was kept. */
export function sortCustomOrders(entries: readonly CustomOrderEntry[], mode: CustomOrderSortMode): CustomOrderEntry[] {
  const readDueDate = ({ isCompleted, dueDate }: CustomOrderEntry) => (!isCompleted && dueDate) || NEVER;
  const compareDueDates = (one: CustomOrderEntry, other: CustomOrderEntry) =>
    mode === "due" ? readDueDate(one).localeCompare(readDueDate(other)) : 0;
  return [...entries].sort((one, other) => compareDueDates(one, other) || other.createdAt - one.createdAt);
}

const NEVER = "9999-12-31";

interface ShownTime {
  /** YYYY-MM-DD. */
  today: string;
  /** A time in milliseconds: orders completed before it don't count as recent. */
  completedSince: number;
}

/** The orders of a filter in the order that they came in, the open ones first; the history by when they were completed. */
export function filterCustomOrders(
  entries: readonly CustomOrderEntry[],
  filter: CustomOrderStatusFilter,
  { today, completedSince }: ShownTime,
): CustomOrderEntry[] {
  const wasCompletedRecently = ({ isCompleted, customOrder }: CustomOrderEntry) =>
    isCompleted && readFirstTime(customOrder.completedAt, customOrder.updatedAt) >= completedSince;
  const isShown: Record<FixedFilter, (entry: CustomOrderEntry) => boolean> = {
    active: ({ isCompleted }) => !isCompleted,
    balance: ({ hasBalance, creditDue }) => hasBalance || creditDue > 0,
    overdue: ({ isCompleted, dueDate }) => !isCompleted && dueDate !== "" && dueDate < today,
    completed_recent: wasCompletedRecently,
    all: (entry) => !entry.isCompleted || wasCompletedRecently(entry),
  };
  const isInStatus = ({ status, storedStatus, isCompleted }: CustomOrderEntry) =>
    [status.id, storedStatus.id].some((id) => filter === `status:${id}`) && (status.final || !isCompleted);
  const shown = entries.filter(isFixed(filter) ? isShown[filter] : isInStatus);
  if (filter === "completed_recent") return shown.sort((one, other) => other.completedAt - one.completedAt);
  return shown.sort((one, other) => Number(one.isCompleted) - Number(other.isCompleted));
}

const DAY_MS = 86_400_000;

/** How near the promised day is. */
export function describeCustomOrderDueDate(dueDate: string, today: string) {
  const due = parseIsoDateAtNoon(dueDate);
  const now = parseIsoDateAtNoon(today);
  if (!due || !now) return { label: "Sin vencimiento", tone: "neutral" } as const;
  const days = Math.round((due.getTime() - now.getTime()) / DAY_MS);
  if (days < 0) return { label: "Vencido", tone: "danger" } as const;
  if (days === 0) return { label: "Vence hoy", tone: "warning" } as const;
  if (days <= 3) return { label: `Vence en ${days} dias`, tone: "warning" } as const;
  return { label: due.toLocaleDateString("es-CO"), tone: "neutral" } as const;
}
