import type { Fields } from "../../core/rules/cloudValues";
import type { OfficePickupState } from "../quotes/officePickup";
import type { Envios99QuoteForm } from "../quotes/quoteForm";
import type { Envios99QuoteResult } from "../quotes/quoteOptions";
import type { ShippingOrder } from "../quotes/shippingOrder";

export type QuoteFormChange = <Field extends keyof Envios99QuoteForm>(
  field: Field,
  value: Envios99QuoteForm[Field],
) => void;

/**
 * The props of the panel in which a parcel is prepared. The page of orders and the sale screen provide all data and
 * actions, since the panel itself neither asks carriers nor saves anything. Actions that are missing aren't offered.
 */
export interface ShippingPanelProps {
  /** The order, or the cart in the form of an order. */
  order: ShippingOrder;
  /** True when the store can't send parcels with 99Envios. */
  locked: boolean;
  form: Envios99QuoteForm;
  result: Envios99QuoteResult | null;
  /** The chosen offer, as it will be saved. */
  quoteSnapshot: Fields | null;
  /** The carrier's answer to the last request for a guide. */
  guideSnapshot?: Fields | null;
  errorMessage?: string;
  busy?: boolean;
  onChange: QuoteFormChange;
  onQuote: () => void;
  onSelectQuote: (quoteId: string) => void;
  /** Saves the quote in the order or in the cart. */
  onSaveQuote: () => void;
  onPrepareGuide?: () => void;
  /** Lets the buyer pay the shipping at the door. Missing for a cart whose shipping the store pays. */
  onIncludeShippingInDeclared?: (quoteId: string) => void;
  onDisableShippingInDeclared?: (quoteId: string) => void;
  /** The id of the offer whose shipping is being added to the amount that the carrier collects. */
  includeShippingQuoteId?: string;
  includeShippingBusy?: boolean;
  /** What the buyer will pay for the shipping once the quote is saved. */
  pendingShippingCharge?: number;
  /** The carrier that the store uses most. It is computed once when the panel opens, since that reads every sale. */
  preferredCarrierKey?: string;
  /** Opens the store's settings. When missing, the warehouse is changed in the panel. */
  onEditOrigin?: () => void;
  /** True for people who may not change the warehouse anywhere. */
  isOriginFixed?: boolean;
  onClearQuote?: () => void;
  onClosePanel?: () => void;
  onPrintGuide?: () => void;
  onMarkGuideExternal?: () => void;
  officePickupState?: OfficePickupState;
  onLoadOfficePickupPoints?: () => void;
  onSelectOfficePickup?: (office: Fields) => void;
  readOnlyGuide?: boolean;
  /** True on the sale screen. */
  cartQuoteMode?: boolean;
}
