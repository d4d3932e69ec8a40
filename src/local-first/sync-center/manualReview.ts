import { changeOutboxOperation } from "../outboxStatus";
import type { OutboxOperation } from "../outboxTypes";
import { isRecoverableInventoryOutboxOperation } from "../recoverableInventoryEdit";

interface Reviewer {
  id?: string;
  name?: string;
}

/**
 * Nothing sends the change by itself any more: a person looks at it first. False where there is nothing to look at, because
 * it has arrived meanwhile, is on its way or was given up.
 */
export async function markForManualReview(clientMutationId: string, reviewer: Reviewer | null): Promise<boolean> {
  const marked = await changeOutboxOperation(clientMutationId, (stored) =>
    ["synced", "syncing"].includes(stored.status)
      ? null
      : {
          ...stored,
          status: "conflict",
          lastError: getReviewReason(stored),
          requiresManualReview: true,
          manualReviewAt: new Date().toISOString(),
          manualReviewByProfileId: reviewer?.id ?? "",
          manualReviewByProfileName: reviewer?.name ?? "",
        },
  );
  return marked !== null;
}

/** An edit of a product can go again by itself, and its own error says what to look at before. */
function getReviewReason(operation: OutboxOperation): string {
  return (isRecoverableInventoryOutboxOperation(operation) && operation.lastError) || "manual_review";
}
