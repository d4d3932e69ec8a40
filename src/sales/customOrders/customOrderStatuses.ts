import type { StoreRecord } from "../../core/rules/accountRecords";
import { readPosition, toFields } from "../../core/rules/cloudValues";
import { normalizeHexColor } from "../../core/rules/colours";
import { asArray, toText } from "../../core/rules/text";

/** A step in the making of an order, as the store names it. */
export interface CustomOrderStatus {
  id: string;
  label: string;
  /** As #rrggbb. */
  color: string;
  /** The step in which a new order begins. */
  initial: boolean;
  /** True if nothing is left to make. */
  final: boolean;
  /** True for a step that only orders to be sent go through. */
  requiresShipping: boolean;
  /** True if the step is kept for older orders, and no longer offered. */
  hidden: boolean;
  order: number;
}

const created: CustomOrderStatus = {
  id: "created",
  label: "Creado",
  color: "#ef4444",
  initial: true,
  final: false,
  requiresShipping: false,
  hidden: false,
  order: 0,
};

export const defaultCustomOrderStatuses: readonly CustomOrderStatus[] = [
  created,
  { ...created, id: "production", label: "En produccion", color: "#f97316", initial: false, order: 1 },
  { ...created, id: "done", label: "Terminado", color: "#22c55e", initial: false, final: true, order: 2 },
];

/** The step for finished work that isn't fully paid. It needs no entry in the store's list. */
export const paymentPendingStatus: CustomOrderStatus = {
  ...created,
  id: "payment_pending",
  label: "Pagado",
  color: "#111827",
  initial: false,
  final: true,
};

/** Ids of the delivery's own steps, which no step of the making may have. */
export const reservedCustomOrderStatusIds = ["pending_shipping", "pending_delivery", "sent", "shipped", "delivered"];

const PLAIN_COLOR = "#111827";

/** The store's steps in order. Something is always offered, and among it a beginning and an end. */
export function normalizeCustomOrderStatuses(stored: unknown = defaultCustomOrderStatuses): CustomOrderStatus[] {
  const own = asArray(stored)
    .map(readStatus)
    .filter(({ id }) => !reservedCustomOrderStatusIds.includes(id))
    .sort((a, b) => a.order - b.order);
  const statuses = own.length > 0 ? own : defaultCustomOrderStatuses;
  const firstShown = statuses.find(({ hidden }) => !hidden) ?? statuses[0];
  const shown = statuses.filter((status) => !status.hidden || status === firstShown);
  const lastShown = shown.at(-1);
  const hasInitial = shown.some(({ initial }) => initial);
  const hasFinal = shown.some(({ final }) => final);
  return statuses.map((status, order) => {
    const isShown = shown.includes(status);
    return {
      ...status,
      hidden: !isShown,
      initial: isShown && (hasInitial ? status.initial : status === firstShown),
      final: isShown && (hasFinal ? status.final : status === lastShown),
      order,
    };
  });
}

function readStatus(stored: unknown, position: number): CustomOrderStatus {
  const { id, label, color, initial, final, requiresShipping, hidden, order } = toFields(stored);
  return {
    id: toText(id).trim() || `status-${position + 1}`,
    label: toText(label).trim() || `Estado ${position + 1}`,
    color: normalizeHexColor(color) || (defaultCustomOrderStatuses[position]?.color ?? PLAIN_COLOR),
    initial: Boolean(initial),
    final: Boolean(final),
    requiresShipping: Boolean(requiresShipping),
    hidden: Boolean(hidden),
    order: readPosition(order, position),
  };
}

/** The steps that a store's record holds, an older one's too. */
export function getStoreCustomOrderStatuses(store: StoreRecord): CustomOrderStatus[] {
  return normalizeCustomOrderStatuses(toFields(store.customOrderSettings).statuses ?? store.customOrderStatuses);
}

export function getInitialCustomOrderStatus(stored?: unknown): CustomOrderStatus {
  return normalizeCustomOrderStatuses(stored).find(({ initial }) => initial) ?? created;
}
