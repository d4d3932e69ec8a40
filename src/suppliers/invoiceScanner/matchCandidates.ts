import { asArray, firstText, toText } from "../../core/rules/text";
import { isComponentGroupItem } from "../../goods/model/itemKinds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { getComponentItemKey } from "../../goods/stock/componentStock";
import { compactMatchText } from "./matchText";

/** What an invoice's line can be: a product, one of its variants, or a component of a group. */
export interface MatchCandidate {
  productId: string;
  /** Empty, like the next one, for the product itself. */
  variantId: string;
  componentId: string;
  productName: string;
  variantName: string;
  /** All that it is called. */
  names: string[];
  /** In compact form. */
  codes: string[];
}

/** In the inventory's order, each product before its variants. A group is nothing to buy, only what is in it. */
export function buildMatchCandidates(inventory: readonly InventoryProduct[]): MatchCandidate[] {
  return inventory.flatMap((product) => {
    const productId = toText(product.id).trim();
    if (!productId) return [];
    const name = toText(product.name).trim();
    const own: MatchCandidate = {
      productId,
      variantId: "",
      componentId: "",
      productName: name || "Producto",
      variantName: "",
      names: name ? [name] : [],
      codes: productMatchCodes(product),
    };
    return isComponentGroupItem(product) ? listComponents(product, own) : [own, ...listVariants(product, own)];
  });
}

function listVariants(product: InventoryProduct, own: MatchCandidate): MatchCandidate[] {
  return getSelectableVariants(product).map((variant) => {
    const variantName = toText(variant.name).trim();
    return {
      ...own,
      variantId: getVariantKey(variant),
      variantName,
      names: [`${own.productName} ${variantName}`, variantName],
      codes: [...own.codes, ...productMatchCodes(variant)],
    };
  });
}

function listComponents({ componentItems = [] }: InventoryProduct, group: MatchCandidate): MatchCandidate[] {
  return componentItems.flatMap((component) => {
    const componentId = getComponentItemKey(component);
    const name = firstText(component.name, componentId);
    const names = [name, `${group.productName} ${name}`];
    return componentId ? [{ ...group, componentId, names, codes: [] }] : [];
  });
}

interface CodedRecord {
  sku?: unknown;
  code?: unknown;
  barcode?: unknown;
  barcodes?: unknown;
}

export function productMatchCodes({ sku, code, barcode, barcodes }: CodedRecord): string[] {
  const entries = asArray(barcodes).map((entry) => (entry as CodedRecord | null)?.code ?? entry);
  return [sku, code, barcode, ...entries]
    .filter((written) => written && typeof written !== "object")
    .map(compactMatchText)
    .filter(Boolean);
}
