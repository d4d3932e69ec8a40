/*
 * Maps the two kinds of queued customer operations to their handlers, which both work on the
 * "customers" collection.
 */
import type { OutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { createUpsertHandler } from "../../local-first/sync/recordUpsert";
import { createRestoreHandler } from "../../local-first/sync/restoredRecordSync";

export const customerOutboxHandlers: OutboxHandlers = {
  "customer:upsert": createUpsertHandler("customers", "customer-sync-payload-invalid"),
  "customer:restore": createRestoreHandler("customers"),
};
