import type { Fields } from "../../core/rules/cloudValues";
import type { OfficePickupState } from "../../shipping/quotes/officePickup";
import type { Envios99QuoteForm } from "../../shipping/quotes/quoteForm";
import type { Envios99QuoteResult } from "../../shipping/quotes/quoteOptions";
import type { ShippingOrder } from "../../shipping/quotes/shippingOrder";

/** The window in which the cart's parcel is quoted, and what somebody has done there. */
export interface CartShippingQuoteState {
  /** The cart in the form of an order. Its shipping isn't part of it yet. */
  order: ShippingOrder;
  /** The signature of the cart that was quoted. */
  cartSignature: string;
  form: Envios99QuoteForm;
  result: Envios99QuoteResult | null;
  /** The chosen offer. */
  quoteSnapshot: Fields | null;
  errorMessage: string;
  officePickupState: OfficePickupState;
  /** Carriers are being asked: the window can't be closed, and nothing else begins. */
  isBusy: boolean;
  /** The offer whose shipping is being put into the collection. */
  includingQuoteId: string;
  preferredCarrierKey: string;
}
