import { parseNonNegative } from "../../core/rules/cloudValues";
import { hasSameContent } from "../../core/rules/fingerprint";
import { raiseStockEditConflict } from "../../goods/stock/stockEditConflict";
import { hasSameCodes } from "./mergedCodes";
import { omitMedia } from "./productMedia";

/** Sales change these too, so an edit that was made on an old value can't simply win. */
const GUARDED_FIELDS = ["stock", "cost", "price", "hasDifferentCost", "barcodes", "stockPriceLotActiveId"];
const AMOUNTS = ["stock", "cost", "price"];

/**
 * A form hands over all that it shows, edited or not:
 *
 *     the edit left it alone          → as it is now
 *     only the edit changed it        → as edited
 *     both changed it                 → as edited; a guarded field is refused
 */
export function mergeEditedFields<Patch extends object>(current: object, baseline: object, patch: Patch): Patch {
  const merged = Object.entries(patch).map(([name, edited]) => {
    const now: unknown = Reflect.get(current, name);
    const before: unknown = Reflect.get(baseline, name);
    const isGuarded = GUARDED_FIELDS.includes(name);
    const isEdited = isGuarded ? !isSameGuarded(name, edited, before) : !hasSameContent(edited, before);
    if (!isEdited) return [name, now ?? edited];
    if (isGuarded && !isSameGuarded(name, now, before)) raiseStockEditConflict();
    return [name, edited];
  });
  return Object.fromEntries(merged);
}

/** Older records lack what newer ones hold as an empty text or list. */
function isSameGuarded(name: string, value: unknown, other: unknown): boolean {
  if (name === "barcodes") return hasSameCodes(value, other);
  if (!AMOUNTS.includes(name)) return hasSameContent(dropEmpty(value), dropEmpty(other));
  // A variant without a cost of its own has its product's, and one that costs 0 has not.
  if (value === "" || other === "") return (value ?? "") === (other ?? "");
  return parseNonNegative(value) === parseNonNegative(other);
}

function dropEmpty(value: unknown): unknown {
  return Array.isArray(value) && value.length === 0 ? null : value || null;
}

/** An edited list of variants or components. One that was added or removed elsewhere since can't be told from an edit. */
export function mergeEditedItems<Item extends object>(
  readKey: (item: Item) => string,
  current: readonly Item[],
  baseline: readonly Item[],
  edited: readonly Item[],
): Item[] {
  if (!hasSameContent(current.map(readKey), baseline.map(readKey))) raiseStockEditConflict();
  const currentByKey = new Map(current.map((item) => [readKey(item), item]));
  const keptKeys = new Set(edited.map(readKey));
  const baselineByKey = new Map(baseline.map((item) => [readKey(item), item]));
  for (const [key, item] of baselineByKey) {
    const isSame = hasSameContent(omitDerived(item), omitDerived(currentByKey.get(key)));
    if (!keptKeys.has(key) && !isSame) raiseStockEditConflict();
  }
  return edited.map((item) => {
    const now = currentByKey.get(readKey(item));
    const before = baselineByKey.get(readKey(item));
    return now && before ? { ...now, ...mergeEditedFields(now, before, item) } : item;
  });
}

/** Photos get another address when they are uploaded, and each sale notes anew from which lots all variants are sold. */
function omitDerived(item: object = {}): object {
  return omitMedia({ ...item, stockPriceLotActiveId: undefined });
}
