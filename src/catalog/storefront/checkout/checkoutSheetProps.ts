import type { CSSProperties } from "react";
import type { CatalogCartLine } from "../cart/catalogCartLine";
import type { BuyerSnapshot } from "./checkoutRecords";

/** Of a campaign that applies to the cart. */
export interface CheckoutPromotion {
  promotionCode: string;
  promotionCampaignId: string;
  /** Changes with what it takes off the cart. */
  promotionSignature: string;
}

interface CreatedOrder {
  sessionId: string;
  orderId: string;
  /** False where the buyer had closed the window before the answer came. */
  isSeen: boolean;
  /** Nothing is paid yet, and the buyer may come back with the cart. */
  isAtGateway: boolean;
}

/** What the payment gets from the catalog's page, which alone knows the address, the cart and what is open. */
export interface CatalogCheckoutSheetProps extends CheckoutPromotion {
  catalogId: string;
  items: readonly CatalogCartLine[];
  catalogMode: "retail" | "wholesale";
  restaurantMode: boolean;
  /** The catalog's colours: windows lie outside the page's own element. */
  themeStyle: CSSProperties;
  /** Null until they have told who they are. */
  customer: BuyerSnapshot | null;
  /** The buyer comes back to this payment. Empty for a new one. */
  returnedSessionId: string;
  /** The store's WhatsApp link; empty without one. */
  whatsappBase: string;
  whatsappOrderEnabled: boolean;
  pickupEnabled: boolean;
  initialDeliveryMode: "pickup" | "shipping";
  /** With what it begins where nobody can send it. */
  modeWithoutCarriers: "pickup" | "shipping";
  /** What the goods cost in the cart, without the discount. */
  cartSubtotal: number;
  cashOnDeliveryLabel: string;
  /** A restaurant prices its deliveries itself. */
  restaurantDeliveryQuote: { quoteId: string } | null;
  onRememberOrder: (reference: { sessionId: string; accessToken: string }) => void;
  onOrderCreated: (order: CreatedOrder) => void;
  /** A gateway's payment has ended, or the cloud knows of none. */
  onPaymentOver: (sessionId: string, isPaid: boolean) => void;
  /** Back to the ways to pay, with the same cart. Undefined where there is none any more. */
  onChooseAgain?: () => void;
  /** True where the buyer looks at the cart again, which isn't what the store has any more. */
  onRefused: (error: unknown) => boolean;
  onOpenTracking: () => void;
  onFallbackToWhatsApp: () => void;
  onClose: () => void;
}
