import { decodeFields } from "../../src/core/backend/documentValues";
import { readProductLists } from "../../src/core/rules/productLists";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import type { StoredDocument } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import { readRecords, readText } from "../plainData";

export function readProduct(id: string, { fields }: StoredDocument): InventoryProduct {
  return { ...(readProductLists(decodeFields(fields)) as unknown as InventoryProduct), id };
}

/** Removes the tail that is left when decimals are added up, as with goods that are sold by weight. */
export function roundQuantity(quantity: number): number {
  return Math.round(quantity * 1_000_000) / 1_000_000;
}

export function isComponentGroup(product: PlainRecord): boolean {
  return product.inventoryItemType === "component_group" || product.componentGroup === true;
}

/** Lists the variants that a customer chooses from, without the placeholder that older products have. */
export function getSelectableVariants(product: PlainRecord): PlainRecord[] {
  return readRecords(product, "variants").filter((variant) => {
    const name = readText(variant, "name").toLowerCase();
    const id = readText(variant, "id").toLowerCase();
    return name !== "" && name !== "sin variable" && id !== "sin-variable" && variant.isDefaultVariant !== true;
  });
}

/** Returns true for a product that is made to order. It is sold whatever the stock says, and takes what is there. */
export function sellsWithoutStock(product: PlainRecord): boolean {
  return Boolean(product.madeToOrder) && product.allowSaleWithoutStock !== false;
}
