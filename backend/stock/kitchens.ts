import { isDeepStrictEqual } from "node:util";
import { getAddonKey, getAddonPrice } from "../../src/goods/model/productAddons";
import type { ComponentItem, InventoryProduct, ProductVariant } from "../../src/goods/model/productRecord";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import type { PlainRecord } from "../firestore/values";
import { readRecords, readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { StorePlace } from "../storePlace";
import { followProducts, listStoreIds, type ProductChange } from "./productFollowers";

/**
 * The table of what restaurants can cook, apart from their inventory. It has one row for each store, with everything
 * that decides whether a dish is available, and what it costs. The row is made when the first guest of a day asks, and
 * follows each change of a product until the next day.
 */
const KITCHEN_TABLE = "kitchens";
const KEPT_MS = 24 * 60 * 60_000;

interface Kitchen {
  /** The products, by their ids. */
  products: Record<string, PlainRecord>;
  until: string;
}

const kitchenKey = ({ ownerUid, storeId }: StorePlace) => `${ownerUid}/${storeId}`;

export function listKitchenProducts(draft: Draft, place: StorePlace): InventoryProduct[] {
  const { products } = draft.get<Kitchen>(KITCHEN_TABLE, kitchenKey(place)) ?? openKitchen(draft, place);
  return Object.entries(products).map(([id, product]) => ({ ...product, id }) as InventoryProduct);
}

function openKitchen(draft: Draft, place: StorePlace): Pick<Kitchen, "products"> {
  const account = new PlainDocuments(draft, accountDataPath(place.ownerUid));
  const inventory = account.find("inventory", { storeId: place.storeId });
  const products = Object.fromEntries(inventory.map(([id, product]) => [id, pickCooked(product)]));
  draft.set(KITCHEN_TABLE, kitchenKey(place), { products }, { until: addTime(draft.now, KEPT_MS) });
  return { products };
}

export const kitchenFollower = followProducts("A restaurant's menu was left behind", renewKitchens);

function renewKitchens(draft: Draft, change: ProductChange): void {
  const { ownerUid, key: id } = change;
  for (const storeId of listStoreIds(change)) {
    const key = kitchenKey({ ownerUid, storeId });
    const kitchen = draft.get<Kitchen>(KITCHEN_TABLE, key);
    if (!kitchen) continue;
    const product = new PlainDocuments(draft, accountDataPath(ownerUid)).get("inventory", id);
    const { [id]: known, ...others } = kitchen.products;
    const current = product?.storeId === storeId ? pickCooked(product) : undefined;
    if (isDeepStrictEqual(known, current)) continue;
    const products = current ? { ...others, [id]: current } : others;
    draft.set(KITCHEN_TABLE, key, { products }, { until: kitchen.until });
  }
}

const PRODUCT_FIELDS = [
  "storeId",
  "name",
  "price",
  "archived",
  "stock",
  "inventoryItemType",
  "componentGroup",
  "hiddenCatalogChannels",
  "hiddenFromCatalog",
  "hidden",
  "active",
  "published",
  "weightPricingEnabled",
  "restaurantSoldOut",
  "componentStockEnabled",
  "componentRequirements",
  "componentGroupId",
  "componentGroupIds",
] satisfies (keyof InventoryProduct)[];

const VARIANT_FIELDS = [
  "id",
  "name",
  "price",
  "hasDifferentCost",
  "stock",
  "isDefaultVariant",
  "componentStockEnabled",
  "componentRequirements",
] satisfies (keyof ProductVariant)[];

const COMPONENT_FIELDS = [
  "id",
  "componentId",
  "name",
  "stock",
  "quantity",
  "remaining",
] satisfies (keyof ComponentItem)[];

/**
 * Picks the fields that matter for cooking, and the prices. A product's record also holds photos, codes and lots, and with
 * those a restaurant's products wouldn't fit into one row.
 */
function pickCooked(product: PlainRecord): PlainRecord {
  return {
    ...pick(product, PRODUCT_FIELDS),
    variants: readRecords(product, "variants").map((variant) => pick(variant, VARIANT_FIELDS)),
    addons: readRecords(product, "addons").map(pickAddon),
    componentItems: readRecords(product, "componentItems").map((item) => pick(item, COMPONENT_FIELDS)),
  };
}

function pickAddon(record: PlainRecord): PlainRecord {
  const addon = { ...record, name: readText(record, "name") };
  return { id: getAddonKey(addon), price: getAddonPrice(addon) };
}

const pick = (record: PlainRecord, names: readonly string[]): PlainRecord =>
  Object.fromEntries(names.filter((name) => name in record).map((name) => [name, record[name]]));
