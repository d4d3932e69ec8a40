import { readCodeEntry } from "../../core/rules/productCodes";
import type { ProductCodeEntry } from "./productRecord";

/** Without the hidden ones, and each as it is stored. */
export function listShownCodeEntries(entries: readonly ProductCodeEntry[] = []): ProductCodeEntry[] {
  return entries.filter((entry) => {
    const { code, active } = readCodeEntry(entry);
    return code !== "" && active;
  });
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
