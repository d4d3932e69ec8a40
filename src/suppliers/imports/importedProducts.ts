import type { InventoryProduct } from "../../goods/model/productRecord";
import { getProductTotalStock } from "../../goods/stock/availableStock";
import { GOODS_ARRIVED, type ImportDraftOutcome } from "../../inventory/editor/importReview/importDraft";
import type { ImportReceiptContext } from "../../inventory/editor/productForm";
import { writeNewProduct } from "../../inventory/sync/localProductSave";
import type { ProductChange } from "../../inventory/sync/productChange";
import type { createInventoryActions } from "../../inventory/sync/queueProductSync";
import type { LocalTransaction } from "../../local-first/localWork";
import type { createImportActions } from "./importActions";
import type { ImportRecord } from "./importRecord";
import { buildImportRowKey } from "./importStore";
import { noteEnteredGoods } from "./reception/enteredGoods";
import { recordImportProductConfiguration } from "./transferStore";

/** What the shell provides. */
interface ImportedProductShell
  extends Pick<ReturnType<typeof createInventoryActions>, "queueInventoryProductSync">,
    Pick<ReturnType<typeof createImportActions>, "commitImportChange" | "recordImportProduct"> {
  /** Returns the store that the person is working in right now. */
  beginLocalChange(): { storeId: string };
  /** The store's products, as this device knows them. */
  listInventory(storeId: string): readonly InventoryProduct[];
}

/** Creates the actions for an import's goods that are completed one by one in the inventory's own form. */
export function createImportedProductActions(shell: ImportedProductShell) {
  /**
   * Saves a new product whose units came with an import. The product and the import's note of it are written in one
   * transaction: otherwise the import would offer the same units again, and they would be counted twice. Rejects when
   * another device has already entered them.
   */
  function queueImportedProduct(change: ProductChange, context: ImportReceiptContext) {
    const { importId, importItemId, receiptId } = context;
    return shell.queueInventoryProductSync(change, async (operation) => {
      const { storeId } = operation;
      let product = change.product;
      const keep = async (transaction: LocalTransaction) => {
        const stored = await transaction.get<ImportRecord>("imports", buildImportRowKey(storeId, importId));
        const known = stored && noteEnteredGoods(stored, shell.listInventory(storeId)).inventoryTransfer;
        if (known?.importedItemIds.includes(importItemId)) throw new Error(GOODS_ARRIVED);
        product = await writeNewProduct(transaction, operation);
        const saved = { inventoryProductId: product.id, stockToEnter: getProductTotalStock(product) };
        return recordImportProductConfiguration(transaction, { storeId, importId, importItemId, receiptId, ...saved });
      };
      await shell.commitImportChange({ id: importId, storeId }, keep, ["inventory"]);
      return product;
    });
  }

  /**
   * Records what happened to a product of an import in the inventory's own form, such as being skipped, or being undone
   * after it was saved.
   */
  async function onCatalogImportDraftProcessed(processed: ImportDraftOutcome): Promise<void> {
    const { context, outcome, product, otherItemIds } = processed;
    const { importId, importItemId, receiptId } = context;
    const { storeId } = shell.beginLocalChange();
    if (!storeId || !importId || !importItemId || !receiptId) return;
    const inventoryProductId = product?.id ?? "";
    await shell.recordImportProduct({
      storeId,
      importId,
      importItemId,
      otherItemIds,
      receiptId,
      inventoryProductId,
      outcome,
    });
  }

  return { queueImportedProduct, onCatalogImportDraftProcessed };
}
