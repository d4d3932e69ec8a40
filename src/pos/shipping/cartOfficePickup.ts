import type { Fields } from "../../core/rules/cloudValues";
import { askPickupOffices } from "../../shipping/quotes/askCarriers";
import { describeOfficePickupPlace, normalizeOfficePickupSelection } from "../../shipping/quotes/officePickup";
import type { PosStores } from "../sale/posSaleState";
import { changeCartQuote, getIdleCartQuote } from "./cartQuoteTasks";

/** Looks up where the chosen carrier could keep the parcel for the buyer. */
export async function loadCartOfficePickupPoints(stores: PosStores): Promise<void> {
  const quote = getIdleCartQuote(stores);
  if (!quote?.quoteSnapshot) return;
  const { order, form, quoteSnapshot } = quote;
  changeCartQuote(stores, quote, { officePickupState: { status: "loading", offices: [] } });
  const place = describeOfficePickupPlace(form, quoteSnapshot);
  const officePickupState = await askPickupOffices(stores.shell.getState().settings, order, place).catch((error) => ({
    status: "failed_safe",
    offices: [],
    message: error instanceof Error ? error.message : "",
  }));
  // The offices are those of one carrier: another may be chosen by now.
  if (stores.sale.getState().cartQuote?.quoteSnapshot !== quoteSnapshot) return;
  changeCartQuote(stores, quote, { officePickupState });
}

export function selectCartOfficePickup(stores: PosStores, office: Fields): void {
  const quote = getIdleCartQuote(stores);
  if (!quote?.quoteSnapshot || office.pickupEnabled !== true) return;
  const { form, quoteSnapshot, officePickupState } = quote;
  const officePickup = normalizeOfficePickupSelection(office, describeOfficePickupPlace(form, quoteSnapshot));
  if (!officePickup) return;
  changeCartQuote(stores, quote, {
    form: { ...form, officePickup },
    quoteSnapshot: { ...quoteSnapshot, officePickup },
    officePickupState: { ...officePickupState, status: "selected" },
    errorMessage: "",
  });
}
