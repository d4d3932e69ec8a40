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

/** What the application around it brings. */
interface ImportedProductShell
  extends Pick<ReturnType<typeof createInventoryActions>, "queueInventoryProductSync">,
    Pick<ReturnType<typeof createImportActions>, "commitImportChange" | "recordImportProduct"> {
  /** Says where somebody works right now. */
  beginLocalChange(): { storeId: string };
  /** As this device knows the store's products by now. */
  listInventory(storeId: string): readonly InventoryProduct[];
}

/** An import's goods that are completed one by one in the inventory's own form. */
export function createImportedProductActions(shell: ImportedProductShell) {
  /**
   * A new product whose units came with an import. It is kept in one commit with what the import notes of it: units that the
   * import doesn't know of would be offered again, and come in twice. It rejects where another device has entered them.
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

  /** Products that were left out of the inventory's own form, or one that was taken back after it was saved there. */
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
