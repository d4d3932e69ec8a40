import type { Fields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { cutText, firstText } from "../../core/rules/text";
import { readLocalDb } from "../../local-first/localTransaction";
import { buildOutboxIdempotencyKey } from "../../local-first/outbox";
import { getOperationTime, readOutboxOperations } from "../../local-first/outboxQueue";
import type { OutboxOperation, OutboxOperationInput } from "../../local-first/outboxTypes";
import { REVERSAL_REASON_MESSAGES, waitsForOtherChange } from "./reversalEligibility";

/** Why something can't be voided, with a network or without; empty when it can. What is void gave its stock back. */
export function findVoidProblem(record: Fields): string {
  if (isVoid(record)) return REVERSAL_REASON_MESSAGES.already_canceled;
  return waitsForOtherChange(record) ? REVERSAL_REASON_MESSAGES.pending_entity_not_synced : "";
}

const TARGET_STATUS = "canceled";
const LONGEST_REASON = 180;

const REVERSAL_SUBTYPES = {
  sale: "sale_cancel_local",
  order: "order_cancel_local",
} as const;

interface ReversedEntity {
  storeId: string;
  entityType: keyof typeof REVERSAL_SUBTYPES;
  entityId: string;
}

function buildReversalIdempotencyKey({ storeId, entityType, entityId }: ReversedEntity): string {
  const voided = `${entityId}:reversal:${TARGET_STATUS}`;
  return buildOutboxIdempotencyKey({ storeId, entityType, operationType: "cancel", entityId: voided });
}

/** The last void of a record that was made on this device, also one that a person gave up. */
export async function findExistingReversalOperation(entity: ReversedEntity): Promise<OutboxOperation | null> {
  const ids = await readLocalDb(["outbox"], (transaction) =>
    transaction.findKeys("outbox", "idempotencyKey", buildReversalIdempotencyKey(entity)),
  );
  const operations = await readOutboxOperations(ids);
  const inForce = operations.find(({ status }) => status !== "discarded");
  return inForce ?? operations.sort((one, other) => getOperationTime(one) - getOperationTime(other)).at(-1) ?? null;
}

interface Reversal {
  entityType: keyof typeof REVERSAL_SUBTYPES;
  record: Fields & { id: string };
  storeId: string;
  profileId: string;
  reason: string;
  canceledAt: string;
  /** The last void of the same record. */
  earlier: OutboxOperation | null;
}

/**
 * The void of a record that waits on the device. It has the same ids whenever and wherever on the device it is asked for, so
 * that nothing waits to be voided twice. Only after a void that a person gave up it is another one.
 */
export function describeReversal({ entityType, record, storeId, profileId, reason, canceledAt, earlier }: Reversal) {
  const entity = { entityType, entityId: record.id } as const;
  const idempotencyKey = buildReversalIdempotencyKey({ storeId, ...entity });
  const clientMutationId =
    earlier?.status === "discarded"
      ? `${earlier.clientMutationId}-again`
      : buildReversalClientMutationId({ storeId, ...entity });
  /** Lists of what waits read them without opening the rest. */
  const facts = {
    type: "reversal",
    subtype: REVERSAL_SUBTYPES[entityType],
    reversalId: clientMutationId,
    originalStatus: firstText(record.status, record.orderStatus, record.paymentStatus),
    targetStatus: TARGET_STATUS,
    localAppliedAt: canceledAt,
    affectsFinance: true,
    affectsSummaries: true,
    hasExternalGuide: false,
    requiresManualReview: false,
  };
  const ids = { clientMutationId, idempotencyKey };
  const operation = { ...entity, ...ids, storeId, profileId } as const;
  return {
    operation: { ...operation, operationType: "cancel", metadata: facts } satisfies OutboxOperationInput,
    payload: { ...facts, ...entity, ...ids, operation: "cancel", reason: cutText(reason, LONGEST_REASON) },
  };
}

export function buildReversalClientMutationId({ storeId, entityType, entityId }: ReversedEntity): string {
  const parts = ["reversal", storeId, entityType, entityId, TARGET_STATUS];
  return parts.map(toSlug).filter(Boolean).join("-");
}

/** Keeps the case, by which ids can differ. */
const toSlug = (part: string) =>
  part
    .trim()
    .replace(/[^\p{L}\p{N}_-]+/gu, "-")
    .replace(/^-+|-+$/g, "");
