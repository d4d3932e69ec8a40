import { expect, test, vi } from "vitest";
import { storeFormatLocalStores } from "../../admin/deletion/accountRemoval";
import { getLocalStoreNameForCollection, syncedCollections } from "../../core/backend/collectionSettings";
import { LOCAL_BACKUP_STORES } from "../../local-first/backup/backupSources";
import { completeBackupCollections } from "../../local-first/backup/completeBackupSources";
import { returningCollections } from "../../local-first/restoredRecords";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));

const chats = ["support_chats", "internal_chats"];

test.each<{ what: string; names: readonly string[]; leftOut: string[] }>([
  { what: "a device's backup", names: LOCAL_BACKUP_STORES, leftOut: [] },
  // A function is asked for the talk with support.
  { what: "a whole backup", names: completeBackupCollections, leftOut: ["support_chats"] },
  {
    what: "the first change of what a backup has brought back",
    names: returningCollections,
    // Products and chats have ways of their own. The others are never changed without asking the cloud.
    leftOut: ["inventory", "discount_requests", "saved_carts", "authorization_logs", ...chats],
  },
  { what: "a store that is emptied", names: storeFormatLocalStores, leftOut: chats },
])("every kind of record is part of $what, or left out on purpose", ({ names, leftOut }) => {
  const isNamed = (name: (typeof syncedCollections)[number]) =>
    names.includes(name) || names.includes(getLocalStoreNameForCollection(name));
  expect(syncedCollections.filter((name) => !isNamed(name))).toEqual(leftOut);
});
