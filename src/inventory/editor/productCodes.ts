import { getProductBarcodeEntries, readCodeEntry } from "../../core/rules/productCodes";
import { getCodeEntriesWithLegacyBarcode, listShownCodeEntries } from "../../goods/model/productCodeEntries";
import type { ProductCodeEntry } from "../../goods/model/productRecord";
import { computeOwnStock, countUncodedUnits, type StockedItem } from "../../goods/model/productStock";

/**
 * Codes of which each stands on some units, while somebody edits a product or one of its variants. Each function gives the
 * fields that change. Whatever changes the list leaves out the codes that were hidden before.
 */
export interface CodedForm {
  /** The code of all units, where they have no others. */
  barcode: string;
  barcodes: readonly ProductCodeEntry[];
  /** As it is typed. */
  stock: string;
}

type CodeChange = Pick<CodedForm, "barcodes">;

/** More units of a code that is there. If it was typed as the main one, its field is free for the next. */
export function increaseCode(form: CodedForm, code: string, units = 1): CodedForm {
  const barcodes = changeEntry(form, code, (entry) => ({
    ...entry,
    quantity: readCodeEntry(entry).quantity + units,
    active: true,
    updatedAt: new Date().toISOString(),
  }));
  return { barcode: getOtherBarcode(form, code), ...countUnitsByCode(form, { barcodes }) };
}

/** The stock is then what the codes stand on. What stood under the main code alone becomes one of them, and isn't lost. */
export function addCode(form: CodedForm, code: string, quantity: number): CodedForm {
  const createdAt = new Date().toISOString();
  const barcode = getOtherBarcode(form, code);
  const before = getCodeEntriesWithLegacyBarcode({ ...form, barcode });
  const barcodes = [...before, { code, quantity, active: true, createdAt }];
  return { barcode, ...countUnitsByCode(form, { barcodes }) };
}

/**
 * How many units a new code is offered for: all of them where no other code has any, for whoever typed the stock and then
 * reads the code. The stock would fall to one unit otherwise. The main code is offered for the units that have no other.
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

/** They stay in the record, where nobody finds them any more. */
export function hideCodesAtZero({ barcodes }: CodedForm): CodeChange {
  const updatedAt = new Date().toISOString();
  return {
    barcodes: listShownCodeEntries(barcodes).map((entry) =>
      readCodeEntry(entry).quantity > 0 ? entry : { ...entry, active: false, updatedAt },
    ),
  };
}

/**
 * The stock as it follows a change of codes, with the units that `opened` has without one. With the last code gone it stays
 * what it was.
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
