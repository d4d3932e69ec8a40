import { toAmount } from "../../core/rules/recordAmounts";
import { toLowerText } from "../../core/rules/text";
import type { CatalogImportReviewItem } from "./importResult";
import { collapseText, normalizeMatchText } from "./importText";

/** Returns the key by which a product is recognised in a later batch of the same source. */
export function importSeenKey(product: CatalogImportReviewItem): string {
  const sourceKey = collapseText(product.sourceKey, 600);
  if (sourceKey) return `source:${sourceKey}`;
  const { sku, reference, barcode, sourceUrl, url } = product;
  const codes = { sku: collapseText(sku || reference, 120), barcode: collapseText(barcode, 120) };
  const known = { ...codes, url: collapseText(sourceUrl || url, 1_200) };
  const found = Object.entries(known).find(([, value]) => value);
  if (found) return `${found[0]}:${toLowerText(found[1])}`;
  return `product:${normalizeMatchText(product.name)}:${toAmount(product.price)}`;
}

/** Returns the products that neither an earlier batch nor this one has already brought. */
export function filterUnseenProducts(
  products: CatalogImportReviewItem[],
  seenKeys: string[],
): CatalogImportReviewItem[] {
  const seen = new Set(seenKeys.map((key) => collapseText(key)).filter(Boolean));
  return products.filter((product) => {
    const key = importSeenKey(product);
    const isNew = !seen.has(key);
    seen.add(key);
    return isNew;
  });
}
