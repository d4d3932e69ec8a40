/*
 * Loads the pickup offices for the quote in the open shipping panel and stores the one that is
 * picked. Both functions do nothing without a panel and a quote snapshot, and both write their
 * results through updatePanel. Listing passes through "loading" to either the carrier's answer or
 * "failed_safe"; selecting sets "selected".
 */
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { askPickupOffices } from "../../shipping/quotes/askCarriers";
import {
  describeOfficePickupPlace,
  normalizeOfficePickupSelection,
  type OfficePickupState,
} from "../../shipping/quotes/officePickup";
import type { ShippingDesk } from "./shippingDesk";
import { updatePanel } from "./shippingPanelState";

/** The offices of the chosen carrier, for a buyer who fetches the parcel there. */
export async function listOrderPickupOffices(desk: ShippingDesk): Promise<void> {
  const { panel } = desk.state.getState();
  if (!panel?.quoteSnapshot) return;
  const { carrier, cityDane, quoteId } = describeOfficePickupPlace(panel.form, panel.quoteSnapshot);
  const show = (officePickupState: OfficePickupState) => {
    const { panel: shown } = desk.state.getState();
    // The panel is read anew for each result, since it may have changed while the carrier was
    // being asked. An answer to a quote that is no longer the one shown is dropped.
    const isSameQuote = describeOfficePickupPlace(shown?.form, shown?.quoteSnapshot).quoteId === quoteId;
    if (isSameQuote) updatePanel(desk, panel.order.id, { officePickupState });
  };
  show({ status: "loading", offices: [] });
  try {
    show(await askPickupOffices(desk.shell.getState().settings, panel.order, { carrier, cityDane }));
  } catch (error) {
    show({ status: "failed_safe", offices: [], message: firstText(toFields(error).message) });
  }
}

export function selectOrderPickupOffice(desk: ShippingDesk, office: Fields): void {
  const { panel } = desk.state.getState();
  if (!panel?.quoteSnapshot || office.pickupEnabled !== true) return;
  const { form, quoteSnapshot, officePickupState } = panel;
  const officePickup = normalizeOfficePickupSelection(office, describeOfficePickupPlace(form, quoteSnapshot));
  if (!officePickup) return;
  // The office goes into both the form and the quote snapshot, so that the two agree. The loaded
  // offices stay in officePickupState, and an earlier error message is cleared.
  updatePanel(desk, panel.order.id, {
    form: { ...form, officePickup },
    quoteSnapshot: { ...quoteSnapshot, officePickup },
    officePickupState: { ...officePickupState, status: "selected" },
    errorMessage: "",
  });
}
