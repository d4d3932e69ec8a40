/*
 * Hands an order's shipping event to the shell's notification action, and does nothing for an
 * order without an id.
 */
import type { Fields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { ShippingDesk } from "./shippingDesk";

/** Tells the people who look after the parcels. */
export function reportShippingEvent({ shell }: ShippingDesk, eventType: string, order: Fields, status: string): void {
  const orderId = toText(order.id);
  const { settings, actions } = shell.getState();
  if (!orderId) return;
  // No time goes in, so the same failure of one order repeats its key.
  const dedupeKey = [eventType, settings.activeStoreId, orderId, status].join(":");
  actions.onShippingNotification({ eventType, orderId, status, dedupeKey });
}
