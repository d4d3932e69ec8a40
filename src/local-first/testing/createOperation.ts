import { createOutboxOperation } from "../outbox";
import type { OutboxOperation } from "../outboxTypes";

/** An operation as the outbox holds it, made at the given minute of one morning. */
export function createOperation(fields: object = {}): OutboxOperation {
  const { minute = 0, ...given } = fields as Partial<OutboxOperation> & { minute?: number };
  const time = new Date(Date.UTC(2026, 4, 2, 14, minute)).toISOString();
  const usual = { storeId: "s1", clientMutationId: "op-1", entityType: "sale", entityId: "r1" } as const;
  const metadata = { createdAtLocal: time, updatedAtLocal: time };
  return { ...createOutboxOperation({ ...usual, metadata }), ...given };
}
