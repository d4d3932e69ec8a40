import { firstText, toText } from "../core/rules/text";
import { isComponentGroupItem } from "../goods/model/itemKinds";
import type { InventoryProduct } from "../goods/model/productRecord";
import { getVariantKey } from "../goods/model/selectableVariants";
import { getVariantAmount } from "../goods/model/variantAmount";
import { getProductAvailableStock, getVariantAvailableStock } from "../goods/stock/availableStock";
import { getComponentItemKey, readComponentStock } from "../goods/stock/componentStock";
import { findProductById } from "../goods/stock/findProduct";
import { listStockedVariants } from "../goods/stock/stockLots";

/** The product, variant or component that receives the units of a purchase. */
export interface PurchasePlace {
  productId: string;
  variantId?: string;
  componentId?: string;
}

/** Something that a store can buy, because it has a stock of its own. */
export interface PurchaseChoice extends PurchasePlace {
  key: string;
  name: string;
  cost: number;
  /** What it is sold for; 0 for what has no price. */
  price: number;
  stock: number;
}

export function getPurchasePlaceKey({ productId, variantId, componentId }: PurchasePlace): string {
  return [productId, variantId, componentId]
    .map((id) => toText(id).trim())
    .filter(Boolean)
    .join(":");
}

/** Returns undefined when the product is deleted, or when its stock is now counted elsewhere. */
export function findPurchaseChoice(
  inventory: readonly InventoryProduct[],
  place: PurchasePlace,
): PurchaseChoice | undefined {
  const product = findProductById(inventory, place.productId);
  const key = getPurchasePlaceKey(place);
  return product && listPurchaseChoices(product).find((choice) => choice.key === key);
}

/**
 * Lists what can be bought of a product. Returns nothing for a product that is made of components, since the store buys
 * those.
 */
export function listPurchaseChoices(product: InventoryProduct): PurchaseChoice[] {
  const productId = toText(product.id).trim();
  const name = firstText(product.name) || "Producto";
  const describe = (
    place: Omit<PurchasePlace, "productId">,
    shown: Pick<PurchaseChoice, "name" | "cost" | "price" | "stock">,
  ) => ({
    key: getPurchasePlaceKey({ productId, ...place }),
    productId,
    ...place,
    ...shown,
  });
  if (!productId) return [];
  if (isComponentGroupItem(product)) {
    return (product.componentItems ?? []).flatMap((item) => {
      const componentId = getComponentItemKey(item);
      const shown = {
        name: `${firstText(item.name, componentId)} (${name})`,
        cost: 0,
        price: 0,
        stock: readComponentStock(item),
      };
      return componentId ? [describe({ componentId }, shown)] : [];
    });
  }
  const variants = listStockedVariants(product);
  if (variants.length > 0) {
    return variants.map((variant) =>
      describe(
        { variantId: getVariantKey(variant) },
        {
          name: `${name} (${variant.name})`,
          cost: getVariantAmount("cost", product, variant),
          price: getVariantAmount("price", product, variant),
          stock: getVariantAvailableStock(variant),
        },
      ),
    );
  }
  if (product.componentStockEnabled) return [];
  const shown = {
    name,
    cost: getVariantAmount("cost", product, undefined),
    price: getVariantAmount("price", product, undefined),
    stock: getProductAvailableStock(product),
  };
  return [describe({}, shown)];
}
