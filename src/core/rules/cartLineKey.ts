import { generateShortId } from "./codes";
import { toNumber } from "./recordAmounts";
import { toText } from "./text";

interface KeyedLine {
  id: string;
  variantId?: string;
  barcodeCode?: string;
  scannedBarcode?: string;
  addonIds?: readonly string[];
  customOptions?: readonly KeyedOption[];
  weightSaleId?: string;
}

interface KeyedOption {
  id?: string;
  name?: string;
  description?: string;
  price?: number | string;
  customValue?: number | string;
}

/**
 * Lines with one key merge in the cart: the same goods with the same extras, in whatever order those were chosen. Each
 * weighing has a key of its own.
 */
export function buildCartLineKey(line: KeyedLine): string {
  const parts = [
    line.id,
    line.variantId || "",
    line.barcodeCode || line.scannedBarcode || "",
    [...(line.addonIds ?? [])].sort().join("|"),
    (line.customOptions ?? []).map(describeOption).sort().join("|"),
  ];
  if (line.weightSaleId) parts.push(line.weightSaleId);
  return parts.join("::");
}

/** A key that nothing else has, for a line that mustn't merge. */
export const makeOwnKey = (key: string): string => `${key}::manual:${generateShortId()}`;

function describeOption({ id, name, description, price, customValue }: KeyedOption): string {
  const amount = toNumber(price) || toNumber(customValue);
  return [toText(id || name).trim(), toText(description).trim(), amount].join(":");
}
