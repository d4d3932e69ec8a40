import type { OutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { createUpsertHandler } from "../../local-first/sync/recordUpsert";

export const financeOutboxHandlers: OutboxHandlers = {
  "finance:upsert": createUpsertHandler("finances", "finance-sync-payload-invalid"),
};
