/*
 * Keeps a store's debts, the number of times they were written, and the chosen section and filters
 * in the device's storage. Reads of the list pass through one cached result shared by the whole
 * module, and a successful write renews it. What is read is normalised, so damaged or outdated
 * values become usable ones.
 */
import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import { readStored, readStoredJson, writeStored } from "../../../core/runtime/deviceStorage";
import {
  getFinanceDebtsKey,
  readFinanceDebtsBackupSource,
  saveFinanceDebts,
} from "../../../local-first/backup/financeDebts";
import type { DebtSection } from "../debtPanel";
import { debtTypeFilters } from "../records/debtOptions";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { type DebtFilters, defaultDebtFilters } from "../records/debtSummaries";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { noteWithdrawnPayments } from "./withdrawnPayments";

/**
 * A blank id shares the place "default", so " " and "" lead to the same section, filters and
 * version.
 */
const getStorePart = (storeId: string) => storeId.trim() || "default";
const debtSectionStorageKey = (storeId: string) => `quorvi-finance-debts-section:${getStorePart(storeId)}`;
const debtFiltersStorageKey = (storeId: string, section: DebtSection = "debts") =>
  `quorvi-finance-debts-filters:${getStorePart(storeId)}:${section}`;

/** Returns the same list object until it changes in this window or another one. */
let lastRead: { key: string; text: string; records: readonly FinanceDebtRecord[] } | undefined;

export function readLocalDebts(storeId: string): readonly FinanceDebtRecord[] {
  const key = getFinanceDebtsKey(storeId);
  const text = readStored(key) ?? "";
  // Empty text never counts as a hit: the list may be missing while its copy still exists, and
  // only the full read below can bring it back. The cache holds one store, so switching between
  // two parses again each time.
  if (lastRead?.key === key && lastRead.text === text && text) return lastRead.records;
  const records = readFinanceDebtsBackupSource(storeId).map((row) => normalizeFinanceDebt(row, storeId));
  // If the read restored the list from its copy, this is still the text from before, so the next
  // call parses once more and then settles.
  lastRead = { key, text, records };
  return records;
}

/** Returns false when the device has no room: the previous list stays. */
export function writeLocalDebts(storeId: string, records: readonly FinanceDebtRecord[]): boolean {
  // Read before saving, because noteWithdrawnPayments compares the old list with the new. When
  // saving fails, neither the version, the notes nor the cache is touched.
  const before = readLocalDebts(storeId);
  if (!saveFinanceDebts(storeId, records)) return false;
  noteListVersion(storeId, readListVersion(storeId) + 1);
  noteWithdrawnPayments(storeId, before, records);
  const key = getFinanceDebtsKey(storeId);
  // The text is read back as it was stored, so that the next read matches it and returns this same
  // array without parsing.
  lastRead = { key, text: readStored(key) ?? "", records };
  return true;
}

/**
 * A counter that is missing or isn't a number reads as 0, so the first successful write stores 1.
 */
const getVersionKey = (storeId: string) => `quorvi-finance-debts-version:${getStorePart(storeId)}`;

/** Counts how often the list was written, as far as that has reached the disk. */
export const readListVersion = (storeId: string): number => Number(readStored(getVersionKey(storeId))) || 0;

export function noteListVersion(storeId: string, version: number): void {
  writeStored(getVersionKey(storeId), String(version));
}

export const normalizeDebtSection = (section: unknown): DebtSection => (section === "charges" ? "charges" : "debts");

/**
 * Accepts only the object's own keys: "toString" is inherited and therefore becomes "all".
 */
const normalizeDebtTypeFilter = (type: unknown): DebtFilters["type"] =>
  Object.hasOwn(debtTypeFilters, toText(type)) ? (type as DebtFilters["type"]) : "all";

export const readDebtSection = (storeId: string): DebtSection =>
  normalizeDebtSection(readStored(debtSectionStorageKey(storeId)));

export function saveDebtSection(storeId: string, section: DebtSection): void {
  writeStored(debtSectionStorageKey(storeId), section);
}

/** Each side has its own filters. */
export function readDebtFilters(storeId: string, section: DebtSection): DebtFilters {
  const stored = readStoredJson(debtFiltersStorageKey(storeId, section));
  // Stored fields lie over the defaults, so one that is missing keeps its default; normalising
  // afterwards replaces those with unusable values.
  return normalizeDebtFilters({ ...defaultDebtFilters, ...toFields(stored) });
}

export function saveDebtFilters(storeId: string, section: DebtSection, filters: DebtFilters): void {
  writeStored(debtFiltersStorageKey(storeId, section), JSON.stringify(normalizeDebtFilters(filters)));
}

/**
 * Trims before cutting, so that leading spaces don't use up any of the 120 characters.
 */
const normalizeDebtFilters = ({ type, contactId }: Record<keyof DebtFilters, unknown>): DebtFilters => ({
  type: normalizeDebtTypeFilter(type),
  contactId: toText(contactId).trim().slice(0, 120),
});
