import type { Fields } from "../../core/rules/cloudValues";
import { askPickupOffices } from "../../shipping/quotes/askCarriers";
import { choosePickupOffice, describeOfficePickupPlace } from "../../shipping/quotes/officePickup";
import type { PosStores } from "../sale/posSaleState";
import { changeCartQuote, getIdleCartQuote } from "./cartQuoteTasks";

/** Looks up where the chosen carrier could keep the parcel for the buyer. */
export async function loadCartOfficePickupPoints(stores: PosStores): Promise<void> {
  const quote = getIdleCartQuote(stores);
  if (!quote?.quoteSnapshot) return;
  const { order, form, quoteSnapshot } = quote;
  changeCartQuote(stores, quote, { officePickupState: { status: "loading", offices: [] } });
  const place = describeOfficePickupPlace(form, quoteSnapshot);
  const officePickupState = await askPickupOffices(stores.shell.getState().settings, order, place);
  // The offices are those of one carrier: another may be chosen by now.
  if (stores.sale.getState().cartQuote?.quoteSnapshot !== quoteSnapshot) return;
  changeCartQuote(stores, quote, { officePickupState });
}

export function selectCartOfficePickup(stores: PosStores, office: Fields): void {
  const quote = getIdleCartQuote(stores);
  const change = quote && choosePickupOffice(quote, office);
  if (change) changeCartQuote(stores, quote, change);
}
