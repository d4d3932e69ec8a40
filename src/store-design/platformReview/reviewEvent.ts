/*
 * Builds the log entry for a review decision and removes secrets from the reason given for it. The
 * event type is matched against the known ones, the store's configuration fills in a status or
 * snapshot version that the caller left out, and the reason passes through the redaction before it
 * enters the entry. The entry is returned, not stored.
 */
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { cutText, firstText, sanitizePlainText, toText } from "../../core/rules/text";
import { normalizePremiumStoreConfig } from "../storeConfig";

export const PREMIUM_STORE_APPROVAL_EVENT = {
  SUBMITTED: "premium_store_submitted_for_approval",
  APPROVED: "premium_store_approved",
  REJECTED: "premium_store_rejected",
  CHANGES_REQUESTED: "premium_store_changes_requested",
  PUBLISHED: "premium_store_published",
  UNPUBLISHED: "premium_store_unpublished",
  MANUAL_REVIEW: "premium_store_manual_review",
} as const;

export type PremiumStoreApprovalEvent =
  (typeof PREMIUM_STORE_APPROVAL_EVENT)[keyof typeof PREMIUM_STORE_APPROVAL_EVENT];

interface DecidedReview {
  store: Fields;
  eventType: string;
  /** The person who decided. */
  actor?: unknown;
  reason?: unknown;
  previousStatus?: unknown;
  nextStatus?: unknown;
  snapshotVersion?: unknown;
  /** The time of the decision in ISO format, by default now. */
  createdAt?: string;
}

/** Creates the entry for a decision in the store's log. */
export function buildPremiumStoreReviewEvent(review: DecidedReview) {
  const { store, createdAt = new Date().toISOString() } = review;
  const config = normalizePremiumStoreConfig(toFields(store).premiumStoreConfig, store);
  // Searching the known values also narrows the plain string to the event type. An unknown one is
  // logged as a manual review instead of being refused.
  const eventType =
    Object.values(PREMIUM_STORE_APPROVAL_EVENT).find((known) => known === review.eventType) ??
    PREMIUM_STORE_APPROVAL_EVENT.MANUAL_REVIEW;
  const storeId = firstText(store.id, store.storeId);
  // A time that can't be parsed gives NaN, so the current time is used in the id, while the date
  // fields keep the text as it was given.
  const time = Date.parse(createdAt) || Date.now();
  // The same store, event type and millisecond give the same id. Characters other than letters,
  // digits, "_" and "-" are replaced, so "tienda.1" becomes "tienda_1".
  return {
    id: `premium_${storeId || "store"}_${eventType}_${time}`.replace(/[^\w-]/g, "_"),
    storeId,
    type: "premium_store_approval_event",
    eventType,
    source: "developer_premium_review",
    status: "completed",
    reason: redactPremiumReviewText(review.reason),
    description: `Evento premium: ${eventType}`,
    metadata: {
      slug: config.slug,
      previousStatus: cutText(toText(review.previousStatus), 80),
      nextStatus: cutText(firstText(review.nextStatus, config.approvalStatus), 80),
      developer: cutText(toText(review.actor), 120),
      snapshotVersion: cutText(firstText(review.snapshotVersion, config.premiumStoreApproval.lastSnapshotVersion), 120),
      noSecretsConfirmed: "true",
    },
    date: createdAt,
    createdAt,
  };
}

/** Secrets that are removed from a reason, since the reviewer may have pasted a message that contains them. */
const SECRETS = [
  [/APP_USR[\w.-]*/gi, "[redacted]"],
  [/access[_-]?token\s*[:=]\s*[^\s,]+/gi, "access_token=[redacted]"],
  [/client[_-]?secret\s*[:=]\s*[^\s,]+/gi, "client_secret=[redacted]"],
  [/secret\s*[:=]\s*[^\s,]+/gi, "secret=[redacted]"],
] as const;

export function redactPremiumReviewText(text: unknown, maxLength = 360): string {
  // The text is sanitized with the length limit first, then each pattern works on the result of
  // the previous one. "access_token=APP_USR-1" first becomes "access_token=[redacted]", which the
  // second pattern matches again and leaves the same.
  return SECRETS.reduce<string>(
    (shown, [secret, mark]) => shown.replace(secret, mark),
    sanitizePlainText(text, maxLength),
  );
}
