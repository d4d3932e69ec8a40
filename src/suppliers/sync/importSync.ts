import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { type Fields, isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import { isChangeTaken, noteTakenChange, toNotedChange } from "../../local-first/sync/changeNotes";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { requireEarlierChanges, requireTurn } from "../../local-first/sync/requireEarlierChanges";
import { saveCloudImportLocally } from "../imports/cloudImports";
import { buildImportRowKey, getChangeTime } from "../imports/importStore";
import { joinEdits } from "../imports/joinEdits";
import { joinTransfers } from "../imports/joinTransfers";
import { normalizeImportRecord } from "../imports/normalizeImport";
import { type EarlierImport, readEarlierImport, toCloudImportRecord } from "../imports/sentImport";

/**
 * The code for an edit of an import that another device has deleted. The edit doesn't restore the import, but stays on
 * this device until a person deletes it too.
 */
export const IMPORT_DELETED = "import-deleted-elsewhere";

/**
 * Sends a whole import, as every device reads whole imports. What others have changed since the edit began is joined
 * with it.
 */
export const syncImportUpsert: OutboxHandler = async (operation, session) => {
  const { entityId, storeId, payload } = operation;
  const importRecord = toCloudImportRecord(toFields(payload.importRecord));
  const importId = firstText(entityId, importRecord.id);
  if (!isValidDocumentId(importId)) return refuse("import-sync-id-required");
  if (importRecord.storeId !== storeId) return refuse("import-sync-store-mismatch", { importId });

  // Each edit is compared with the one before it.
  await requireTurn(operation, importId);
  const change = toNotedChange(session, operation, importId);
  const reference = ownerDoc(session.ownerUid, "imports", importId);
  const stored = await awaitCloudWrite(() =>
    runCloudTransaction(reference.firestore, async (transaction) => {
      const [document, isTaken] = await Promise.all([transaction.get(reference), isChangeTaken(transaction, change)]);
      const cloudRecord = document.data();
      const staysDeleted = !cloudRecord && payload.isInCloud;
      if (isTaken || staysDeleted) return cloudRecord && { ...cloudRecord, id: importId };
      noteTakenChange(transaction, change);
      const cloudTransfer = cloudRecord?.inventoryTransfer;
      const inventoryTransfer = joinTransfers(importRecord.inventoryTransfer, payload.knownTransfer, cloudTransfer);
      const earlier = payload.earlierImport as EarlierImport | undefined;
      const newest = cloudRecord ? joinVersions(importRecord, earlier, cloudRecord) : importRecord;
      const joined = { ...newest, id: importId, inventoryTransfer };
      transaction.set(reference, joined, { merge: true });
      return joined;
    }),
  );
  if (!stored) {
    const isKept = await getLocalDbRecord("imports", buildImportRowKey(storeId, importId));
    return isKept ? refuse(IMPORT_DELETED, { importId }) : { summary: { importId, deleted: true } };
  }
  const updatedAt = toText(importRecord.updatedAt);
  await saveCloudImportLocally(stored, storeId, updatedAt);
  session.noteCloudChange(["imports"], "outbox-import-upsert");
  return { summary: { importId, updatedAt } };
};

/**
 * Joins an edited import with the cloud's, which others may have changed meanwhile. Where both changed the same, the
 * later edit holds: a delayed one doesn't undo a newer one.
 */
function joinVersions(sent: Fields, earlier: EarlierImport | undefined, current: Fields): Fields {
  if (earlier?.updatedAt === current.updatedAt) return sent;
  const own = normalizeImportRecord(sent);
  const cloud = normalizeImportRecord(current);
  const isNewer = getChangeTime(own) >= getChangeTime(cloud);
  const [newer, older] = isNewer ? [own, cloud] : [cloud, own];
  // Earlier versions of the application didn't send it. Then a newer edit holds, and nothing of an older one is lost
  // that the cloud lacks.
  const known = earlier ? readEarlierImport(earlier, own) : isNewer ? cloud : {};
  const updatedAt = new Date(getChangeTime(newer) + 1).toISOString();
  return toCloudImportRecord(normalizeImportRecord({ ...joinEdits(newer, known, older), updatedAt }));
}

export const syncImportDeletion: OutboxHandler = async (operation, session) => {
  const importId = firstText(operation.entityId, toFields(operation.payload.importRecord).id);
  if (!isValidDocumentId(importId)) return refuse("import-sync-id-required");
  // An edit that is sent after the deletion would restore the import.
  await requireEarlierChanges(operation);
  const { ownerUid } = session;
  const { storeId, clientMutationId: changeId } = operation;
  const reference = ownerDoc(ownerUid, "imports", importId);
  await awaitCloudWrite(() =>
    runCloudTransaction(reference.firestore, async (transaction) => {
      // Its answer was lost, and somebody may have brought the import back since.
      if (await isChangeTaken(transaction, { ownerUid, changeId })) return;
      noteTakenChange(transaction, { ownerUid, storeId, changeId });
      transaction.delete(reference);
    }),
  );
  session.noteCloudChange(["imports"], "outbox-import-delete");
  return { summary: { importId, deleted: true } };
};
