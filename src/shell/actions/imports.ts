import { accountCollection } from "../../core/backend/accountPaths";
import type { ImportDraftOutcome } from "../../inventory/editor/importReview/importDraft";
import { readStoreCollectionBaseline } from "../../local-first/pagedReads";
import { getProductTotalStock } from "../../pos/stock/lineMatching";
import { createImportActions } from "../../suppliers/imports/importActions";
import type { ImportRecord } from "../../suppliers/imports/importRecord";
import { listImports } from "../../suppliers/imports/importStore";
import { createReceiptStockActions } from "../../suppliers/imports/reception/receiptStock";
import { canReachCloud } from "../state/cloudSession";
import { useImportChanges } from "../state/importChanges";
import { requestOutboxSync } from "../sync/outboxSync";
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

async function readCloudImports(storeId: string) {
  const { rows } = await readStoreCollectionBaseline({ collectionRef: accountCollection("imports"), storeId });
  return rows;
}

/**
 * Shows the open store's imports, newest first: at once what the device has, then with what the cloud has, and again whenever
 * another device changes one. Gives how to stop.
 */
export function followImports(show: (imports: ImportRecord[]) => void): () => void {
  let isFollowed = true;
  const showThem = (imports: ImportRecord[]) => {
    if (isFollowed) show(imports);
  };
  const refresh = async () => showThem((await refreshImports()).imports);
  void listImports(beginLocalChange().storeId).then(showThem).then(refresh);
  const stopListening = useImportChanges.subscribe(refresh);
  return () => {
    isFollowed = false;
    stopListening();
  };
}

/** What became of a product that was handed over to the inventory's own form. */
export async function onCatalogImportDraftProcessed({ context, outcome, product }: ImportDraftOutcome): Promise<void> {
  const { importId, importItemId, receiptId } = context;
  const { storeId } = beginLocalChange();
  if (!storeId || !importId || !importItemId || !receiptId) return;
  const saved = product && { inventoryProductId: product.id, stockToEnter: getProductTotalStock(product) };
  await recordImportProduct({ storeId, importId, importItemId, receiptId, ...saved, outcome });
}
