import { parseNonNegative } from "../../core/rules/cloudValues";
import { hasSameContent } from "../../core/rules/fingerprint";
import { raiseStockEditConflict } from "../../goods/stock/stockEditConflict";
import { layChanges } from "../../store-settings/layChanges";
import { hasSameCodes } from "./mergedCodes";
import { omitMedia } from "./productMedia";

/** Sales change these fields too, so an edit that began with an old value can't simply win. */
const GUARDED_FIELDS = ["stock", "cost", "price", "hasDifferentCost", "barcodes", "stockPriceLotActiveId"];
const AMOUNTS = ["stock", "cost", "price"];
/** Lists to which two people may add at the same time. */
const JOINED_LISTS = ["addons", "attributes", "madeToOrderChecklist", "hiddenCatalogChannels"];

/**
 * Merges an edit into a record that may have changed since. A form hands over every field that it shows, edited or not:
 *
 *     the edit left the field alone   → the current value stays
 *     only the edit changed it        → the edited value
 *     both changed it                 → the edited value, or a list with the entries of both; throws for a guarded field
 */
export function mergeEditedFields<Patch extends object>(current: object, baseline: object, patch: Patch): Patch {
  const merged = Object.entries(patch).map(([name, edited]) => {
    const now: unknown = Reflect.get(current, name);
    const before: unknown = Reflect.get(baseline, name);
    const isGuarded = GUARDED_FIELDS.includes(name);
    const isEdited = isGuarded ? !isSameGuarded(name, edited, before) : !hasSameContent(edited, before);
    if (!isEdited) return [name, now ?? edited];
    if (isGuarded && !isSameGuarded(name, now, before)) raiseStockEditConflict();
    if (JOINED_LISTS.includes(name)) return [name, layChanges({ edited }, { edited: before }, { edited: now }).edited];
    return [name, edited];
  });
  return Object.fromEntries(merged);
}

/** Older records lack fields that newer ones hold as an empty text or list. Both count as the same. */
function isSameGuarded(name: string, value: unknown, other: unknown): boolean {
  if (name === "barcodes") return hasSameCodes(value, other);
  if (!AMOUNTS.includes(name)) return hasSameContent(dropEmpty(value), dropEmpty(other));
  // A variant with an empty cost has the cost of its product. A cost of 0 is its own.
  if (value === "" || other === "") return (value ?? "") === (other ?? "");
  return parseNonNegative(value) === parseNonNegative(other);
}

function dropEmpty(value: unknown): unknown {
  return Array.isArray(value) && value.length === 0 ? null : value || null;
}

/**
 * Merges an edited list of variants or components. Throws if an item was added or removed elsewhere meanwhile, because
 * that can't be told from an edit.
 */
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

/**
 * Leaves out fields that change by themselves. Photos get another address when they are uploaded, and each sale notes
 * anew from which lots all variants are sold.
 */
function omitDerived(item: object = {}): object {
  return omitMedia({ ...item, stockPriceLotActiveId: undefined });
}
