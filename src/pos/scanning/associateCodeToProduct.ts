import { runTransaction } from "firebase/firestore";
import { flushSync } from "react-dom";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { backendDb } from "../../core/backend/backendDb";
import { parseNonNegative } from "../../core/rules/cloudValues";
import { findProductBarcodeEntry, getProductBarcodeEntries, sumQuantities } from "../../core/rules/productCodes";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import { cacheStoreScopedRecord } from "../../local-first/recordCache";
import type { CartActions } from "../cart/useCartActions";
import type { PosStores } from "../sale/posSaleState";
import { findProductById } from "../stock/inventoryIndex";
import { findProductByCode } from "../stock/lineMatching";

/** Somebody holds a unit with a code that no product has: it becomes one more unit of this product, and is sold. */
export async function associateCodeToProduct(
  { sale, shell }: PosStores,
  { addProduct }: Pick<CartActions, "addProduct">,
  code: string,
  { id: productId }: InventoryProduct,
): Promise<void> {
  const { actions, settings } = shell.getState();
  const getInventory = () => shell.getState().data.activeInventory;
  // Another unknown code may have been read meanwhile.
  const close = () => sale.setState(({ unknownCode }) => ({ unknownCode: unknownCode === code ? "" : unknownCode }));
  if (findProductByCode(getInventory(), code)) {
    actions.showNotification("Ese código ya fue registrado en inventario.", "error");
    close();
    return;
  }
  try {
    await awaitCloudWrite(() => addCodeInCloud(productId, code));
  } catch (error) {
    console.error("No se pudo asociar código a producto:", error);
    actions.showNotification("No se pudo asociar el código al producto", "error");
    return;
  }
  const product = findProductById(getInventory(), productId);
  if (product) {
    const { barcodes, stock } = addCodedUnit(product, code);
    // After a reload the cart would else hold a code that nobody knows.
    void cacheStoreScopedRecord("inventory", settings.activeStoreId, { ...product, barcodes, stock }).catch(() => {});
    const entry = {
      productId,
      before: { barcodes: product.barcodes, stock: product.stock },
      after: { barcodes, stock },
    };
    // The cart only takes what the shop has, so the shop must have the unit first.
    flushSync(() => actions.onLocalInventoryPlanApplied([entry]));
    addProduct({ ...product, barcodes, stock }, { barcodeCode: code, addonIds: [] });
  }
  close();
}

/**
 * Counts from what the cloud holds: other tills sell of the product too. What arrived after its time limit is found there
 * when it is tried again, and isn't counted twice.
 */
function addCodeInCloud(productId: string, code: string): Promise<void> {
  const reference = accountDoc("inventory", productId);
  return runTransaction(backendDb, async (transaction) => {
    const product = (await transaction.get(reference)).data() as InventoryProduct | undefined;
    if (!product) throw new Error("inventory-product-missing");
    if (!findProductBarcodeEntry(product, code)) transaction.update(reference, { ...addCodedUnit(product, code) });
  });
}

function addCodedUnit(product: InventoryProduct, code: string) {
  const updatedAt = new Date().toISOString();
  const barcodes = [...(product.barcodes ?? []), { code, quantity: 1, active: true, createdAt: updatedAt, updatedAt }];
  const codedUnits = sumQuantities(getProductBarcodeEntries({ barcodes }));
  return {
    barcode: product.barcode || code,
    barcodes,
    stock: Math.max(codedUnits, parseNonNegative(product.stock) + 1),
    updatedAt,
  };
}
