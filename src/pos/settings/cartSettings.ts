/*
 * Defines the counter's settings and how they pass between the store's record and the form.
 * Reading replaces missing or unusable fields with defaults, so the form gets a complete set of
 * values; writing puts the numbers through clampEntry first.
 */
import type { StoreRecord } from "../../core/rules/accountRecords";
import { isRecord } from "../../core/rules/cloudValues";
import { clampEntry, type NumberEntry, readSwitches, type SettingsGroup } from "../../store-settings/settingsGroup";

const SWITCHES = {
  cardSurchargeEnabled: false,
  discountManualEnabled: true,
  requireCustomerForShipping: true,
  freeShippingEnabled: false,
};

/**
 * The type below is derived from this list and read searches it, so a new mode is added here once.
 */
const SCANNER_MODES = ["qr", "barcode", "both"] as const;

export type ScannerMode = (typeof SCANNER_MODES)[number];

/** What the counter may take off or add, and how it scans. */
export interface CartValues extends Record<keyof typeof SWITCHES, boolean> {
  cardSurchargePercent: NumberEntry;
  discountMaxVisible: NumberEntry;
  discountStep: NumberEntry;
  cashierMaxDiscount: NumberEntry;
  scannerMode: ScannerMode;
}

export const cartSettings: SettingsGroup<CartValues> = {
  read: (store) => ({
    ...readSwitches(store, SWITCHES),
    cardSurchargePercent: readNumber(store, "cardSurchargePercent", ""),
    discountMaxVisible: readNumber(store, "discountMaxVisible", 25),
    discountStep: readNumber(store, "discountStep", 5),
    cashierMaxDiscount: readNumber(store, "cashierMaxDiscount", 0),
    scannerMode: SCANNER_MODES.find((mode) => mode === store.scannerMode) ?? "barcode",
  }),
  // The spread has to come first, so that the clamped numbers replace the raw entries.
  write: (values) => ({
    ...values,
    cardSurchargePercent: clampEntry(values.cardSurchargePercent, 0),
    discountMaxVisible: clampEntry(values.discountMaxVisible, 0, 100),
    discountStep: clampEntry(values.discountStep, 1),
    cashierMaxDiscount: clampEntry(values.cashierMaxDiscount, 0, 100),
  }),
};

function readNumber(store: StoreRecord, field: keyof CartValues, fallback: NumberEntry): NumberEntry {
  const stored = store[field] ?? "";
  // An empty text is tested by itself because Number("") is 0 and would pass for a real number. So
  // "12" gives 12, a stored 0 stays 0, and "abc" or a missing field gives the fallback.
  return stored === "" || isRecord(stored) || !Number.isFinite(Number(stored)) ? fallback : Number(stored);
}
