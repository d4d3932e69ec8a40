import { getProductBarcodeEntries } from "../../src/core/rules/productCodes";
import { toText } from "../../src/core/rules/text";
import { listStoredCodeEntries } from "../../src/goods/model/productCodeEntries";
import type { InventoryProduct, ProductVariant } from "../../src/goods/model/productRecord";
import { getVariantKey } from "../../src/goods/model/selectableVariants";
import { raiseCode } from "../../src/inventory/stock/intake/addedStock";
import { productMatchCodes } from "../../src/suppliers/invoiceScanner/matchCandidates";
import { compactMatchText } from "../../src/suppliers/invoiceScanner/matchText";
import { getPurchasePlaceKey, type PurchasePlace } from "../../src/suppliers/purchaseChoices";
import { findCodePlaces } from "../stock/productKeys";
import { forgetGivenCodes, listProductMatches } from "./productMatches";
import type { ApplicationLine } from "./readApplication";
import type { ScannerStore } from "./scannedInvoices";

const listCodes = ({ sku, barcode }: ApplicationLine) => [sku, barcode].filter(Boolean);

/** The products and variants that have each code, by the code's compact form and the place's key. */
type CodePlaces = Map<string, Map<string, PurchasePlace>>;

/** A product, or one of its variants: both can have codes. */
type CodeHolder = InventoryProduct | ProductVariant;
type CodeFields = Pick<ProductVariant, "sku" | "barcode" | "barcodes">;

/**
 * Writes the codes of confirmed lines on their products, where the next invoice and the till find them. A code that
 * names several products is left where it is: it belongs to a lot, or each supplier uses it for something else.
 * Returns, for each line, the codes that are new to its product.
 */
export function keepConfirmedCodes(
  store: ScannerStore,
  lines: readonly ApplicationLine[],
): Map<ApplicationLine, string[]> {
  const coded = lines.filter(({ sku, barcode, componentId }) => (sku || barcode) && !componentId);
  const owners = new Map([
    // A package's codes are nobody's, though its units may have got them before somebody said so.
    ...lines.flatMap(({ packageCodes = [] }) => packageCodes).map((code) => [code, ""] as const),
    ...coded.flatMap((line) => listCodes(line).map((code) => [code, getPurchasePlaceKey(line)] as const)),
  ]);
  const places: CodePlaces = new Map();
  for (const code of owners.keys()) {
    const known = findCodePlaces(store.call.draft, store, code).map((place) => [getPurchasePlaceKey(place), place]);
    places.set(compactMatchText(code), new Map(known as [string, PurchasePlace][]));
  }
  takeBackGivenCodes(store, owners, places);
  for (const line of coded) {
    for (const code of listCodes(line)) places.get(compactMatchText(code))?.set(getPurchasePlaceKey(line), line);
  }
  const isOwn = (code: string) => compactMatchText(code) !== "" && places.get(compactMatchText(code))?.size === 1;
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

/**
 * Adds a barcode. A holder's only code stands for all its units. Where units have codes of their own, the received ones
 * get this one.
 */
function addBarcode(holder: CodeHolder, units: { code: string; quantity: number }, now: string): CodeFields {
  const hasEntries = getProductBarcodeEntries(holder).length > 0;
  const barcode = toText(holder.barcode).trim();
  if (!hasEntries && (!barcode || barcode === units.code)) return { barcode: units.code };
  return { barcodes: raiseCode(listStoredCodeEntries(holder), units, now) };
}

/**
 * Takes codes away from products that they were given to by an earlier confirmation, now that somebody has corrected
 * it.
 */
function takeBackGivenCodes(store: ScannerStore, owners: ReadonlyMap<string, string>, places: CodePlaces): void {
  const coded = [...places.values()].flatMap((known) => [...known.values()].map(({ productId }) => productId));
  for (const [id, match] of [...new Set(coded)].flatMap((productId) => listProductMatches(store, productId))) {
    const place = getPurchasePlaceKey(match);
    const mistaken = match.givenCodes.filter((code) => owners.has(code) && owners.get(code) !== place);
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

/** Changes the product or the variant that has the codes. Does nothing when it no longer exists. */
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
