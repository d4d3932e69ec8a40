import { type CustomOrderStatus, normalizeCustomOrderStatuses } from "../../sales/customOrders/customOrderStatuses";

type Statuses = readonly CustomOrderStatus[];

/**
 * Returns the corrected states, but with their names as they are being typed. Correcting a name at once would remove
 * the blank before the next word.
 */
export function showTypedStatuses(typed: Statuses): CustomOrderStatus[] {
  const labels = new Map(typed.map(({ id, label }) => [id, label]));
  return normalizeCustomOrderStatuses(typed).map((status) => ({
    ...status,
    label: labels.get(status.id) ?? status.label,
  }));
}

export function createStatus(statuses: Statuses): CustomOrderStatus[] {
  const flags = { initial: false, final: false, requiresShipping: false, hidden: false };
  const status = { id: `custom-${Date.now()}`, label: "Nuevo estado", color: "#111827", ...flags };
  return normalizeCustomOrderStatuses([
    ...normalizeCustomOrderStatuses(statuses),
    { ...status, order: statuses.length },
  ]);
}

/** Moves a state up (-1) or down (1). Does nothing at the ends of the list. */
export function moveStatus(statuses: Statuses, id: string, step: -1 | 1): CustomOrderStatus[] {
  const moved = normalizeCustomOrderStatuses(statuses);
  const from = moved.findIndex((status) => status.id === id);
  const [status, neighbour] = [moved[from], moved[from + step]];
  if (!status || !neighbour) return moved;
  moved[from] = neighbour;
  moved[from + step] = status;
  return normalizeCustomOrderStatuses(moved.map((each, order) => ({ ...each, order })));
}

/** Changes a state. If it was the only first or last one, another state takes that role. */
export function changeStatus(statuses: Statuses, id: string, changes: Partial<CustomOrderStatus>): CustomOrderStatus[] {
  return normalizeCustomOrderStatuses(
    normalizeCustomOrderStatuses(statuses).map((status) => (status.id === id ? { ...status, ...changes } : status)),
  );
}

export function isOnlyVisibleStatus(statuses: Statuses, { id, hidden }: CustomOrderStatus): boolean {
  return !hidden && statuses.every((status) => status.hidden || status.id === id);
}
