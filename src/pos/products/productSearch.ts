import { getProductBarcodeEntries, getProductInternalQrCode } from "../../core/rules/productCodes";
import { normalizeSearchText } from "../../core/rules/search";
import type { InventoryProduct, ProductVariant } from "../../inventory/model/productRecord";
import { getSelectableVariants } from "../stock/lineMatching";

/** What a search looks through: once as it is read, and once without the blanks that people forget or add. */
interface SearchText {
  text: string;
  compactText: string;
}

const searchTexts = new WeakMap<InventoryProduct, SearchText[]>();

/** The product's own texts, then those of each variant. Read once for each record, as that takes longer than a search. */
export function readSearchTexts(product: InventoryProduct): SearchText[] {
  const known = searchTexts.get(product);
  if (known) return known;
  const texts = [
    toSearchText([product.name, product.category, product.categoryName, ...listCodes(product)]),
    ...getSelectableVariants(product).map((variant) => toSearchText([variant.name, ...listCodes(variant)])),
  ];
  searchTexts.set(product, texts);
  return texts;
}

function listCodes(item: InventoryProduct | ProductVariant): (string | undefined)[] {
  const { code, sku, barcode } = item;
  return [code, sku, barcode, getProductInternalQrCode(item), ...getProductBarcodeEntries(item).map((entry) => entry.code)];
}

/** Judges as `matchesSearchQuery` does, on texts that are read already. */
export function createProductMatcher(query: string): (product: InventoryProduct) => boolean {
  const wanted = toSearchText([query]);
  const words = wanted.text.split(" ").map((word) => toSearchText([word]));
  const matches = (searched: SearchText) => contains(searched, wanted) || words.every((word) => contains(searched, word));
  return (product) => readSearchTexts(product).some(matches);
}

/** Where one text holds the other, their compact forms do too; only a single letter needs the blanks around it. */
function contains({ text, compactText }: SearchText, wanted: SearchText): boolean {
  return wanted.compactText.length >= 2 ? compactText.includes(wanted.compactText) : text.includes(wanted.text);
}

function toSearchText(parts: (string | undefined)[]): SearchText {
  const text = normalizeSearchText(parts.filter(Boolean).join(" "));
  return { text, compactText: text.replace(/[ @.]/g, "") };
}
