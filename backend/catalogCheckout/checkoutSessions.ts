import { createHash, timingSafeEqual } from "node:crypto";
import type { CheckoutSessionStatus } from "../../src/catalog/storefront/checkout/checkoutRecords";
import type { CatalogCheckout } from "../../src/core/backend/checkoutLaunchers";
import type { PlainDocuments } from "../plainDocuments";
import type { StorePlace } from "../storePlace";

export const SESSION_COLLECTION = "catalog_checkout_sessions";

/** What the store decides about a payment. */
export type StoreDecision = "confirm" | "reject" | "cancel";

/**
 * How an order from the catalog is paid. The session's id is part of the address by which a buyer returns from the
 * gateway.
 */
export interface CheckoutSession extends StorePlace {
  id: string;
  orderId: string;
  /** "transfer", "cashondelivery" or the id of the gateway. */
  provider: string;
  /** The id of the store's account or connection that takes the money. */
  methodId: string;
  /**
   * The state that the buyer's page reads. A gateway's part ends with "approved", while the store may still have to
   * decide.
   */
  status: CheckoutSessionStatus;
  total: number;
  /** Empty until the store has decided. After that it never changes. */
  storeDecision: StoreDecision | "";
  /**
   * The hash of the secret that the buyer's device keeps. Empty when there is no secret by which the order can be
   * followed.
   */
  trackingTokenHash: string;
  /** A fingerprint of what the buyer confirmed besides the cart: how to pay, and where the order goes. */
  terms: string;
  /** The time until which a gateway may take the money. Empty for any other payment. */
  expiresAt: string;
  /** Says how to open the gateway's page. */
  checkout?: CatalogCheckout;
  createdAt: string;
  updatedAt: string;
}

export function readSession(root: PlainDocuments, sessionId: string): CheckoutSession | undefined {
  return sessionId ? (root.get(SESSION_COLLECTION, sessionId) as CheckoutSession | undefined) : undefined;
}

/** Returns undefined without the secret of this very order. */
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

/** The secret consists of 32 random bytes, so nobody can find it from a plain hash. */
export function hashTrackingToken(accessToken: string): string {
  return accessToken && createHash("sha256").update(accessToken).digest("hex");
}
