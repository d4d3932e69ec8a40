import { type Fields, toFields } from "../../core/rules/cloudValues";
import type { TeamProfile } from "../../core/rules/profiles";
import { asArray, toText } from "../../core/rules/text";
import {
  getCustomOrderStatusesForOrder,
  type OrderWithWork,
  readStatusId,
} from "../../sales/customOrders/customOrderState";
import { type CustomOrderStatus, reservedCustomOrderStatusIds } from "../../sales/customOrders/customOrderStatuses";

/** The store's own, normalised: there is always one. */
type Statuses = readonly CustomOrderStatus[];

/** The steps that somebody can move an order to by hand: those of the making, and "Pagado" while something is owed. */
export function getCustomOrderPageStatuses(order: Fields, statuses: Statuses): CustomOrderStatus[] {
  return getCustomOrderStatusesForOrder(statuses, order, { includeDeliveryStatuses: false });
}

/**
 * The order's place among the offered steps. If the store no longer offers its step, the last offered one before it
 * counts.
 */
function getCustomOrderStatusIndex(order: Fields, offered: Statuses, statuses: Statuses): number {
  const id = readStatusId(order) || offered[0]?.id;
  const place = offered.findIndex((status) => status.id === id);
  if (place >= 0) return place;
  if (reservedCustomOrderStatusIds.includes(id ?? "")) return Math.max(0, offered.length - 1);
  const before = statuses.slice(0, statuses.findIndex((status) => status.id === id) + 1);
  return Math.max(
    0,
    offered.findLastIndex((status) => before.some((earlier) => earlier.id === status.id)),
  );
}

/** The step that an order's card shows. */
export function getShownCustomOrderStatus(order: Fields, statuses: Statuses): CustomOrderStatus | undefined {
  const offered = getCustomOrderPageStatuses(order, statuses);
  return offered[getCustomOrderStatusIndex(order, offered, statuses)];
}

/** The step that follows; the same one again at the end. */
export function getNextCustomOrderStatus(
  order: Fields,
  offered: Statuses,
  statuses: Statuses,
): CustomOrderStatus | undefined {
  const id = readStatusId(order);
  const place = offered.findIndex((status) => status.id === id);
  if (place >= 0) return offered[place + 1] ?? offered[place];
  if (reservedCustomOrderStatusIds.includes(id)) return offered.at(-1);
  const known = statuses.findIndex((status) => status.id === id);
  if (known < 0) return offered[0];
  const later = statuses.slice(known + 1);
  return offered.find((step) => later.some((status) => status.id === step.id)) ?? offered.at(-1);
}

/** The fields in which an order keeps the step of its work. */
export interface StatusFields extends Fields {
  statusId: string;
  statusLabel: string;
  statusColor: string;
  isCompleted: boolean;
  completedAt: unknown;
}

/** What changes in the work when it takes a step. Its history says who did it. */
export function takeCustomOrderStep(
  { customOrder }: OrderWithWork,
  status: StatusFields,
  { selectedProfile, now }: { selectedProfile: TeamProfile | null; now: string },
) {
  const { statusId: previousStatusId, statusHistory } = toFields(customOrder);
  const { id: profileId = "", name: profileName = "" } = selectedProfile ?? {};
  const { statusId, statusLabel } = status;
  const who = { changedAt: now, profileId, profileName };
  const entry = { previousStatusId: toText(previousStatusId), statusId, statusLabel, ...who };
  return { ...status, lastStatusChangedAt: now, statusHistory: [...asArray(statusHistory), entry] };
}
