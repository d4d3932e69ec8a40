import { createHash } from "node:crypto";
import type { LearnedProductAssociation } from "../../src/suppliers/invoiceScanner/matchProducts";
import { normalizeMatchText } from "../../src/suppliers/invoiceScanner/matchText";
import { type PackageAnswer, recallPackageUnits } from "../../src/suppliers/invoiceScanner/packageUnits";
import { getPurchasePlaceKey } from "../../src/suppliers/purchaseChoices";
import type { PlainRecord } from "../firestore/values";
import type { RunStep } from "../functionCall";
import { NewestRecords } from "../newestRecords";
import type { StorePlace } from "../storePlace";
import type { ApplicationLine } from "./readApplication";
import type { ScannerStore } from "./scannedInvoices";

const MATCHES = "invoice_product_matches";
const MOST_TAUGHT = 2_000;

/** The product that a supplier's line stands for, and how often people have confirmed it. */
export interface ProductMatch extends PlainRecord, LearnedProductAssociation {
  storeId: string;
  componentId: string;
  /**
   * Codes that the product got from this match. They are taken away again if the line turns out to be another product.
   */
  givenCodes: string[];
}

/** Lists the matches, newest first: a correction from yesterday counts for more than ten earlier confirmations. */
export async function teachProductMatches(step: RunStep, place: StorePlace): Promise<PlainRecord> {
  const matches = new NewestRecords(step, place, MATCHES, "lastConfirmedAt");
  while (matches.readTo && matches.records.length < MOST_TAUGHT) await matches.readOn();
  const newest = matches.records.slice(0, MOST_TAUGHT);
  return { associations: newest.map(({ id, storeId, givenCodes, ...association }) => association) };
}

export function listProductMatches(
  { account, storeId }: ScannerStore,
  productId: string,
): [id: string, match: ProductMatch][] {
  return account.find(MATCHES, { storeId, productId }) as [string, ProductMatch][];
}

export function forgetGivenCodes(
  { account }: ScannerStore,
  id: string,
  { givenCodes }: ProductMatch,
  mistaken: readonly string[],
): void {
  account.update(MATCHES, id, { givenCodes: givenCodes.filter((code) => !mistaken.includes(code)) });
}

/** Remembers which product a line stands for, so that the next invoice with such a line finds it. */
export function learnProductMatch(store: ScannerStore, line: ApplicationLine, givenCodes: readonly string[]): void {
  const { account, storeId, now: lastConfirmedAt } = store;
  const { productName: alias, productId, variantId, componentId } = line;
  const name = normalizeMatchText(alias);
  if (!name) return;
  const id = createHash("sha256")
    .update(`${storeId}\n${name}\n${getPurchasePlaceKey(line)}`)
    .digest("hex");
  const known = account.get(MATCHES, id) as ProductMatch | undefined;
  // An invoice that has the same line twice counts as one confirmation.
  const isNew = known?.lastConfirmedAt !== lastConfirmedAt;
  account.set(MATCHES, id, {
    storeId,
    alias,
    productId,
    variantId,
    componentId,
    lastConfirmedAt,
    confirmations: (known?.confirmations ?? 0) + Number(isNew),
    givenCodes: [...new Set([...(known?.givenCodes ?? []), ...givenCodes])],
    ...learnPackage(line, known),
  });
}

/** Returns what is known of the goods' packages from now on. */
function learnPackage({ unitPrice, unitsPerPackage }: ApplicationLine, known: PackageAnswer = {}): PackageAnswer {
  // Older pages don't ask, and free goods have no price by which to know a package.
  const isAnswer = unitsPerPackage !== undefined && unitPrice > 0;
  // A single unit of what mostly comes in boxes says nothing about those.
  const isSingleUnit = unitsPerPackage === 1 && recallPackageUnits(known, unitPrice) === 1;
  if (isAnswer && !isSingleUnit) return { unitsPerPackage, packagePrice: unitPrice * unitsPerPackage };
  return known.unitsPerPackage ? { unitsPerPackage: known.unitsPerPackage, packagePrice: known.packagePrice } : {};
}
