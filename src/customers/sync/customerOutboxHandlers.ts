import type { OutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { createUpsertHandler } from "../../local-first/sync/recordUpsert";

export const customerOutboxHandlers: OutboxHandlers = {
  "customer:upsert": createUpsertHandler("customers", "customer-sync-payload-invalid"),
};
