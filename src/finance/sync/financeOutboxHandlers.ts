/*
 * Gives the sync outbox one handler for saving finance records and one for restoring them, which
 * first compares the record with the closing time in the cloud copy of its store.
 */
import { getCloudCopies } from "../../local-first/sync/cloudCopies";
import type { OutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { createUpsertHandler } from "../../local-first/sync/recordUpsert";
import { createRestoreHandler } from "../../local-first/sync/restoredRecordSync";
import { isOfDeletedYear } from "../yearClose/deletedYear";

export const financeOutboxHandlers: OutboxHandlers = {
  "finance:upsert": createUpsertHandler("finances", "finance-sync-payload-invalid"),
  "finance:restore": createRestoreHandler("finances", async (finance, session) => {
    const store = await getCloudCopies(session).get("stores", session.storeId);
    // Without a cloud copy of the store, the closing time is undefined here.
    return isOfDeletedYear("finances", finance, store?.financesClosedAt);
  }),
};
