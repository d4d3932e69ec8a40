import { deletionWords } from "../../src/core/rules/deletionWords";
import { buildStoresSummary } from "../../src/core/rules/directoryRows";
import { isStoreDeleted, noteStoreDeleted, type StorePlace } from "../accessRules";
import { type Belonging, destroy, isFile, listBelongings, takeAway } from "../belongings";
import { forgetCatalogAnalytics } from "../catalogAnalytics/dailyCounts";
import { forgetPaymentAccounts } from "../catalogPayments/paymentAccounts";
import { closeStoreToDevices } from "../deviceAccess/closeStore";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import { isValidName } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { forgetStoreShipping } from "../shipping/forgetStore";
import { chooseNextStoreId, moveOwnerFrom, requireOwnAccount } from "./ownStores";

/**
 * What an owner deletes for good. Each is one change of the data: all of it goes, or nothing. A request whose answer was lost
 * can be made again.
 */
export const accountDeletionFunctions: FunctionGroup = {
  deleteOwnStoreData(request, call) {
    const account = requireOwnAccount(call);
    requireWord(request, deletionWords.store);
    const place = { ownerUid: account.uid, storeId: readText(request, "storeId") };
    return call.once(account.uid, readText(request, "requestId"), () => {
      const isDeleted = isStoreDeleted(call.draft, place);
      if (!isDeleted && (!place.storeId || !account.documents.get("stores", place.storeId))) {
        throw new ServiceError("NOT_FOUND", "Esta tienda no existe en tu cuenta.");
      }
      deleteStore(call.draft, place);
      const nextStoreId = chooseNextStoreId(account.documents, place.storeId);
      moveOwnerFrom(account.documents, place.storeId, nextStoreId);
      noteStores(call, account.uid, nextStoreId);
      return { status: "completed", nextStoreId };
    });
  },

  /** The person can sign in again and begin anew. */
  deleteOwnAccountData(request, call) {
    const { uid } = requireOwnAccount(call);
    requireWord(request, deletionWords.account);
    const requestId = readText(request, "requestId");
    return call.once(uid, requestId, () => {
      moveToTrash(call.draft, uid, requestId);
      noteStores(call, uid, "", { catalogVerificationStatus: "account_deleted" });
      return { status: "completed" };
    });
  },
};

function requireWord(request: PlainRecord, word: string): void {
  if (request.confirmation === word) return;
  throw new ServiceError("INVALID_ARGUMENT", "Falta la confirmación del borrado.");
}

function deleteStore(draft: Draft, place: StorePlace): void {
  const [going, staying] = partition(
    listBelongings(draft, place.ownerUid),
    (one) => one.place.storeId === place.storeId,
  );
  const shownFiles = listNamedFiles(staying);
  for (const belonging of going) {
    if (!isFile(belonging) || !shownFiles.has(belonging.key)) destroy(draft, belonging);
  }
  closeStore(draft, place);
}

/** Products that another store took over show the photos of the first one. */
function listNamedFiles(belongings: readonly Belonging[]): Set<string> {
  const documents = belongings.filter((belonging) => !isFile(belonging));
  const names = documents.flatMap(
    ({ row }) => JSON.stringify(row).match(/(inventory|store)Media(\/|%2F)[^"?]+/g) ?? [],
  );
  return new Set(names.map(decodeURIComponent));
}

function closeStore(draft: Draft, place: StorePlace): void {
  closeStoreToDevices(draft, place);
  forgetStoreShipping(draft, place);
  forgetPaymentAccounts(draft, place);
  forgetCatalogAnalytics(draft, place);
  noteStoreDeleted(draft, place);
}

const TRASH_TABLE = "account-trash";

/** The backup: each row as it was, in a table that no client reaches. */
function moveToTrash(draft: Draft, ownerUid: string, trashId: string): void {
  const belongings = listBelongings(draft, ownerUid);
  const storeIds = new Set(belongings.map(({ place }) => place.storeId).filter(isValidName));
  for (const belonging of belongings) {
    draft.set(`${TRASH_TABLE}/${trashId}/${belonging.table}`, belonging.key, belonging.row);
    takeAway(draft, belonging);
  }
  for (const storeId of storeIds) closeStore(draft, { ownerUid, storeId });
  draft.set(TRASH_TABLE, trashId, { ownerUid, storeIds: [...storeIds], deletedAt: draft.now });
}

/** The makers' directory follows the account's stores. */
function noteStores(call: FunctionCall, uid: string, storeId: string, change: PlainRecord = {}): void {
  if (!call.rootDocuments.get("developer_clients", uid)) return;
  const stores = call.accountDocuments(uid).list("stores");
  const storesSummary = buildStoresSummary(stores.map(([id, store]) => ({ ...store, id })));
  const mainStore = { storeId, primaryStoreId: storeId, activeStoreId: storeId };
  call.rootDocuments.merge("developer_clients", uid, {
    ...mainStore,
    storeName: storesSummary.find((row) => row.storeId === storeId)?.name ?? "",
    storesSummary: storesSummary.map((row) => ({ ...row })),
    storesCount: storesSummary.length,
    updatedAt: call.now,
    ...change,
  });
}

function partition<Item>(items: readonly Item[], isFirst: (item: Item) => boolean): [Item[], Item[]] {
  return [items.filter(isFirst), items.filter((item) => !isFirst(item))];
}
