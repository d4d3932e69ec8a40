import type { PlainRecord } from "../firestore/values";
import { readRecords, readText } from "../plainData";

/** Goods sold by weight have decimals, and their sums leave a tail. */
export function roundQuantity(quantity: number): number {
  return Math.round(quantity * 1_000_000) / 1_000_000;
}

export function isComponentGroup(product: PlainRecord): boolean {
  return product.inventoryItemType === "component_group" || product.componentGroup === true;
}

/** The variants that a customer chooses from; older products hold a placeholder that is none. */
export function getSelectableVariants(product: PlainRecord): PlainRecord[] {
  return readRecords(product, "variants").filter((variant) => {
    const name = readText(variant, "name").toLowerCase();
    const id = readText(variant, "id").toLowerCase();
    return name !== "" && name !== "sin variable" && id !== "sin-variable" && variant.isDefaultVariant !== true;
  });
}

/** Made to order: it is sold whatever the stock says, and takes what is there. */
export function sellsWithoutStock(product: PlainRecord): boolean {
  return Boolean(product.madeToOrder) && product.allowSaleWithoutStock !== false;
}
