import type { CatalogCheckout } from "../../../core/backend/checkoutLaunchers";
import type { ServiceChannel } from "../../../goods/menu/menuData";

/**
 * The messages about orders between buyers' pages and the cloud. A page names the products, and only the cloud decides
 * what they cost.
 */
export interface CheckoutLine {
  productId: string;
  variantId: string;
  addonIds: string[];
  quantity: number;
  catalogMode: "retail" | "wholesale";
}

/** The reason why a cart is refused: the store has only this many left. */
export interface GoodsLack {
  productId: string;
  /** The id of the variant. Empty if it concerns the whole product. */
  variantId: string;
  unitsLeft: number;
}

/** The buyer as the cloud has saved them. The id is that of their form. */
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
  /** The official code of the municipality by DANE, if it was looked up. */
  localityCode?: string;
}

/** The part about the cart, which all of these requests contain. */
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

/** The request of `catalogCheckoutShippingOptions`. */
export interface ShippingOptionsRequest extends CheckoutCart {
  customer: BuyerSnapshot;
  /**
   * Set to ask for the price with collection of the money. It is based on the prepaid offer that the buyer already has.
   */
  paymentMode?: "cash_on_delivery";
  baseShippingQuoteId?: string;
  baseShippingOptionId?: string;
}

/** The request of `catalogCheckoutQuote`. */
export interface CheckoutQuoteRequest extends CheckoutCart {
  delivery: CheckoutDelivery;
}

export interface CheckoutShippingOption {
  id: string;
  carrierName: string;
  estimatedPrice: number;
  estimatedDelivery: string;
}

/** The answer of `catalogCheckoutShippingOptions`. The first option is the one that is used. */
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
  /** The kind of transfer: "breb" pays to a key, anything else to an account. */
  transferMethod?: string;
  bank?: string;
  accountType?: string;
  transferKeyMasked?: string;
  numberMasked?: string;
  subtotal: number;
  shipping: number;
  /** The surcharge that the store adds for this gateway. */
  adjustmentAmount: number;
  total: number;
  /** True once the carrier has confirmed its price with collection of the money. */
  finalShippingQuote?: boolean;
}

export interface CheckoutQuote {
  subtotal: number;
  /** The subtotal before the discount. */
  originalSubtotal: number;
  discountAmount: number;
  promotion: { name: string } | null;
  shipping: number;
  total: number;
  cashOnDeliveryPolicy: { enabled: boolean; minimumSubtotal: number };
}

/** The answer of `catalogCheckoutQuote`. */
export interface CheckoutQuoteAnswer {
  quote: CheckoutQuote;
  methods: CheckoutPaymentMethod[];
}

export interface CheckoutStartRequest extends CheckoutCart {
  methodId: string;
  /** The total that the buyer has seen for this method. If the order costs more by now, it isn't placed. */
  shownTotal: number;
  customer: BuyerSnapshot;
  delivery: CheckoutDelivery;
  notificationConsent: { whatsappNotifications: boolean };
  /** The same for each try of one order. */
  idempotencyKey: string;
  /** The secret that allows its owner to follow the order. */
  trackingAccessToken: string;
  /** The address of the buyer's page. A gateway sends them back there, if it is a page of this catalog. */
  returnUrl: string;
}

/** The states that end a session. In any other state it is still in progress. */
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
  /** Says how to open the gateway's page. */
  checkout?: CatalogCheckout;
  /** True when the order won't be fulfilled, and the store returns the money. */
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
  /** The minutes that the buyer still has. */
  paymentWindowMinutes: number;
  /**
   * True when the time is over or the store has closed the account. The account's numbers are empty then, so that
   * nobody pays without asking.
   */
  isExpired?: boolean;
}

export interface CashOnDeliveryResult {
  orderId: string;
  carrierName: string;
  shipping: number;
  total: number;
}

/** The answer of `catalogCheckoutStart`: the session, and the details of the chosen kind of payment. */
export interface CheckoutStartResult {
  session: CheckoutSessionView;
  transfer?: TransferInstructions;
  cashOnDelivery?: CashOnDeliveryResult;
}

/**
 * The request of `catalogCheckoutCancel`, for a buyer who hasn't paid at the gateway. The goods are released at once.
 */
export interface CheckoutCancelRequest {
  sessionId: string;
  /** The `trackingAccessToken` with which the order was placed. */
  accessToken: string;
}

/** The request of `catalogPublicSubmitOrder`: an order that the buyer then settles with the store by chat. */
export interface SubmitOrderRequest extends CheckoutCart {
  orderNumber: string;
  /** The same for each try of one order. */
  idempotencyKey: string;
  /** The text that the buyer sends to the store. */
  message: string;
  /** The id of the buyer's saved form. */
  customerId: string;
  source: "premium_store_public" | "basic_catalog_public";
  /** The id of a restaurant's binding price for the delivery. Empty without one. */
  restaurantDeliveryQuoteId: string;
  /** How a restaurant's guest gets the order, according to the address of their menu. Prices may depend on it. */
  serviceChannel: ServiceChannel;
}
