import type { CheckoutProvider, TransferInstructions } from "../../src/catalog/storefront/checkout/checkoutRecords";
import type { CatalogCheckout } from "../../src/core/backend/checkoutLaunchers";
import type { StorePlace } from "../accessRules";
import type { FunctionCall } from "../functionCall";

/**
 * How a store takes money from its buyers, as functions alone know it. The store's settings keep it (`paymentMethods`,
 * `gateways`), and the buyers' checkout asks for it.
 */
export interface StoreCheckoutSettings {
  /** Buyers pay online at all. */
  checkoutEnabled: boolean;
  /** How long a buyer has to make the transfer: said to them, and nothing ends by it. */
  transferReservationMinutes: number;
  /** Carriers price the buyers' parcels, and can collect the money. */
  shipping99Enabled: boolean;
  /** The carriers to ask, the first of them first; empty for any. */
  carrierPriorities: string[];
}

/** One that buyers may choose now: it is switched on, and connected where it is a gateway. */
export interface StorePaymentMethod {
  id: string;
  provider: Exclude<CheckoutProvider, "cashondelivery">;
  label: string;
  isDefault: boolean;
  environment: "sandbox" | "production";
  /** What the store adds for this gateway. Both 0 where it hasn't agreed to tell buyers of it beforehand. */
  basisPoints: number;
  fixedCop: number;
  /** What buyers read of an account before they have ordered. */
  transfer?: MaskedTransfer;
}

export interface MaskedTransfer {
  transferMethod: "account" | "breb";
  bank: string;
  accountType: string;
  numberMasked: string;
  transferKeyMasked: string;
}

/** The rest is the order's. Only who has ordered reads it. */
export type TransferAccount = Omit<TransferInstructions, "orderId" | "total" | "paymentWindowMinutes">;

/** What a gateway is asked to take. `sessionId` is how its signed notice names the payment. */
export interface GatewayPayment extends StorePlace {
  sessionId: string;
  methodId: string;
  orderNumber: string;
  amount: number;
  currency: string;
  /** ISO. After it the goods are for others. */
  expiresAt: string;
  /** Where the buyer returns to, with `?payment_session=`; empty when their page didn't say. */
  returnUrl: string;
}

export type ReadCheckoutSettings = (call: FunctionCall, place: StorePlace) => StoreCheckoutSettings;
export type ListPaymentMethods = (call: FunctionCall, place: StorePlace) => StorePaymentMethod[];
export type ReadTransferAccount = (call: FunctionCall, place: StorePlace, methodId: string) => TransferAccount;
export type DescribeGatewayCheckout = (call: FunctionCall, payment: GatewayPayment) => CatalogCheckout;
