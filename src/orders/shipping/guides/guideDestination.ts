import type { StoreRow } from "../../../core/rules/storeRow";
import { applyOrderShippingPatch, buildOrderShippingPatch } from "../../../shipping/guides/orderShippingPatch";
import {
  listRecipientChanges,
  type ParcelRecipient,
  readLabelRecipient,
  readSoldRecipient,
} from "../../../shipping/guides/parcelRecipient";
import { keepTypedDetails } from "../../../shipping/quotes/quoteForm";
import { withCurrentCustomer } from "../quotes/shippingPanelState";
import type { PendingGuideRequest, ShippingDesk } from "../shippingDesk";

/** What the recipient of a guide follows from. */
export type PreparedGuide = Pick<PendingGuideRequest, "order" | "originalOrder" | "form" | "quoteSnapshot">;

/**
 * Returns whom the label will name, worked out as the request itself is: from the order with its chosen offer, what
 * somebody typed for this parcel, and the customer as they are now.
 */
export function readGuideRecipient(
  desk: ShippingDesk,
  { order, originalOrder, form, quoteSnapshot }: PreparedGuide,
): ParcelRecipient {
  const shown = originalOrder ?? order;
  const patch = buildOrderShippingPatch(keepTypedDetails(quoteSnapshot, form, shown), shown);
  return readLabelRecipient(withCurrentCustomer(desk, applyOrderShippingPatch(shown, patch)));
}

/** Returns whom the sale names. An order whose guide is prepared has its customer of today, so the listed one counts. */
export const readSoldTo = ({ shell }: ShippingDesk, order: StoreRow): ParcelRecipient =>
  readSoldRecipient(shell.getState().data.orders.find(({ id }) => id === order.id) ?? order);

/** Returns true for a parcel that goes to somebody or to a place that its sale doesn't name. */
export const isRedirected = (desk: ShippingDesk, guide: PreparedGuide): boolean =>
  listRecipientChanges(readGuideRecipient(desk, guide), readSoldTo(desk, guide.order)).length > 0;
