import type { CSSProperties } from "react";
import type { CatalogCartLine } from "../cart/catalogCartLine";
import type { BuyerSnapshot } from "./checkoutRecords";

/** The campaign that applies to the cart. */
export interface CheckoutPromotion {
  promotionCode: string;
  promotionCampaignId: string;
  /** A text that changes when the campaign's discount for this cart changes. */
  promotionSignature: string;
}

interface CreatedOrder {
  sessionId: string;
  orderId: string;
  /** False if the buyer had closed the window before the answer came. */
  isSeen: boolean;
  /** True while nothing is paid yet, and the buyer may come back to the cart. */
  isAtGateway: boolean;
}

/** What the catalog's page passes to the payment. Only the page knows the address, the cart and what is open. */
export interface CatalogCheckoutSheetProps extends CheckoutPromotion {
  catalogId: string;
  items: readonly CatalogCartLine[];
  catalogMode: "retail" | "wholesale";
  restaurantMode: boolean;
  /** The catalog's colours, which windows don't inherit because they lie outside the page's own element. */
  themeStyle: CSSProperties;
  /** The buyer. Null until they have filled in the form. */
  customer: BuyerSnapshot | null;
  /** The payment to which the buyer returns. Empty for a new one. */
  returnedSessionId: string;
  /** The store's WhatsApp link. Empty without one. */
  whatsappBase: string;
  whatsappOrderEnabled: boolean;
  pickupEnabled: boolean;
  initialDeliveryMode: "pickup" | "shipping";
  /** The delivery mode to start with when no carrier delivers the order. */
  modeWithoutCarriers: "pickup" | "shipping";
  /** The price of the goods in the cart, after the discount. */
  cartSubtotal: number;
  cashOnDeliveryLabel: string;
  /** The restaurant's own price for the delivery. Null where there is none. */
  restaurantDeliveryQuote: { quoteId: string } | null;
  onRememberOrder: (reference: { sessionId: string; accessToken: string }) => void;
  onOrderCreated: (order: CreatedOrder) => void;
  /** Reports that a gateway's payment has ended, or that the cloud doesn't know it. */
  onPaymentOver: (sessionId: string, isPaid: boolean) => void;
  /** Returns to the ways to pay, with the same cart. Undefined when the cart is gone. */
  onChooseAgain?: () => void;
  /** Returns true if the refusal leads the buyer back to the cart, because something in it is no longer available. */
  onRefused: (error: unknown) => boolean;
  onOpenTracking: () => void;
  onFallbackToWhatsApp: () => void;
  onClose: () => void;
}
