/*
 * Loads the pickup offices for the quote chosen in the open panel and stores the one that the
 * buyer picks. Both functions read the panel from the desk's state and write back through
 * updatePanel.
 */
import type { Fields } from "../../../core/rules/cloudValues";
import { askPickupOffices } from "../../../shipping/quotes/askCarriers";
import {
  choosePickupOffice,
  describeOfficePickupPlace,
  type OfficePickupState,
} from "../../../shipping/quotes/officePickup";
import type { ShippingDesk } from "../shippingDesk";
import { updatePanel } from "./shippingPanelState";

/** The offices of the chosen carrier, for a buyer who fetches the parcel there. */
export async function listOrderPickupOffices(desk: ShippingDesk): Promise<void> {
  const { panel } = desk.state.getState();
  if (!panel?.quoteSnapshot) return;
  const place = describeOfficePickupPlace(panel.form, panel.quoteSnapshot);
  // Reads the panel again each time, because the quote may change while the carrier is asked. If
  // q1 was asked about and q2 is chosen by then, the answer for q1 is dropped.
  const show = (officePickupState: OfficePickupState) => {
    const { panel: shown } = desk.state.getState();
    const isSameQuote = describeOfficePickupPlace(shown?.form, shown?.quoteSnapshot).quoteId === place.quoteId;
    if (isSameQuote) updatePanel(desk, panel.order.id, { officePickupState });
  };
  show({ status: "loading", offices: [] });
  show(await askPickupOffices(desk.shell.getState().settings, panel.order, place));
}

export function selectOrderPickupOffice(desk: ShippingDesk, office: Fields): void {
  const { panel } = desk.state.getState();
  const change = panel && choosePickupOffice(panel, office);
  // Nothing is written without an open panel or when choosePickupOffice yields no change.
  if (change) updatePanel(desk, panel.order.id, change);
}
