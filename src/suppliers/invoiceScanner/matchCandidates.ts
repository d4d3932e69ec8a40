import { asArray, firstText, toText } from "../../core/rules/text";
import { isComponentGroupItem } from "../../goods/model/itemKinds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { getComponentItemKey } from "../../goods/stock/componentStock";
import { compactMatchText } from "./matchText";

/** Something that a line of an invoice can be: a product, one of its variants, or a component of a group. */
export interface MatchCandidate {
  productId: string;
  /** The id of the variant. It and the next field are empty for the product itself. */
  variantId: string;
  componentId: string;
  productName: string;
  variantName: string;
  /** All names of the product. */
  names: string[];
  /** All codes of the product in compact form. */
  codes: string[];
  /** The codes among them that stand on its packages. */
  barcodes: string[];
}

/**
 * Lists the candidates in the inventory's order, each product before its variants. A group itself can't be bought, only
 * its components.
 */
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
      barcodes: productBarcodes(product),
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
      barcodes: [...own.barcodes, ...productBarcodes(variant)],
    };
  });
}

function listComponents({ componentItems = [] }: InventoryProduct, group: MatchCandidate): MatchCandidate[] {
  return componentItems.flatMap((component) => {
    const componentId = getComponentItemKey(component);
    const name = firstText(component.name, componentId);
    const names = [name, `${group.productName} ${name}`];
    return componentId ? [{ ...group, componentId, names, codes: [], barcodes: [] }] : [];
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

const productBarcodes = ({ barcode, barcodes }: CodedRecord) => productMatchCodes({ barcode, barcodes });
