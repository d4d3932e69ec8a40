import { getProductBarcodeEntries, readCodeEntry } from "../../core/rules/productCodes";
import { getCodeEntriesWithLegacyBarcode, listShownCodeEntries } from "../../goods/model/productCodeEntries";
import type { ProductCodeEntry } from "../../goods/model/productRecord";
import { computeOwnStock, countUncodedUnits, type StockedItem } from "../../goods/model/productStock";

/**
 * The codes of a product or variant while somebody edits it, where each code stands on some of the units. Each function
 * returns the fields that change. Codes that were hidden before are left out of a changed list.
 */
export interface CodedForm {
  /** The code of all units, if there are no others. */
  barcode: string;
  barcodes: readonly ProductCodeEntry[];
  /** The stock as it is typed. */
  stock: string;
}

type CodeChange = Pick<CodedForm, "barcodes">;

/**
 * Adds units to a code that is already in the list. If it was also typed as the main code, that field becomes free for
 * the next one.
 */
export function increaseCode(form: CodedForm, code: string, units = 1): CodedForm {
  const barcodes = changeEntry(form, code, (entry) => ({
    ...entry,
    quantity: readCodeEntry(entry).quantity + units,
    active: true,
    updatedAt: new Date().toISOString(),
  }));
  return { barcode: getOtherBarcode(form, code), ...countUnitsByCode(form, { barcodes }) };
}

/**
 * Adds a code, and sets the stock to the sum of the units under all codes. An existing main code becomes one of them,
 * so that it isn't lost.
 */
export function addCode(form: CodedForm, code: string, quantity: number): CodedForm {
  const createdAt = new Date().toISOString();
  const barcode = getOtherBarcode(form, code);
  const before = getCodeEntriesWithLegacyBarcode({ ...form, barcode });
  const barcodes = [...before, { code, quantity, active: true, createdAt }];
  return { barcode, ...countUnitsByCode(form, { barcodes }) };
}

/**
 * Suggests how many units have a new code. If there is no other code, it is all of them, for people who type the stock
 * and then read the code. Otherwise the stock would fall to one unit. For the main code, it is the units that have no
 * other.
 */
export function suggestCodeQuantity(form: CodedForm, code: string, opened?: StockedItem | null): number {
  const barcodes = [...form.barcodes, { code, quantity: 1 }];
  const takenOver = countUncodedUnits(opened, { barcodes: form.barcodes }) - countUncodedUnits(opened, { barcodes });
  if (takenOver > 0) return takenOver;
  const hasOtherCode = getOtherBarcode(form, code) !== "" || listShownCodeEntries(form.barcodes).length > 0;
  return hasOtherCode ? 1 : Math.max(1, Number(form.stock) || 0);
}

export function setCodeQuantity(form: CodedForm, code: string, quantity: number): CodeChange {
  return { barcodes: changeEntry(form, code, (entry) => ({ ...entry, quantity: Math.max(0, quantity || 0) })) };
}

export function removeCode(form: CodedForm, code: string): CodeChange {
  return { barcodes: listShownCodeEntries(form.barcodes).filter((entry) => readCodeEntry(entry).code !== code) };
}

/** Hides codes without units. They stay in the record, but nobody finds them any more. */
export function hideCodesAtZero({ barcodes }: CodedForm): CodeChange {
  const updatedAt = new Date().toISOString();
  return {
    barcodes: listShownCodeEntries(barcodes).map((entry) =>
      readCodeEntry(entry).quantity > 0 ? entry : { ...entry, active: false, updatedAt },
    ),
  };
}

/**
 * Returns the stock after a change of codes, including the units that have no code in `opened`. If the last code is
 * removed, the stock stays as it was.
 */
export function countUnitsByCode(
  { stock }: CodedForm,
  { barcodes }: CodeChange,
  opened?: StockedItem | null,
): CodeChange & Pick<CodedForm, "stock"> {
  const isCounted = getProductBarcodeEntries({ barcodes }).length > 0;
  return { barcodes, stock: isCounted ? String(computeOwnStock({ barcodes }, opened)) : stock };
}

function getOtherBarcode({ barcode }: CodedForm, code: string): string {
  return barcode.trim() === code ? "" : barcode.trim();
}

function changeEntry(
  { barcodes }: CodedForm,
  code: string,
  change: (entry: ProductCodeEntry) => ProductCodeEntry,
): ProductCodeEntry[] {
  return listShownCodeEntries(barcodes).map((entry) => (readCodeEntry(entry).code === code ? change(entry) : entry));
}
