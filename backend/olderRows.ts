import type { Database } from "./database";
import { renewOlderTrash } from "./deletion/accountTrash";
import { noteStoreDeleted } from "./deletion/deletedStores";
import { DELETION_TABLE } from "./deletion/deletions";
import { keepDeviceAccess, listFolders } from "./deviceAccess/deviceAccess";
import { encodeFields } from "./firestore/values";
import { accountDataPath, PlainDocuments } from "./plainDocuments";
import { moveOlderEdits } from "./stock/stockHistory";

/** A table of earlier versions. Deleted stores are kept in documents now, which the owner's devices read. */
const DELETED_STORES = "deleted-stores";
/** A table of earlier versions. Access is kept in documents now, which a Firebase project's rules read. */
const DEVICE_ACCESS = "device-access";
/**
 * A table of earlier versions. Deletions are kept in documents now, whose times come from the same clock as those of
 * the records to delete.
 */
const OLDER_DELETIONS = "unfinished-deletions";
/** A table of earlier versions that nothing reads any more. */
const OLDER_ATTEMPTS = "attempts";

/**
 * Tables of earlier versions whose rows have a field with the time when they expire. Now the database itself is told
 * that time.
 */
const OLDER_ENDS = {
  "access-tickets": "expiresAt",
  "auth-tickets": "expiresAt",
  "carrier-label-links": "endsAt",
  "catalog-import-results": "keptUntil",
  "catalog-parcel-quotes": "expiresAt",
  "restaurant-delivery-quotes": "expiresAt",
};

/**
 * Converts the data folder of an earlier version: what was deleted stays deleted or can be restored, rows expire when
 * they should, and edited stock is in the report.
 */
export function renewOlderRows(database: Database): Promise<void> {
  return database.change((draft) => {
    for (const [key] of draft.rows(DELETED_STORES)) {
      const [ownerUid = "", storeId = ""] = key.split("/");
      // A version in between ignored this table and let the owner create the store again.
      const isInUse = new PlainDocuments(draft, accountDataPath(ownerUid)).get("stores", storeId) !== undefined;
      if (!isInUse) noteStoreDeleted(draft, { ownerUid, storeId });
      draft.delete(DELETED_STORES, key);
    }
    for (const [key, row] of draft.rows<Record<string, string | undefined>>(DEVICE_ACCESS)) {
      const [ownerUid = "", deviceUid = ""] = key.split("/");
      const { profilePath = "", storeId = null, requestId = "" } = row;
      const profileId = profilePath.slice(profilePath.lastIndexOf("/") + 1);
      const profile = new PlainDocuments(draft, accountDataPath(ownerUid)).get("profiles", profileId);
      const access = { profileId, storeId, requestId, folders: listFolders(profile ?? {}) };
      if (profile) keepDeviceAccess(draft, ownerUid, deviceUid, access);
      draft.delete(DEVICE_ACCESS, key);
    }
    for (const [table, field] of Object.entries(OLDER_ENDS)) {
      for (const [key, row] of draft.rows<Record<string, string | number | undefined>>(table)) {
        const end = row.until ? undefined : row[field];
        if (end) draft.set(table, key, row, { until: new Date(end).toISOString() });
      }
    }
    for (const [key, { startedAt, ...deletion }] of draft.rows<{ startedAt: string }>(OLDER_DELETIONS)) {
      const document = { fields: encodeFields(deletion), createTime: startedAt, updateTime: startedAt };
      draft.set(DELETION_TABLE, draft.newId(), document);
      draft.delete(OLDER_DELETIONS, key);
    }
    for (const [key] of draft.rows(OLDER_ATTEMPTS)) draft.delete(OLDER_ATTEMPTS, key);
    moveOlderEdits(draft);
    renewOlderTrash(draft);
  });
}
