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
 * What the page of orders and the sale screen give the panel in which a parcel is prepared. They hold everything that it
 * shows: the panel itself asks no carrier and writes nothing. What a host leaves out isn't offered.
 */
export interface ShippingPanelProps {
  /** The order, or the cart in the form of one. */
  order: ShippingOrder;
  /** The store sends nothing with 99Envios. */
  locked: boolean;
  form: Envios99QuoteForm;
  result: Envios99QuoteResult | null;
  /** The chosen offer, as it will be saved. */
  quoteSnapshot: Fields | null;
  /** What the carrier answered to the last request of a guide. */
  guideSnapshot?: Fields | null;
  errorMessage?: string;
  busy?: boolean;
  onChange: QuoteFormChange;
  onQuote: () => void;
  onSelectQuote: (quoteId: string) => void;
  /** On the order, or into the cart. */
  onSaveQuote: () => void;
  onPrepareGuide?: () => void;
  onIncludeShippingInDeclared?: (quoteId: string) => void;
  onDisableShippingInDeclared?: (quoteId: string) => void;
  /** The offer whose shipping is being put into the collection. */
  includeShippingQuoteId?: string;
  includeShippingBusy?: boolean;
  /** What the buyer will pay for the shipping once it is saved. */
  pendingShippingCharge?: number;
  /** Worked out once for each opening: it takes reading every sale. */
  preferredCarrierKey?: string;
  /** Leads to the store's settings; without it the warehouse is changed in the panel. */
  onEditOrigin?: () => void;
  /** Whoever quotes here may change the warehouse nowhere. */
  isOriginFixed?: boolean;
  onClearQuote?: () => void;
  onClosePanel?: () => void;
  onPrintGuide?: () => void;
  onMarkGuideExternal?: () => void;
  officePickupState?: OfficePickupState;
  onLoadOfficePickupPoints?: () => void;
  onSelectOfficePickup?: (office: Fields) => void;
  readOnlyGuide?: boolean;
  /** On the sale screen. */
  cartQuoteMode?: boolean;
}
