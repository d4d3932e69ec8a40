import { getProductBarcodeEntries, getProductInternalQrCode } from "../../src/core/rules/productCodes";
import { toText } from "../../src/core/rules/text";
import { listStoredCodeEntries } from "../../src/goods/model/productCodeEntries";
import type { InventoryProduct, ProductVariant } from "../../src/goods/model/productRecord";
import { getVariantKey } from "../../src/goods/model/selectableVariants";
import { raiseCode } from "../../src/inventory/stock/intake/addedStock";
import { productMatchCodes } from "../../src/suppliers/invoiceScanner/matchCandidates";
import { compactMatchText } from "../../src/suppliers/invoiceScanner/matchText";
import { getPurchasePlaceKey, type PurchasePlace } from "../../src/suppliers/purchaseChoices";
import { forgetGivenCodes, listProductMatches } from "./productMatches";
import type { ApplicationLine } from "./readApplication";
import type { ScannerStore } from "./scannedInvoices";

/** What has codes: a product, or one of its variants. */
type CodeHolder = InventoryProduct | ProductVariant;
type CodeFields = Pick<ProductVariant, "sku" | "barcode" | "barcodes">;

/**
 * A line's codes that somebody confirmed stand on its product from now on, where the next invoice and the till find it by them.
 * One that names several products is a lot, or means another thing at each supplier: it stays where it is. Gives, for each
 * line, the codes that its product didn't have before.
 */
export function keepConfirmedCodes(
  store: ScannerStore,
  lines: readonly ApplicationLine[],
  products: readonly InventoryProduct[],
): Map<ApplicationLine, string[]> {
  const coded = lines.filter(({ sku, barcode, componentId }) => (sku || barcode) && !componentId);
  if (coded.length === 0) return new Map();
  const places = indexCodes(products);
  const note = (code: string, place: PurchasePlace) => {
    const key = compactMatchText(code);
    places.set(key, (places.get(key) ?? new Set()).add(getPurchasePlaceKey(place)));
  };
  takeBackGivenCodes(store, coded, places);
  for (const line of coded) for (const code of [line.sku, line.barcode]) if (code) note(code, line);
  const isOwn = (code: string) => code !== "" && places.get(compactMatchText(code))?.size === 1;
  return new Map(coded.map((line) => [line, giveCodes(store, line, isOwn)]));
}

function giveCodes(store: ScannerStore, line: ApplicationLine, isOwn: (code: string) => boolean): string[] {
  const { sku, barcode, quantity } = line;
  const given: string[] = [];
  changeHolder(store, line, (holder) => {
    const known = productMatchCodes(holder);
    const isNew = (code: string) => isOwn(code) && !known.includes(compactMatchText(code));
    const addsSku = isNew(sku) && !holder.sku;
    const addsBarcode = isNew(barcode);
    if (addsSku) given.push(sku);
    if (addsBarcode) given.push(barcode);
    return {
      ...(addsSku && { sku }),
      ...(isOwn(barcode) && addBarcode(holder, { code: barcode, quantity }, store.now)),
    };
  });
  return given;
}

/** Its only code stands on all its units. Where units have codes of their own, those that came in have this one. */
function addBarcode(holder: CodeHolder, units: { code: string; quantity: number }, now: string): CodeFields {
  const hasEntries = getProductBarcodeEntries(holder).length > 0;
  const barcode = toText(holder.barcode).trim();
  if (!hasEntries && (!barcode || barcode === units.code)) return { barcode: units.code };
  return { barcodes: raiseCode(listStoredCodeEntries(holder), units, now) };
}

/** Somebody said so of another product once, and says better now. */
function takeBackGivenCodes(
  store: ScannerStore,
  lines: readonly ApplicationLine[],
  places: Map<string, Set<string>>,
): void {
  const wanted = new Map(
    lines.flatMap((line) => [line.sku, line.barcode].map((code) => [code, getPurchasePlaceKey(line)])),
  );
  for (const [id, match] of listProductMatches(store)) {
    const place = getPurchasePlaceKey(match);
    const mistaken = match.givenCodes.filter((code) => wanted.has(code) && wanted.get(code) !== place);
    if (mistaken.length === 0) continue;
    changeHolder(store, match, (holder) => ({
      ...(mistaken.includes(toText(holder.sku)) && { sku: "" }),
      ...(mistaken.includes(toText(holder.barcode)) && { barcode: "" }),
      barcodes: (holder.barcodes ?? []).filter(({ code }) => !mistaken.includes(code)),
    }));
    for (const code of mistaken) places.get(compactMatchText(code))?.delete(place);
    forgetGivenCodes(store, id, match, mistaken);
  }
}

/** Nothing happens to what is gone. */
function changeHolder(
  { account, now }: ScannerStore,
  { productId, variantId }: PurchasePlace,
  change: (holder: CodeHolder) => CodeFields,
): void {
  const product = account.get("inventory", productId) as InventoryProduct | undefined;
  if (!product) return;
  const variants = product.variants?.map((variant) =>
    getVariantKey(variant) === variantId ? { ...variant, ...change(variant) } : variant,
  );
  account.update("inventory", productId, { ...(variantId ? { variants } : change(product)), updatedAt: now });
}

function indexCodes(products: readonly InventoryProduct[]): Map<string, Set<string>> {
  const places = new Map<string, Set<string>>();
  const add = (holder: CodeHolder, place: PurchasePlace) => {
    for (const code of [...productMatchCodes(holder), compactMatchText(getProductInternalQrCode(holder))]) {
      places.set(code, (places.get(code) ?? new Set()).add(getPurchasePlaceKey(place)));
    }
  };
  for (const product of products) {
    add(product, { productId: product.id });
    for (const variant of product.variants ?? [])
      add(variant, { productId: product.id, variantId: getVariantKey(variant) });
  }
  return places;
}
