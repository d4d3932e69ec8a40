/*
 * Builds the shell's import actions from the suppliers' factories and gives them the session, the
 * inventory and the outbox. Each set feeds the next: receipts and imported products both go
 * through `commitImportChange` from the first. `followImports` then keeps a page up to date by
 * reading the device or the cloud, depending on which kind of note arrives in `useImportChanges`.
 */
import { accountCollection } from "../../core/backend/accountPaths";
import { readStoreCollectionBaseline } from "../../local-first/pagedReads";
import { createImportActions } from "../../suppliers/imports/importActions";
import { createImportedProductActions } from "../../suppliers/imports/importedProducts";
import type { ImportRecord } from "../../suppliers/imports/importRecord";
import { listImports } from "../../suppliers/imports/importStore";
import { createReceiptStockActions } from "../../suppliers/imports/reception/receiptStock";
import { canReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useImportChanges } from "../state/importChanges";
import { getStoreRecords } from "../state/storeRecords";
import { requestOutboxSync } from "../sync/outboxSync";
import { queueInventoryProductSync } from "./inventory";
import { beginLocalChange } from "./localChange";

export const { commitImportChange, saveImport, recordImportProduct, deleteImport, refreshImports } =
  createImportActions({
    beginLocalChange,
    canReachCloud: () => canReachCloud(),
    readCloudImports,
    sendNow: requestOutboxSync,
  });

export const { enterReceipt, reverseReceipt, queueReceipt } = createReceiptStockActions({
  beginLocalChange,
  commitImportChange,
});

export const { queueImportedProduct, onCatalogImportDraftProcessed } = createImportedProductActions({
  beginLocalChange,
  // Reads the state when it is called, so the factory never works with an inventory from the time
  // this module was loaded.
  listInventory: (storeId) => getStoreRecords(useCollections.getState().inventory, storeId),
  queueInventoryProductSync,
  commitImportChange,
  recordImportProduct,
});

async function readCloudImports(storeId: string) {
  const { rows } = await readStoreCollectionBaseline({ collectionRef: accountCollection("imports"), storeId });
  return rows;
}

/**
 * Shows the open store's imports, newest first: at once what the device has, then with what the cloud has, and again whenever
 * another device changes one, or its changes are joined with this device's. Gives how to stop.
 */
export function followImports(show: (imports: ImportRecord[]) => void): () => void {
  // A read that has begun can't be called back, so its result is dropped here if the page has
  // stopped following meanwhile.
  let isFollowed = true;
  const showThem = (imports: ImportRecord[]) => {
    if (isFollowed) show(imports);
  };
  const showDevice = async () => showThem(await listImports(beginLocalChange().storeId));
  const refresh = async () => showThem((await refreshImports()).imports);
  // One after the other, so that a slow read of the device can't replace the cloud's newer list.
  void showDevice().then(refresh);
  // An unchanged count means that the note isn't about a new change elsewhere, and the device's
  // copy is enough. A changed count needs the cloud.
  const stopListening = useImportChanges.subscribe(({ count }, before) =>
    count === before.count ? showDevice() : refresh(),
  );
  return () => {
    isFollowed = false;
    stopListening();
  };
}
