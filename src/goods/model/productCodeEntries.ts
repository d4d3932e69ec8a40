import { readCodeEntry } from "../../core/rules/productCodes";
import type { ProductCodeEntry } from "./productRecord";

/** The codes that aren't hidden, each as it is stored. */
export function listShownCodeEntries(entries: readonly ProductCodeEntry[] = []): ProductCodeEntry[] {
  return entries.filter((entry) => {
    const { code, active } = readCodeEntry(entry);
    return code !== "" && active;
  });
}

/** Units with the codes under which they are found: several that each have units of their own, or one for all. */
export interface CodedUnits {
  barcode?: string;
  barcodes?: readonly ProductCodeEntry[];
  stock?: number | string;
}

/** The shown codes of a product or variant. Where there are none, its one code stands on all of its stock. */
export function getCodeEntriesWithLegacyBarcode({ barcode, barcodes, stock }: CodedUnits): ProductCodeEntry[] {
  const entries = listShownCodeEntries(barcodes);
  const code = barcode?.trim() ?? "";
  const quantity = Number(stock) || 0;
  return entries.length > 0 || !code || quantity <= 0 ? entries : [{ code, quantity, active: true }];
}

/** All codes with the hidden ones, for a list that is saved again. */
export function listStoredCodeEntries(item: CodedUnits): ProductCodeEntry[] {
  const { barcodes = [] } = item;
  if (listShownCodeEntries(barcodes).length > 0) return [...barcodes];
  const shown = getCodeEntriesWithLegacyBarcode(item);
  const isShown = (code: string) => shown.some((entry) => entry.code === code);
  return [...barcodes.filter((entry) => !isShown(readCodeEntry(entry).code)), ...shown];
}

/**
 * The codes of an edited product or variant as they are saved, hidden ones too. What nobody touched goes back exactly as
 * it was opened: with a fresh time every edit would look like one of the codes, and clash with each unit sold meanwhile.
 */
export function normalizeProductCodeEntries(
  entries: readonly ProductCodeEntry[] = [],
  openedEntries: readonly ProductCodeEntry[] = [],
  savedAt = new Date().toISOString(),
): ProductCodeEntry[] {
  return entries.flatMap((entry) => {
    const { code, quantity, active, createdAt } = readCodeEntry(entry);
    if (!code) return [];
    const untouched = openedEntries.find((opened) => {
      const was = readCodeEntry(opened);
      return was.code === code && was.quantity === quantity && was.active === active;
    });
    return untouched ?? { ...entry, code, quantity, active, createdAt: createdAt || savedAt, updatedAt: savedAt };
  });
}
