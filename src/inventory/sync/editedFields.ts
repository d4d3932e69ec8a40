import { parseNonNegative } from "../../core/rules/cloudValues";
import { hasSameContent } from "../../core/rules/fingerprint";
import type { ComponentItem, InventoryProduct, ProductVariant } from "../../goods/model/productRecord";
import { raiseStockEditConflict } from "../../goods/stock/stockEditConflict";
import { layChanges } from "../../store-settings/layChanges";
import { hasSameCodes } from "./mergedCodes";
import { omitMedia } from "./productMedia";

/** Fields that sales change too, so an edit that began with an old value can't simply win. */
const GUARDED_FIELDS = ["stock", "cost", "price", "hasDifferentCost", "barcodes", "stockPriceLotActiveId"];
const AMOUNTS = ["stock", "cost", "price"];
/** Guarded fields that two people may set alike. The same new stock can be two deliveries, so it isn't one of them. */
const AGREEABLE = ["cost", "price", "hasDifferentCost"];

type ListName<Holder> = {
  [Name in keyof Holder]-?: NonNullable<Holder[Name]> extends readonly unknown[] ? Name : never;
}[keyof Holder];
type ProductList = ListName<InventoryProduct> | ListName<ProductVariant> | ListName<ComponentItem>;

/**
 * All lists of a product, its variants and its components. True joins the entries that two people have added at the same
 * time; false takes the list of the edit. A new one also belongs into `core/rules/productLists`.
 */
const JOINS_ENTRIES: Record<ProductList, boolean> = {
  addons: true,
  attributes: true,
  madeToOrderChecklist: true,
  hiddenCatalogChannels: true,
  componentRequirements: true,
  componentGroupIds: true,
  // Both count units: where two people have changed them, the edit is refused.
  barcodes: false,
  stockLots: false,
  // `mergeEditedItems` joins them, since their items hold stock.
  variants: false,
  componentItems: false,
  // `joinProductPhotos` joins them with their files.
  images: false,
  imageStoragePaths: false,
  // The editor chooses a single supplier.
  supplierIds: false,
  // The editor sets neither. An import adds to them as they are in the cloud.
  importSources: false,
  importReceiptReversals: false,
  // No stored product has them, only the menu.
  servedUnits: false,
};
const joinsEntries = (name: string): boolean => Reflect.get(JOINS_ENTRIES, name) === true;

/**
 * Merges an edit into a record that may have changed since. A form hands over every field that it shows, edited or not:
 *
 *     the edit left the field alone   → the current value stays
 *     only the edit changed it        → the edited value
 *     both changed it                 → the edited value, or a list with the entries of both; throws for a guarded field,
 *                                       unless both set the same cost or price
 */
export function mergeEditedFields<Patch extends object>(current: object, baseline: object, patch: Patch): Patch {
  const merged = Object.entries(patch).map(([name, edited]) => {
    const now: unknown = Reflect.get(current, name);
    const before: unknown = Reflect.get(baseline, name);
    if (!isEdited(name, edited, before)) return [name, now ?? edited];
    const isAgreed = AGREEABLE.includes(name) && isSameGuarded(name, now, edited);
    if (GUARDED_FIELDS.includes(name) && !isAgreed && !isSameGuarded(name, now, before)) raiseStockEditConflict();
    if (joinsEntries(name)) return [name, layChanges({ edited }, { edited: before }, { edited: now }).edited];
    return [name, edited];
  });
  return Object.fromEntries(merged);
}

const isEdited = (name: string, edited: unknown, before: unknown): boolean =>
  GUARDED_FIELDS.includes(name) ? !isSameGuarded(name, edited, before) : !hasSameContent(edited, before);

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
 * Merges an edited list of variants or components into one to which others may have added, and from which they may have
 * removed. Throws if the edit changes what was removed elsewhere, or removes what was changed there. It also throws if
 * one side has made the first items or removed the last, since the stock moves between the product and its items then.
 */
export function mergeEditedItems<Item extends object>(
  readKey: (item: Item) => string,
  current: readonly Item[],
  baseline: readonly Item[],
  edited: readonly Item[],
): Item[] {
  const index = (items: readonly Item[]) => new Map(items.map((item) => [readKey(item), item]));
  const [currentByKey, baselineByKey, editedByKey] = [index(current), index(baseline), index(edited)];
  const isTouched = (item: Item) => {
    const before = baselineByKey.get(readKey(item)) ?? {};
    return Object.entries(item).some(([name, value]) => isEdited(name, value, Reflect.get(before, name)));
  };
  if (!hasSameContent(current.map(readKey), baseline.map(readKey))) {
    const isLeftAlone = edited.length === baseline.length && !edited.some(isTouched);
    if (isLeftAlone && baseline.length > 0) return [...current];
    if ([current, baseline, edited].some(({ length }) => length === 0)) raiseStockEditConflict();
  }
  for (const [key, item] of baselineByKey) {
    const now = currentByKey.get(key);
    const isSame = !now || hasSameContent(omitDerived(item), omitDerived(now));
    if (!editedByKey.has(key) && !isSame) raiseStockEditConflict();
  }
  const kept = edited.flatMap((item) => {
    const now = currentByKey.get(readKey(item));
    const before = baselineByKey.get(readKey(item));
    if (now && before) return { ...now, ...mergeEditedFields(now, before, item) };
    if (!now && !before) return item;
    return before && !isTouched(item) ? [] : raiseStockEditConflict();
  });
  const added = current.filter((item) => !baselineByKey.has(readKey(item)));
  const merged = [...kept, ...added];
  if (merged.length === 0 && edited.length > 0) raiseStockEditConflict();
  return merged;
}

/**
 * Leaves out fields that change by themselves. Photos get another address when they are uploaded, and each sale notes
 * anew from which lots all variants are sold.
 */
function omitDerived(item: object = {}): object {
  return omitMedia({ ...item, stockPriceLotActiveId: undefined });
}
