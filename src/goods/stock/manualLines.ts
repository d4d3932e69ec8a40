export const MANUAL_SOURCE = "manual_cart_item";

/** Typed by hand, with no product and no stock behind it. */
export function isManualCartItem(line: { manual?: unknown; manualCartItem?: unknown; source?: unknown }): boolean {
  return Boolean(line.manualCartItem || line.manual) || line.source === MANUAL_SOURCE;
}
