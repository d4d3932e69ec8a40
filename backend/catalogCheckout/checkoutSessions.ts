import { createHash, timingSafeEqual } from "node:crypto";
import type { CheckoutSessionStatus } from "../../src/catalog/storefront/checkout/checkoutRecords";
import type { CatalogCheckout } from "../../src/core/backend/checkoutLaunchers";
import type { StorePlace } from "../accessRules";
import type { PlainDocuments } from "../plainDocuments";

export const SESSION_COLLECTION = "catalog_checkout_sessions";

/** What the store answers to a payment. */
export type StoreDecision = "confirm" | "reject" | "cancel";

/** How an order of the catalog is paid. Its id is in the address by which a buyer returns from the gateway. */
export interface CheckoutSession extends StorePlace {
  id: string;
  orderId: string;
  /** "transfer", "cashondelivery" or the gateway. */
  provider: string;
  /** The store's account or connection that takes the money. */
  methodId: string;
  /** What the buyer's page reads of it. The gateway's part ends with "approved", the store's may be still to come. */
  status: CheckoutSessionStatus;
  total: number;
  /** Empty until the store has decided, and then for good. */
  storeDecision: StoreDecision | "";
  /** Of the secret that the buyer's device keeps. Empty where nobody may follow the order by one. */
  trackingTokenHash: string;
  /** What the buyer confirmed besides the cart: how to pay, and where it goes. */
  terms: string;
  /** Until then a gateway may take the money. Empty for any other payment. */
  expiresAt: string;
  /** How the gateway's page is opened. */
  checkout?: CatalogCheckout;
  createdAt: string;
  updatedAt: string;
}

export function readSession(root: PlainDocuments, sessionId: string): CheckoutSession | undefined {
  return sessionId ? (root.get(SESSION_COLLECTION, sessionId) as CheckoutSession | undefined) : undefined;
}

/** Undefined for whoever doesn't have the secret of this very order. */
export function findSessionByToken(
  root: PlainDocuments,
  sessionId: string,
  accessToken: string,
): CheckoutSession | undefined {
  const session = readSession(root, sessionId);
  if (!session?.trackingTokenHash || !accessToken) return undefined;
  const [kept, shown] = [session.trackingTokenHash, hashTrackingToken(accessToken)].map((hash) => Buffer.from(hash));
  return kept && shown && kept.length === shown.length && timingSafeEqual(kept, shown) ? session : undefined;
}

/** The secret itself is 32 random bytes: nobody finds it from its hash. */
export function hashTrackingToken(accessToken: string): string {
  return accessToken && createHash("sha256").update(accessToken).digest("hex");
}
