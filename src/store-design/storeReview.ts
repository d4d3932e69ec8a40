/*
 * Turns what is stored about a store's review into objects with a fixed set of fields. Nothing
 * here refuses a record: each field is read on its own, so a missing or damaged one doesn't stop
 * the others from being read.
 */
import { type Fields, toFields } from "../core/rules/cloudValues";
import { toSafeHttpUrl } from "../core/rules/safeAddresses";
import { sanitizePlainText, toText } from "../core/rules/text";
import { pickListed } from "./storedValues";

/** The steps of an online store's review by Quorvi. */
export const premiumStoreApprovalStatuses = [
  "draft",
  "pending_approval",
  "changes_requested",
  "approved",
  "rejected",
  "published",
  "unpublished",
  "manual_review",
] as const;

/**
 * Derived from the function below, so a field added there joins the type by itself.
 */
export type PremiumStoreApproval = ReturnType<typeof normalizePremiumStoreApproval>;

/** Reads the result of the review, which visitors never see. */
export function normalizePremiumStoreApproval(stored: unknown) {
  // A status that isn't listed, or is missing, becomes `draft`, the first of the list, so an
  // unknown value never passes for an approval. The version falls back to 1 when it is missing,
  // zero or not a number: "3" gives 3, "abc" gives 1.
  const approval = toFields(stored);
  return {
    status: pickListed(premiumStoreApprovalStatuses, approval.status),
    submittedAt: toText(approval.submittedAt),
    submittedBy: toText(approval.submittedBy),
    reviewedAt: toText(approval.reviewedAt),
    reviewedBy: toText(approval.reviewedBy),
    decision: sanitizePlainText(approval.decision, 80),
    rejectionReason: sanitizePlainText(approval.rejectionReason, 320),
    requestedChanges: sanitizePlainText(approval.requestedChanges, 600),
    approvalNotes: sanitizePlainText(approval.approvalNotes, 600),
    lastSnapshotVersion: sanitizePlainText(approval.lastSnapshotVersion, 120),
    lastPreviewUrl: toSafeHttpUrl(approval.lastPreviewUrl),
    auditVersion: Number(approval.auditVersion) || 1,
  };
}

/** Reads when the online store was submitted and reviewed. */
export function readAudit(audit: Fields) {
  // The dates are kept as texts and not parsed here, so whoever compares them must handle their
  // format.
  return {
    createdAt: toText(audit.createdAt),
    updatedAt: toText(audit.updatedAt),
    submittedForApprovalAt: toText(audit.submittedForApprovalAt),
    approvedAt: toText(audit.approvedAt),
    approvedBy: toText(audit.approvedBy),
    rejectedAt: toText(audit.rejectedAt),
    rejectionReason: sanitizePlainText(audit.rejectionReason, 260),
  };
}
