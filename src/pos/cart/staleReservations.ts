import type { Fields } from "../../core/rules/cloudValues";
import { asArray, toLowerText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";

const STALE_AFTER_MS = 2 * 60 * 60 * 1_000;

/** When a buyer's order took its goods off the shelf, in milliseconds; 0 where nobody knows. */
export function getInventoryReservationTimeMs({ inventoryReservedAt, createdAt }: Fields): number {
  return toTimestampMs(inventoryReservedAt) ?? toTimestampMs(createdAt) ?? 0;
}

/**
 * Whether the order still holds goods: they left the shelf when the buyer sent it, and are neither sold nor returned.
 */
export function holdsReservedStock(order: Fields | null | undefined): boolean {
  return toLowerText(order?.inventoryReservationState).trim() === "reserved";
}

/** Whether the order's goods are still on the shelf, where whoever comes first may buy them. */
export function leavesStockOnShelf(order: Fields): boolean {
  return toLowerText(order.inventoryReservationState).trim() === "released";
}

/** The store has neither sold nor turned it down. */
function isWaitingReservation(order: Fields): boolean {
  const isOpen = ["pending", "loaded"].includes(toLowerText(order.status || "pending"));
  return isOpen && holdsReservedStock(order) && asArray(order.inventoryRecipes).length > 0;
}

/** Whether somebody has to look into the order, since nothing else returns its goods. */
export function isStaleInventoryReservation(order: Fields, nowMs: number): boolean {
  const reservedAtMs = getInventoryReservationTimeMs(order);
  return isWaitingReservation(order) && reservedAtMs > 0 && nowMs - reservedAtMs >= STALE_AFTER_MS;
}

/** Such orders, the longest-waiting first. */
export function listStaleInventoryReservations<Order extends Fields>(orders: readonly Order[], nowMs: number): Order[] {
  return orders
    .filter((order) => isStaleInventoryReservation(order, nowMs))
    .sort((first, second) => getInventoryReservationTimeMs(first) - getInventoryReservationTimeMs(second));
}

/** When the next of them will have waited too long, in milliseconds; 0 when none will. */
export function getNextReservationStaleTime(orders: readonly Fields[], nowMs: number): number {
  const times = orders
    .filter(isWaitingReservation)
    .map((order) => getInventoryReservationTimeMs(order))
    .filter((reservedAtMs) => reservedAtMs > 0 && reservedAtMs + STALE_AFTER_MS > nowMs);
  return times.length > 0 ? Math.min(...times) + STALE_AFTER_MS : 0;
}

export function formatInventoryReservationAge(order: Fields, nowMs: number): string {
  const reservedAtMs = getInventoryReservationTimeMs(order);
  if (!reservedAtMs) return "mas de 2 horas";
  const minutes = Math.max(0, Math.floor((nowMs - reservedAtMs) / 60_000));
  const hours = Math.floor(minutes / 60);
  const rest = `${minutes % 60} min`;
  if (!hours) return rest;
  return minutes % 60 ? `${hours} h ${rest}` : `${hours} h`;
}
