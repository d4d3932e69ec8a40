import type { GatewayId } from "../../src/catalog/payments/paymentProviders";
import type { CatalogCheckout } from "../../src/core/backend/checkoutLaunchers";

export interface Gateways {
  /** Refuses keys that the gateway doesn't know. */
  checkKeys(account: GatewayAccount): Promise<void>;
  /** Returns what the buyer's page needs to pay there. If it is called again, it is for the same payment. */
  openPayment(payment: GatewayPayment, account: GatewayAccount): Promise<CatalogCheckout>;
  /**
   * Tells the gateway to take no more money for a payment that its buyer has given up, as far as it can be told. It may
   * have taken some already, and its notice comes all the same.
   */
  closePayment(payment: GatewayPayment, account: GatewayAccount): Promise<void>;
  /**
   * Gives all of the money back to the buyer. If it is called again, no more than that is given back. The store may
   * have left the gateway in the meantime.
   */
  refund(payment: Pick<GatewayPayment, "sessionId" | "amount" | "currency">, account?: GatewayAccount): Promise<void>;
  /**
   * Reads a notice. Anybody can have sent it, so one that isn't signed with the secret of the payment that it names is
   * refused. Returns its result at once and not as a promise, since the notice is read in the same change that it leads
   * to.
   */
  readNotice(notice: ReceivedNotice, findSecret: (sessionId: string) => string): GatewayNotice;
}

export interface GatewayAccount {
  provider: GatewayId;
  environment: "sandbox" | "production";
  /** The store's keys, by their names in `paymentProviders`. */
  keys: Readonly<Record<string, string>>;
}

export interface GatewayPayment {
  /** The id by which the gateway's notices name the payment. */
  sessionId: string;
  orderNumber: string;
  amount: number;
  currency: string;
  /** The time after which others can buy the goods, as an ISO text. */
  expiresAt: string;
  /** The page to which the buyer returns. */
  returnUrl: string;
}

export interface ReceivedNotice {
  provider: string;
  body: string;
  readHeader(name: string): string | undefined;
}

export type GatewayOutcome = "approved" | "declined" | "failed" | "cancelled" | "expired" | "refunded" | "chargeback";

export interface GatewayNotice {
  /** The notice's id. It is the same when the notice comes again. */
  id: string;
  sessionId: string;
  outcome: GatewayOutcome;
  amount: number;
  currency: string;
  /** The amount that the gateway keeps. */
  feeAmount: number;
}
