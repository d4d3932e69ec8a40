import { deleteDoc, runTransaction } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import {
  type Fields,
  isRecord,
  isValidDocumentId,
  sanitizeForCloudWrite,
  toFields,
} from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import { dropRecordStamps } from "../../local-first/recordStamps";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import { saveCloudImportLocally } from "../imports/cloudImports";
import { buildImportRowKey } from "../imports/importStore";
import { joinTransfers } from "../imports/joinTransfers";

/**
 * The code for an edit of an import that another device has deleted. The edit doesn't restore the import, but stays on
 * this device until a person deletes it too.
 */
export const IMPORT_DELETED = "import-deleted-elsewhere";

/**
 * Sends a whole import, as every device reads whole imports. It keeps the time of its last edit, so that a delayed edit
 * doesn't undo a newer one. Its inventory entries are joined with the cloud's in any case.
 */
export const syncImportUpsert: OutboxHandler = async ({ entityId, storeId, payload }, session) => {
  const importRecord = toCloudImportRecord(toFields(payload.importRecord));
  const importId = firstText(entityId, importRecord.id);
  if (!isValidDocumentId(importId)) return refuse("import-sync-id-required");
  if (importRecord.storeId !== storeId) return refuse("import-sync-store-mismatch", { importId });

  const reference = ownerDoc(session.ownerUid, "imports", importId);
  const updatedAt = toText(importRecord.updatedAt);
  const stored = await awaitCloudWrite(() =>
    runTransaction(reference.firestore, async (transaction) => {
      const cloudRecord = (await transaction.get(reference)).data();
      if (!cloudRecord && payload.isInCloud) return undefined;
      const cloudTransfer = cloudRecord?.inventoryTransfer;
      const inventoryTransfer = joinTransfers(importRecord.inventoryTransfer, payload.knownTransfer, cloudTransfer);
      const newest = toText(cloudRecord?.updatedAt) > updatedAt ? cloudRecord : importRecord;
      const joined = { ...newest, id: importId, inventoryTransfer };
      transaction.set(reference, joined, { merge: true });
      return joined;
    }),
  );
  if (!stored) {
    const isKept = await getLocalDbRecord("imports", buildImportRowKey(storeId, importId));
    return isKept ? refuse(IMPORT_DELETED, { importId }) : { summary: { importId, deleted: true } };
  }
  await saveCloudImportLocally(stored, storeId, { isNew: false });
  session.noteCloudChange(["imports"], "outbox-import-upsert");
  return { summary: { importId, updatedAt } };
};

export const syncImportDeletion: OutboxHandler = async (operation, session) => {
  const importId = firstText(operation.entityId, toFields(operation.payload.importRecord).id);
  if (!isValidDocumentId(importId)) return refuse("import-sync-id-required");
  // An edit that is sent after the deletion would restore the import.
  await requireEarlierChanges(operation);
  await awaitCloudWrite(() => deleteDoc(ownerDoc(session.ownerUid, "imports", importId)));
  session.noteCloudChange(["imports"], "outbox-import-delete");
  return { summary: { importId, deleted: true } };
};

/**
 * Removes photos that are stored inside the import as data URLs, because they would exceed the size of a cloud
 * document. They stay on the device.
 */
export function toCloudImportRecord(given: object): Fields {
  const { key, ...importRecord } = dropRecordStamps(given) as Fields;
  const items = asArray(importRecord.items).map((item) =>
    isRecord(item) && toText(item.imageAsset).startsWith("data:image/") ? { ...item, imageAsset: "" } : item,
  );
  return sanitizeForCloudWrite({ ...importRecord, items, syncMode: "cloud" });
}
