import type { CSSProperties } from "react";
import type { CatalogCartLine } from "./cart/catalogCartLine";
import type { BuyerSnapshot } from "./checkout/checkoutRecords";

/** What the windows of an order get from the catalog's page. The page alone knows the address, the cart and what is open. */

interface OrderWindowProps {
  restaurantMode: boolean;
  /** The catalog's colours: windows lie outside the page's own element. */
  themeStyle: CSSProperties;
  onClose: () => void;
}

/** Of the buyer's data. They are saved before the order goes on. */
export interface BuyerFormDialogProps extends OrderWindowProps {
  /** A `StorefrontCatalog`: the form's questions, and who receives the answers. */
  catalog: { id: string; ownerUid: string; storeId: string; publicCustomerFormConfig?: unknown };
  /** The buyer pays here, and doesn't go on by WhatsApp. */
  paymentIntent: boolean;
  onNotice: (text: string) => void;
  /** Goes on with the order; the window stays busy meanwhile. */
  onSaved: (buyer: BuyerSnapshot) => Promise<void> | void;
}

/** Of a campaign that applies to the cart. */
export interface CheckoutPromotion {
  promotionCode: string;
  promotionCampaignId: string;
  /** Changes with what it takes off the cart. */
  promotionSignature: string;
}

export interface CreatedOrder {
  sessionId: string;
  orderId: string;
  /** False where the buyer had closed the window before the answer came. */
  isSeen: boolean;
}

/** Of the payment. */
export interface CatalogCheckoutSheetProps extends OrderWindowProps, CheckoutPromotion {
  catalogId: string;
  items: readonly CatalogCartLine[];
  catalogMode: "retail" | "wholesale";
  /** Null until they have told who they are. */
  customer: BuyerSnapshot | null;
  /** The buyer comes back to this payment. Empty for a new one. */
  returnedSessionId: string;
  /** The gateway itself has sent them back: what they paid there may still be on its way. */
  isFromGateway: boolean;
  /** The store's WhatsApp link; empty without one. */
  whatsappBase: string;
  whatsappOrderEnabled: boolean;
  pickupEnabled: boolean;
  initialDeliveryMode: "pickup" | "shipping";
  cashOnDeliveryLabel: string;
  /** A restaurant prices its deliveries itself. */
  restaurantDeliveryQuote: { quoteId: string } | null;
  onRememberOrder: (reference: { sessionId: string; accessToken: string }) => void;
  onOrderCreated: (order: CreatedOrder) => void | Promise<void>;
  /** True where the buyer looks at the cart again, which isn't what the store has any more. */
  onRefused: (error: unknown) => boolean;
  onOpenTracking: () => void;
  onFallbackToWhatsApp: () => void;
}

/** Where a restaurant's guest wants it, and what that costs. */
export interface DeliveryQuoteSelection {
  customerLocation: object | null;
  address: string;
  addressReference: string;
  /** ISO; empty for as soon as possible. */
  scheduledFor: string;
  quote: DeliveryQuoteShown | null;
  /** What the quote was made for. A binding one holds for nothing else. */
  quotedFor?: string;
  ready: boolean;
}

export interface DeliveryQuoteShown {
  quoteId?: string;
  coverageStatus: string;
  /** May be charged. */
  authoritative: boolean;
  /** ISO; empty for an estimate. */
  expiresAt?: string;
  deliveryFee: number;
  freeDelivery: boolean;
}
