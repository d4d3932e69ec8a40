import { noteStoreDeleted } from "./accessRules";
import type { Database } from "./database";
import { renewOlderTrash } from "./deletion/accountTrash";
import { DELETION_TABLE } from "./deletion/deletions";
import { keepDeviceAccess, listFolders } from "./deviceAccess/deviceAccess";
import { encodeFields } from "./firestore/values";
import { accountDataPath, PlainDocuments } from "./plainDocuments";
import { moveOlderEdits } from "./stock/stockHistory";

/** Once a table of its own; now a document, which the owner's devices read. */
const DELETED_STORES = "deleted-stores";
/** Once rows of their own; now documents, which a Firebase project's rules read. */
const DEVICE_ACCESS = "device-access";
/** Once rows of their own; now documents, whose times are those of what they delete. */
const OLDER_DELETIONS = "unfinished-deletions";
/** Nobody reads them any more. */
const OLDER_ATTEMPTS = "attempts";

/** Where rows said when they are over, before each could say so to the database itself. */
const OLDER_ENDS = {
  "access-tickets": "expiresAt",
  "auth-tickets": "expiresAt",
  "carrier-label-links": "endsAt",
  "catalog-import-results": "keptUntil",
  "catalog-parcel-quotes": "expiresAt",
  "restaurant-delivery-quotes": "expiresAt",
};

/**
 * Brings a data folder of an earlier version into today's form: what was deleted stays deleted or can come back, what was to end
 * ends, and edited stock is in the report.
 */
export function renewOlderRows(database: Database): Promise<void> {
  return database.change((draft) => {
    for (const [key] of draft.rows(DELETED_STORES)) {
      const [ownerUid = "", storeId = ""] = key.split("/");
      // A version between the two didn't know of it, and let the owner begin the store anew.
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
