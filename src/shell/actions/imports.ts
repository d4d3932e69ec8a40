import { accountCollection } from "../../core/backend/accountPaths";
import { getProductTotalStock } from "../../goods/stock/availableStock";

import type { ImportDraftOutcome } from "../../inventory/editor/importReview/importDraft";
import type { ImportReceiptContext } from "../../inventory/editor/productForm";
import { writeNewProduct } from "../../inventory/sync/localProductSave";
import type { ProductChange } from "../../inventory/sync/productChange";
import type { LocalTransaction } from "../../local-first/localWork";
import { readStoreCollectionBaseline } from "../../local-first/pagedReads";
import { createImportActions } from "../../suppliers/imports/importActions";
import type { ImportRecord } from "../../suppliers/imports/importRecord";
import { listImports } from "../../suppliers/imports/importStore";
import { createReceiptStockActions } from "../../suppliers/imports/reception/receiptStock";
import { recordImportProductConfiguration } from "../../suppliers/imports/transferStore";
import { canReachCloud } from "../state/cloudSession";
import { useImportChanges } from "../state/importChanges";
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

/**
 * A new product whose units came with an import. It is kept in one commit with what the import notes of it: units that the
 * import doesn't know of would be offered again, and come in twice.
 */
export function queueImportedProduct(change: ProductChange, context: ImportReceiptContext) {
  const { importId, importItemId, receiptId } = context;
  return queueInventoryProductSync(change, async (operation) => {
    const { storeId } = operation;
    let product = change.product;
    const keep = async (transaction: LocalTransaction) => {
      product = await writeNewProduct(transaction, operation);
      const saved = { inventoryProductId: product.id, stockToEnter: getProductTotalStock(product) };
      return recordImportProductConfiguration(transaction, { storeId, importId, importItemId, receiptId, ...saved });
    };
    await commitImportChange({ id: importId, storeId }, keep, ["inventory"]);
    return product;
  });
}

/** Products that were left out of the inventory's own form, or one that was taken back after it was saved there. */
export async function onCatalogImportDraftProcessed(processed: ImportDraftOutcome): Promise<void> {
  const { context, outcome, product, otherItemIds } = processed;
  const { importId, importItemId, receiptId } = context;
  const { storeId } = beginLocalChange();
  if (!storeId || !importId || !importItemId || !receiptId) return;
  const inventoryProductId = product?.id ?? "";
  await recordImportProduct({ storeId, importId, importItemId, otherItemIds, receiptId, inventoryProductId, outcome });
}
