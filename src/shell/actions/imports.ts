import { accountCollection } from "../../core/backend/accountPaths";
import type { Fields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { LocalDbRecord } from "../../local-first/localDatabase";
import { buildOutboxIdempotencyKey, createClientMutationId, enqueueOutboxOperation } from "../../local-first/outbox";
import { listQueuedChanges } from "../../local-first/outboxQueue";
import { readStoreCollectionBaseline } from "../../local-first/pagedReads";
import { toCloudImportRecord } from "../../suppliers/sync/importSync";
import { canReachCloud } from "../state/cloudSession";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { requestOutboxSync } from "../sync/outboxSync";
import { beginLocalChange } from "./localChange";

/**
 * Merchandise from abroad, between the device and the cloud. Every change goes through the queue, also with a network: a
 * deletion that overtook an older edit would bring the import back.
 */
export async function saveCloudImport(importRecord: Fields): Promise<Fields | undefined> {
  const importId = firstText(importRecord.id);
  const { storeId } = beginLocalChange();
  if (!importId || !storeId) return undefined;
  const cloudRecord = toCloudImportRecord({ ...importRecord, storeId });
  // Saved twice, the same edit is still one.
  await queueChange("upsert", importId, { importRecord: cloudRecord }, firstText(cloudRecord.updatedAt));
  return cloudRecord;
}

export async function deleteCloudImport(importId: string): Promise<void> {
  if (importId && beginLocalChange().storeId) await queueChange("delete", importId, { importId });
}

async function queueChange(operationType: "upsert" | "delete", importId: string, payload: object, edit = "") {
  const { storeId, author } = beginLocalChange();
  const clientMutationId = createClientMutationId(`import-${operationType}`);
  const change = { storeId, entityType: "import", operationType, entityId: importId } as const;
  const idempotencyKey = buildOutboxIdempotencyKey({ ...change, provider: edit || clientMutationId });
  await enqueueOutboxOperation({ ...change, ...author, clientMutationId, idempotencyKey, payload: { ...payload } });
  requestOutboxSync();
}

/** Those that the cloud has, without what this device has deleted and still has to tell it. */
export async function loadCloudImports(): Promise<LocalDbRecord[]> {
  const storeId = getActiveStoreId(useSession.getState());
  if (!storeId || !canReachCloud()) return [];
  const deletions = (await listQueuedChanges(storeId)).filter(
    ({ entityType, operationType }) => entityType === "import" && operationType === "delete",
  );
  const deletedIds = new Set(deletions.flatMap(({ recordIds }) => recordIds));
  const { rows } = await readStoreCollectionBaseline({ collectionRef: accountCollection("imports"), storeId });
  return rows.filter(({ id }) => !deletedIds.has(String(id)));
}
