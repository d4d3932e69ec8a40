import { parseNonNegative } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import type { ImportSource, InventoryProduct, ProductPatch } from "../../inventory/model/productRecord";
import { roundStock } from "../../pos/stock/lineMatching";

/** What a receipt says of one product. */
export interface ImportReceiptEntry {
  receiptId?: string;
  itemId?: string;
  importItemId?: string;
  stockToEnter?: number;
}

/** Names the units that came in together: added or taken back under it once. */
export function getImportKey({ importId, importItemId, receiptId }: ImportSource): string {
  return [importId, importItemId, receiptId]
    .map((id) => toText(id).trim())
    .filter(Boolean)
    .join(":");
}

function getImportLotId({ receiptId, importItemId }: ImportSource): string {
  return `${toText(receiptId)}:${toText(importItemId)}:import-lot`;
}

/** The last units that came into a product with an import. */
export function findImportSource({ importSources, importSource }: InventoryProduct): ImportSource | undefined {
  return (
    listSources(importSources).findLast(({ receiptId, importItemId }) => receiptId && importItemId) ?? importSource
  );
}

/** Adds the units that `product` was prepared with to what there is by now. Undefined when they are in it already. */
export function receiveImport(
  current: InventoryProduct,
  product: InventoryProduct,
  source: ImportSource,
): ProductPatch | undefined {
  const sources = listSources(current.importSources);
  const known = [...sources, ...(current.importSource ? [current.importSource] : [])];
  if (known.some((other) => getImportKey(other) === getImportKey(source))) return undefined;
  const lots = current.stockLots ?? [];
  const lotId = getImportLotId(source);
  const newLots = (product.stockLots ?? []).filter(({ id }) => id === lotId && !lots.some((lot) => lot.id === id));
  return {
    stock: roundStock(parseNonNegative(current.stock) + parseNonNegative(source.quantity)),
    cost: parseNonNegative(source.unitCost ?? product.cost ?? current.cost),
    importSources: [...sources, source],
    stockLots: [...lots, ...newLots],
  };
}

/** Takes them out again. Undefined when that was done already. */
export function reverseImport(
  current: InventoryProduct,
  source: ImportSource,
  { stockToEnter }: ImportReceiptEntry,
): ProductPatch | undefined {
  const key = getImportKey(source);
  const reversals = current.importReceiptReversals ?? [];
  if (reversals.some((reversal) => (typeof reversal === "string" ? reversal : reversal.key) === key)) return undefined;
  const quantity = parseNonNegative(stockToEnter);
  return {
    stock: Math.max(0, roundStock(parseNonNegative(current.stock) - quantity)),
    importSources: listSources(current.importSources).filter((other) => getImportKey(other) !== key),
    stockLots: (current.stockLots ?? []).filter(({ id }) => id !== getImportLotId(source)),
    importReceiptReversals: [...reversals, { key, quantity, reversedAt: new Date().toISOString() }],
  };
}

function listSources(sources: unknown): ImportSource[] {
  return asArray(sources) as ImportSource[];
}
