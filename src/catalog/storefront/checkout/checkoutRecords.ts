import type { CatalogCheckout } from "../../../core/backend/checkoutLaunchers";
import type { ServiceChannel } from "../../../goods/menu/menuData";

/**
 * What buyers' pages and the cloud tell each other about an order. A page says which products it wants, and the cloud alone
 * what they cost.
 */
export interface CheckoutLine {
  productId: string;
  variantId: string;
  addonIds: string[];
  quantity: number;
  catalogMode: "retail" | "wholesale";
}

/** Why a cart is refused: the store has so many left of these goods. */
export interface GoodsLack {
  productId: string;
  /** Empty where the whole product is meant. */
  variantId: string;
  unitsLeft: number;
}

/** Who buys, as the cloud keeps them: the id is that of their saved form. */
export interface BuyerSnapshot {
  id: string;
  name: string;
  phone: string;
  document: string;
  email: string;
  address: string;
  neighborhood: string;
  city: string;
  department: string;
  answers: readonly { id: string; label?: string; type?: string; value: string | string[] }[];
  /** DANE's code of the municipality, once somebody looked it up. */
  localityCode?: string;
}

/** What every question about a cart says of it. */
export interface CheckoutCart {
  catalogId: string;
  items: CheckoutLine[];
  promotionCode: string;
  promotionCampaignId: string;
}

export interface CheckoutDelivery {
  mode: "pickup" | "shipping";
  shippingQuoteId: string;
  shippingOptionId: string;
  restaurantDeliveryQuoteId: string;
}

/** Of `catalogCheckoutShippingOptions`. */
export interface ShippingOptionsRequest extends CheckoutCart {
  customer: BuyerSnapshot;
  /** With what the carrier asks for collecting the money, over the prepaid offer that the buyer has. */
  paymentMode?: "cash_on_delivery";
  baseShippingQuoteId?: string;
  baseShippingOptionId?: string;
}

/** Of `catalogCheckoutQuote`. */
export interface CheckoutQuoteRequest extends CheckoutCart {
  delivery: CheckoutDelivery;
}

export interface CheckoutShippingOption {
  id: string;
  carrierName: string;
  estimatedPrice: number;
  estimatedDelivery: string;
}

/** Of `catalogCheckoutShippingOptions`. The first option is the one that is used. */
export interface ShippingOptionsAnswer {
  quoteId: string;
  expiresAt: string;
  options: CheckoutShippingOption[];
  cashOnDelivery?: boolean;
}

export type CheckoutProvider = "mercadopago" | "wompi" | "epayco" | "bold" | "transfer" | "cashondelivery";

export interface CheckoutPaymentMethod {
  id: string;
  provider: CheckoutProvider;
  label: string;
  isDefault: boolean;
  /** "breb" pays to a key, anything else to an account. */
  transferMethod?: string;
  bank?: string;
  accountType?: string;
  transferKeyMasked?: string;
  numberMasked?: string;
  subtotal: number;
  shipping: number;
  /** What the store adds for this gateway. */
  adjustmentAmount: number;
  total: number;
  /** The carrier has said what it asks for collecting the money. */
  finalShippingQuote?: boolean;
}

export interface CheckoutQuote {
  subtotal: number;
  /** Before the discount. */
  originalSubtotal: number;
  discountAmount: number;
  promotion: { name: string } | null;
  shipping: number;
  total: number;
  cashOnDeliveryPolicy: { enabled: boolean; minimumSubtotal: number };
}

/** Of `catalogCheckoutQuote`. */
export interface CheckoutQuoteAnswer {
  quote: CheckoutQuote;
  methods: CheckoutPaymentMethod[];
}

export interface CheckoutStartRequest extends CheckoutCart {
  methodId: string;
  /** What the buyer reads that it costs, paid so. An order that costs more by now isn't made. */
  shownTotal: number;
  customer: BuyerSnapshot;
  delivery: CheckoutDelivery;
  notificationConsent: { whatsappNotifications: boolean };
  /** The same for each try of one order. */
  idempotencyKey: string;
  /** Whoever shows it may follow the order. */
  trackingAccessToken: string;
  /** The page that the buyer is on: a gateway sends them back there, if it is one of this catalog's. */
  returnUrl: string;
}

/** These end a session; in any other state it is still in progress. */
export const FINAL_CHECKOUT_SESSION_STATUSES = [
  ...(["approved", "cash_on_delivery_created", "declined", "cancelled", "refunded"] as const),
  ...(["chargeback", "expired", "failed", "rejected"] as const),
];

export type CheckoutSessionStatus =
  (typeof FINAL_CHECKOUT_SESSION_STATUSES)[number] | "awaiting_transfer" | "pending_gateway";

export interface CheckoutSessionView {
  id: string;
  orderId: string;
  status: CheckoutSessionStatus;
  total: number;
  /** How its gateway's page is opened. */
  checkout?: CatalogCheckout;
  /** Nothing comes of the order, and the store returns the money. */
  isPaidInVain?: boolean;
}

export interface TransferInstructions {
  orderId: string;
  total: number;
  transferMethod: string;
  bank: string;
  accountType: string;
  accountNumber: string;
  transferKey: string;
  transferKeyType: string;
  holderName: string;
  holderDocumentType: string;
  holderDocument: string;
  instructions: string;
  /** How long the buyer still has. */
  paymentWindowMinutes: number;
  /** The time is over, or the store has closed the account: nobody pays any more without asking, and the numbers are empty. */
  isExpired?: boolean;
}

export interface CashOnDeliveryResult {
  orderId: string;
  carrierName: string;
  shipping: number;
  total: number;
}

/** Of `catalogCheckoutStart`: the session, and what belongs to the kind of payment. */
export interface CheckoutStartResult {
  session: CheckoutSessionView;
  transfer?: TransferInstructions;
  cashOnDelivery?: CashOnDeliveryResult;
}

/** Of `catalogCheckoutCancel`: the buyer hasn't paid at the gateway, and the goods go back at once. */
export interface CheckoutCancelRequest {
  sessionId: string;
  /** The `trackingAccessToken` that the order was made with. */
  accessToken: string;
}

/** Of `catalogPublicSubmitOrder`: an order that the buyer then talks over with the store. */
export interface SubmitOrderRequest extends CheckoutCart {
  orderNumber: string;
  /** The same for each try of one order. */
  idempotencyKey: string;
  /** As the buyer sends it to the store. */
  message: string;
  /** The id of the buyer's saved form. */
  customerId: string;
  source: "premium_store_public" | "basic_catalog_public";
  /** A restaurant's binding price for bringing it; empty without one. */
  restaurantDeliveryQuoteId: string;
  /** How a restaurant's guest gets it, by the address of their menu: prices may depend on it. */
  serviceChannel: ServiceChannel;
}
