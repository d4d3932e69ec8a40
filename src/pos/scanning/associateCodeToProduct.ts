import { flushSync } from "react-dom";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { backendDb } from "../../core/backend/backendDb";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { parseNonNegative } from "../../core/rules/cloudValues";
import { getProductBarcodeEntries, productMatchesCode, sumQuantities } from "../../core/rules/productCodes";
import { toText } from "../../core/rules/text";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { sumStock } from "../../goods/stock/availableStock";
import { findProductByCode, findProductById } from "../../goods/stock/findProduct";
import type { CartActions } from "../cart/useCartActions";
import type { PosSaleStore, PosStores } from "../sale/posSaleState";

/**
 * Somebody holds a unit with a code that no product has: it becomes a unit of this product, and is sold. Where there are
 * variants it is one of theirs: what counts for the product alone could neither be sold nor be saved in its form.
 */
export async function associateCodeToProduct(
  { sale, shell }: PosStores,
  { addProduct }: Pick<CartActions, "addProduct">,
  code: string,
  chosen: InventoryProduct,
  variantId?: string,
): Promise<void> {
  const { id: productId } = chosen;
  const { actions } = shell.getState();
  const getInventory = () => shell.getState().data.activeInventory;
  const close = () => forgetUnknownCode(sale, code);
  if (findProductByCode(getInventory(), code)) {
    actions.showNotification("Ese código ya fue registrado en inventario.", "error");
    close();
    return;
  }
  try {
    await actions.onProductNeededInCloud(chosen);
    await awaitCloudWrite(() => addCodeInCloud(productId, code, variantId));
  } catch (error) {
    console.error("No se pudo asociar código a producto:", error);
    actions.showNotification("No se pudo asociar el código al producto", "error");
    return;
  }
  const product = findProductById(getInventory(), productId);
  if (product) {
    const changed = { ...product, ...addCodedUnit(product, code, variantId) };
    // The cart only takes what the shop has, so the shop must have the unit first.
    flushSync(() => actions.onCloudRecordsWritten("inventory", [changed], "inventory-code-associated"));
    addProduct(changed, { variantId, barcodeCode: code, addonIds: [] });
  }
  close();
}

/** Ends the question about a code, and lets the next one be asked. */
export function forgetUnknownCode(sale: PosSaleStore, code: string): void {
  sale.setState(({ unknownCodes }) => ({ unknownCodes: unknownCodes.filter((other) => other !== code) }));
}

/**
 * Counts from what the cloud holds: other tills sell of the product too. What arrived after its time limit is found there
 * when it is tried again, and isn't counted twice.
 */
function addCodeInCloud(productId: string, code: string, variantId: string | undefined): Promise<void> {
  const reference = accountDoc("inventory", productId);
  return runCloudTransaction(backendDb, async (transaction) => {
    const product = (await transaction.get(reference)).data() as InventoryProduct | undefined;
    if (!product) throw new Error("inventory-product-missing");
    if (!productMatchesCode(product, code)) {
      transaction.update(reference, { ...addCodedUnit(product, code, variantId) });
    }
  });
}

function addCodedUnit(product: InventoryProduct, code: string, variantId: string | undefined): ProductPatch {
  const updatedAt = getCloudTime();
  if (!variantId) return { ...addUnit(product, code, updatedAt), updatedAt };
  const { variants = [] } = product;
  if (!variants.some((variant) => getVariantKey(variant) === variantId)) throw new Error("inventory-variant-missing");
  const changed = variants.map((variant) =>
    getVariantKey(variant) === variantId ? { ...variant, ...addUnit(variant, code, updatedAt) } : variant,
  );
  return { variants: changed, stock: sumStock(getSelectableVariants({ variants: changed })), updatedAt };
}

/**
 * The first code stands on all units, as one from the product's form does: the unit at the till is one of those that were
 * counted, unless there are none. Only a further code, and its unit, is counted by itself.
 */
function addUnit(holder: Pick<InventoryProduct, "barcode" | "barcodes" | "stock">, code: string, updatedAt: string) {
  const counted = parseNonNegative(holder.stock);
  if (!toText(holder.barcode).trim() && !getProductBarcodeEntries(holder).length) {
    return { barcode: code, stock: Math.max(counted, 1) };
  }
  const stock = counted + 1;
  const unit = { code, quantity: 1, active: true, createdAt: updatedAt, updatedAt };
  const barcodes = [...(holder.barcodes ?? []), unit];
  const codedUnits = sumQuantities(getProductBarcodeEntries({ barcodes }));
  return {
    barcode: holder.barcode || code,
    barcodes,
    stock: Math.max(codedUnits, stock),
  };
}
