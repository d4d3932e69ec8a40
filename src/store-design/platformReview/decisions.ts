import { type Fields, toFields } from "../../core/rules/cloudValues";
import { sanitizePlainText, toText } from "../../core/rules/text";
import { isPremiumStorePilotStore } from "../pilotStores";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../storeConfig";
import { normalizePremiumStoreApproval, type PremiumStoreApproval } from "../storeReview";
import { PREMIUM_STORE_APPROVAL_EVENT, type PremiumStoreApprovalEvent } from "./reviewEvent";

/** The text that a reviewer has to type to confirm each decision. */
export const PREMIUM_STORE_REVIEW_CONFIRMATION = {
  APPROVE: "APROBAR TIENDA",
  REJECT: "RECHAZAR TIENDA",
  CHANGES: "SOLICITAR CAMBIOS",
} as const;

export interface PremiumStoreReviewRequest {
  /** "approve", "reject", "changes_requested" or "manual_review". */
  decision: string;
  confirmation?: string;
  reviewer?: string;
  /** The time of the decision in ISO format, by default now. */
  now?: string;
  /** True to open an approved store at once. */
  publish?: boolean;
  reason?: string;
  requestedChanges?: string;
  notes?: string;
}

type Refusal = "missing_confirmation" | "missing_reason" | "missing_changes" | "unknown_decision";

/** The configuration with the design in its stored form. */
type DecidedConfig = Omit<PremiumStoreConfig, "builder"> & { builder: unknown; publishedDesign: unknown };

export type PremiumStoreReviewResult =
  | { ok: true; reasonCode: "ok"; eventType: PremiumStoreApprovalEvent; patch: DecidedConfig }
  | { ok: false; reasonCode: Refusal; eventType: null; patch: null };

/** Returns the configuration after a decision, which still has to be stored. A refused request changes nothing. */
export function applyPremiumStoreReviewDecision(
  store: Fields,
  request: PremiumStoreReviewRequest,
): PremiumStoreReviewResult {
  const current = normalizePremiumStoreConfig(store.premiumStoreConfig, store);
  const now = request.now || new Date().toISOString();
  const reviewer = toText(request.reviewer).trim();
  const isConfirmedBy = (phrase: string) => toText(request.confirmation).trim() === phrase;
  const decide = ({ eventType, audit, review, ...outcome }: Decision): PremiumStoreReviewResult => {
    const patch = buildPremiumReviewPatch({ current, now, reviewer, decision: outcome.status, ...outcome });
    const decided = {
      ...patch,
      audit: { ...patch.audit, ...audit, updatedAt: now },
      premiumStoreApproval: { ...patch.premiumStoreApproval, ...review },
    };
    // The stored design is kept unchanged: the owner may be working on the next one, while buyers see the last
    // published one, which is stored beside it.
    const { builder = null, publishedDesign = null } = toFields(store.premiumStoreConfig);
    const decidedConfig = normalizePremiumStoreConfig(decided, store);
    return { ok: true, reasonCode: "ok", eventType, patch: { ...decidedConfig, builder, publishedDesign } };
  };
  const notes = { approvalNotes: sanitizePlainText(request.notes, 600) };

  switch (toText(request.decision).trim()) {
    case "approve": {
      if (!isConfirmedBy(PREMIUM_STORE_REVIEW_CONFIRMATION.APPROVE)) return refuse("missing_confirmation");
      const published = (current.published || request.publish === true) && isPremiumStorePilotStore(store);
      const eventType = published ? PREMIUM_STORE_APPROVAL_EVENT.PUBLISHED : PREMIUM_STORE_APPROVAL_EVENT.APPROVED;
      const audit = { approvedAt: now, approvedBy: reviewer };
      return decide({ status: "approved", published, noindex: !published, eventType, audit, review: notes });
    }
    case "reject": {
      if (!isConfirmedBy(PREMIUM_STORE_REVIEW_CONFIRMATION.REJECT)) return refuse("missing_confirmation");
      const rejectionReason = sanitizePlainText(request.reason, 320);
      if (!rejectionReason) return refuse("missing_reason");
      const audit = { rejectedAt: now, rejectionReason };
      const eventType = PREMIUM_STORE_APPROVAL_EVENT.REJECTED;
      return decide({ status: "rejected", eventType, audit, review: { rejectionReason } });
    }
    case "changes_requested": {
      if (!isConfirmedBy(PREMIUM_STORE_REVIEW_CONFIRMATION.CHANGES)) return refuse("missing_confirmation");
      const requestedChanges =
        sanitizePlainText(request.requestedChanges, 600) || sanitizePlainText(request.reason, 600);
      if (!requestedChanges) return refuse("missing_changes");
      const eventType = PREMIUM_STORE_APPROVAL_EVENT.CHANGES_REQUESTED;
      return decide({ status: "changes_requested", eventType, review: { requestedChanges } });
    }
    case "manual_review":
      return decide({ status: "manual_review", eventType: PREMIUM_STORE_APPROVAL_EVENT.MANUAL_REVIEW, review: notes });
    default:
      return refuse("unknown_decision");
  }
}

const refuse = (reasonCode: Refusal): PremiumStoreReviewResult => ({
  ok: false,
  reasonCode,
  eventType: null,
  patch: null,
});

type ReviewStatus = PremiumStoreApproval["status"];

interface Decision {
  status: ReviewStatus;
  published?: boolean;
  noindex?: boolean;
  eventType: PremiumStoreApprovalEvent;
  audit?: Partial<PremiumStoreConfig["audit"]>;
  review: Partial<PremiumStoreApproval>;
}

interface ReviewPatch {
  current: PremiumStoreConfig;
  now: string;
  reviewer: string;
  decision: string;
  status: ReviewStatus;
  published?: boolean;
  noindex?: boolean;
}

/**
 * Returns the configuration with the decision in it. The store is closed unless `published` is set, and the owner's
 * design isn't changed.
 */
export function buildPremiumReviewPatch(review: ReviewPatch): PremiumStoreConfig {
  const { current, now, reviewer, decision, status, published = false, noindex = true } = review;
  const approval = { ...current.premiumStoreApproval, status, reviewedAt: now, reviewedBy: reviewer, decision };
  return {
    ...current,
    enabled: true,
    status,
    approvalStatus: status,
    approved: status === "approved",
    published,
    noindex,
    premiumStoreApproval: normalizePremiumStoreApproval(approval),
  };
}
