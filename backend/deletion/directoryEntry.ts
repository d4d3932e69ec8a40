/*
 * Rewrites an account's entry in the directory from its present store records: a summary with
 * counts, the name of the store that opens first, and the time.
 */
import { describeStores } from "../../src/core/rules/directoryRows";
import type { Draft } from "../draft";
import type { PlainRecord } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";

/**
 * Updates the directory of Quorvi's own people when an account's stores have changed. `storeId` is the store that opens
 * first.
 */
export function noteStores(draft: Draft, ownerUid: string, storeId: string, change: PlainRecord = {}): void {
  const directory = new PlainDocuments(draft, "");
  // An account without an entry is passed over, so none is made here.
  if (!directory.get("developer_clients", ownerUid)) return;
  const stores = new PlainDocuments(draft, accountDataPath(ownerUid)).list("stores");
  const { storesSummary, ...counted } = describeStores(stores.map(([id, store]) => ({ ...store, id })));
  const mainStore = { storeId, primaryStoreId: storeId, activeStoreId: storeId };
  // `change` is spread last, so its fields win over the computed ones.
  directory.merge("developer_clients", ownerUid, {
    ...mainStore,
    storeName: storesSummary.find((row) => row.storeId === storeId)?.name ?? "",
    storesSummary: storesSummary.map((row) => ({ ...row })),
    ...counted,
    updatedAt: draft.now,
    ...change,
  });
}
