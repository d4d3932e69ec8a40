import { isComponentGroupItem } from "../../../goods/model/itemKinds";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../../goods/model/selectableVariants";
import { getVariantAvailableStock } from "../../../goods/stock/availableStock";
import { getComponentItemKey, readComponentStock } from "../../../goods/stock/componentStock";
import { listStockedVariants } from "../../../goods/stock/stockLots";
import type { InvoiceDirection } from "../../invoiceReader/limits";
import { listPurchaseChoices } from "../../purchaseChoices";

/** Lists the products that an invoice's lines can be. Dishes can't be bought, only their ingredients. */
export function listInvoiceProducts(
  inventory: readonly InventoryProduct[],
  direction: InvoiceDirection,
): readonly InventoryProduct[] {
  if (direction === "outbound") return inventory;
  return inventory.filter((product) => listPurchaseChoices(product).length > 0);
}

/** A variant, or a component of a group. Its units are counted there, and not under the product. */
interface StockPart {
  id: string;
  name: string;
  stock: number;
}

export function listStockParts(product: InventoryProduct, direction: InvoiceDirection): StockPart[] {
  if (isComponentGroupItem(product)) {
    return (product.componentItems ?? []).map((item) => {
      const id = getComponentItemKey(item);
      return { id, name: item.name || id, stock: readComponentStock(item) };
    });
  }
  const variants = direction === "inbound" ? listStockedVariants(product) : getSelectableVariants(product);
  return variants.map((variant) => ({
    id: getVariantKey(variant),
    name: variant.name,
    stock: getVariantAvailableStock(variant),
  }));
}
