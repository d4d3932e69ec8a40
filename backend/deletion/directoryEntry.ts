import { buildStoresSummary } from "../../src/core/rules/directoryRows";
import type { Draft } from "../draft";
import type { PlainRecord } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";

/** The makers' directory follows the account's stores. The given one is that which opens first. */
export function noteStores(draft: Draft, ownerUid: string, storeId: string, change: PlainRecord = {}): void {
  const directory = new PlainDocuments(draft, "");
  if (!directory.get("developer_clients", ownerUid)) return;
  const stores = new PlainDocuments(draft, accountDataPath(ownerUid)).list("stores");
  const storesSummary = buildStoresSummary(stores.map(([id, store]) => ({ ...store, id })));
  const mainStore = { storeId, primaryStoreId: storeId, activeStoreId: storeId };
  directory.merge("developer_clients", ownerUid, {
    ...mainStore,
    storeName: storesSummary.find((row) => row.storeId === storeId)?.name ?? "",
    storesSummary: storesSummary.map((row) => ({ ...row })),
    storesCount: storesSummary.length,
    updatedAt: draft.now,
    ...change,
  });
}
