/*
 * Orders the inventory list and remembers the chosen order on the device, apart for each store and
 * profile. A ranking turns every product into two numbers for the chosen mode, and the comparison
 * then works on those numbers alone, with name and id to settle ties. Smaller numbers come first,
 * so modes that put the largest value on top negate it. Stored modes are checked both when read
 * and when written, so callers only get a mode that exists.
 */
import { toText, toValidDate } from "../../core/rules/text";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { type DishNotes, readByMenu } from "../menu/dishRecipe";
import { getEffectiveProductStock } from "../stock/componentStock";
import type { InventoryProduct } from "./productRecord";

const INVENTORY_SORT_MODES = Object.freeze({
  CREATED_RECENT: "created_recent",
  BEST_SELLING: "best_selling",
  UPDATED_RECENT: "updated_recent",
  OLDEST: "oldest",
  LOW_STOCK: "low_stock",
} as const);

export type InventorySortMode = (typeof INVENTORY_SORT_MODES)[keyof typeof INVENTORY_SORT_MODES];

export const inventorySortOptions: readonly { value: InventorySortMode; label: string }[] = [
  { value: "created_recent", label: "Creado reciente" },
  { value: "best_selling", label: "Mas vendido" },
  { value: "updated_recent", label: "Modificado reciente" },
  { value: "oldest", label: "Mas antiguo" },
  { value: "low_stock", label: "Por agotarse" },
];

/**
 * Anything that isn't one of the offered values, such as a missing entry or an unknown mode,
 * becomes "created_recent".
 */
function normalizeInventorySortMode(mode: unknown): InventorySortMode {
  return inventorySortOptions.find(({ value }) => value === mode)?.value ?? "created_recent";
}

interface ListOwner {
  storeId?: string;
  profileId?: string;
}

/**
 * Ids are encoded so that a colon inside one can't be taken for the separator: "tienda 1" becomes
 * "tienda%201". Blank ids share the fallback keys. Changing this format would lose the orders that
 * devices have already saved.
 */
export function getInventorySortStorageKey({ storeId, profileId }: ListOwner): string {
  const toPart = (id: string | undefined, fallback: string) => encodeURIComponent(toText(id).trim() || fallback);
  return `quorvi-inventory-sort:all:${toPart(storeId, "local")}:${toPart(profileId, "default")}`;
}

export function readInventorySortMode(owner: ListOwner): InventorySortMode {
  return normalizeInventorySortMode(readStored(getInventorySortStorageKey(owner)));
}

/**
 * Returns the mode that was really chosen, which differs from the given one if that was unknown.
 */
export function writeInventorySortMode({ mode, ...owner }: ListOwner & { mode: unknown }): InventorySortMode {
  const chosen = normalizeInventorySortMode(mode);
  writeStored(getInventorySortStorageKey(owner), chosen);
  return chosen;
}

interface InventoryOrder extends DishNotes {
  mode: InventorySortMode;
  salesByProduct?: ReadonlyMap<string, number>;
  /** All products of the store: a product's components are looked up there. */
  inventoryItems: readonly InventoryProduct[];
}

/** A product with the values that decide its place. They are read once, however often it is compared. */
export interface RankedProduct {
  product: InventoryProduct;
  /**
   * The lower value comes first; `second` counts only when these are equal.
   */
  first: number;
  second: number;
}

/**
 * The mode is settled once, and the returned function then ranks one product at a time. Its
 * results are meant for compareRanked.
 */
export function createRanking({ mode, salesByProduct, inventoryItems, restaurant }: InventoryOrder) {
  const kitchen = { restaurant, inventory: inventoryItems };
  const ranks: Record<InventorySortMode, (product: InventoryProduct) => [number, number?]> = {
    // A product without a date gets 0, which is above every negated recent date, so it comes last.
    created_recent: ({ createdAt }) => [-readTime(createdAt)],
    best_selling: ({ id, createdAt }) => [-(salesByProduct?.get(id) ?? 0), -readTime(createdAt)],
    updated_recent: ({ updatedAt, createdAt }) => [-readTime(updatedAt || createdAt)],
    // Here a missing date has to count as the latest possible one, or undated products would lead
    // the list as the oldest.
    oldest: ({ createdAt }) => [readTime(createdAt, Number.MAX_VALUE)],
    low_stock: (product) => [getEffectiveProductStock(readByMenu(product, kitchen), inventoryItems)],
  };
  const rank = ranks[mode];
  return (product: InventoryProduct): RankedProduct => {
    const [first, second = 0] = rank(product);
    return { product, first, second };
  };
}

/**
 * A difference of 0 is falsy, so each tie passes on to the next criterion.
 */
export function compareRanked(a: RankedProduct, b: RankedProduct): number {
  return a.first - b.first || a.second - b.second || compareNames(a.product, b.product);
}

/**
 * Ignores case and accents, so "Árbol" is compared as "arbol".
 */
const spanishNames = new Intl.Collator("es", { sensitivity: "base" });

/**
 * Products with equal names are put in order of their ids, so their places don't depend on the
 * order in which they arrived.
 */
function compareNames(first: InventoryProduct, second: InventoryProduct): number {
  const [firstId, secondId] = [toText(first.id), toText(second.id)];
  return (
    spanishNames.compare(toText(first.name), toText(second.name)) ||
    (firstId === secondId ? 0 : firstId < secondId ? -1 : 1)
  );
}

/**
 * `||` also catches NaN, which an invalid date gives and which would spoil the subtraction in
 * compareRanked.
 */
function readTime(value: string | undefined, missing = 0): number {
  return toValidDate(value).getTime() || missing;
}
