import { isDeepStrictEqual } from "node:util";
import { getProductInternalQrCode } from "../../src/core/rules/productCodes";
import { cutText, toLowerText, toText } from "../../src/core/rules/text";
import type { InventoryProduct, ProductVariant } from "../../src/goods/model/productRecord";
import { getVariantKey } from "../../src/goods/model/selectableVariants";
import { productMatchCodes } from "../../src/suppliers/invoiceScanner/matchCandidates";
import { compactMatchText } from "../../src/suppliers/invoiceScanner/matchText";
import { getPurchasePlaceKey, type PurchasePlace } from "../../src/suppliers/purchaseChoices";
import type { Draft } from "../draft";
import type { StoredDocument } from "../firestore/documents";
import { accountTables, type Follower } from "../followWrites";
import type { RunStep } from "../functionCall";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { StorePlace } from "../storePlace";
import type { ProductChange } from "./productFollowers";
import { readProduct } from "./products";

/**
 * The table of products' names and codes, with a row for each. In the products themselves, names and codes are in lists
 * and can differ in capitals and dashes, so that no search of the inventory finds them all. An account has these rows
 * once somebody has asked for them. From then on they follow its inventory.
 */
const KEY_TABLE = "product-keys";
const ACCOUNT_TABLE = "keyed-inventories";

interface ProductKey extends PurchasePlace {
  ownerUid: string;
  /** The store of the product. Empty for an old product, which is in all stores. */
  storeId: string;
  key: string;
}

interface KeyedInventory {
  /** The id of the last product whose keys are stored. */
  keyedTo: string;
  isWhole: boolean;
}

const LONGEST_KEY = 200;
const toKey = (kind: "name" | "code", text: string) => cutText(`${kind} ${text}`, LONGEST_KEY);
const toNameKey = (name: unknown) => toKey("name", toLowerText(name).trim());
const toCodeKey = (code: unknown) => toKey("code", compactMatchText(code));

/** The most places that are read for a code. A code that is on so many products belongs to none of them. */
const MOST_PLACES = 50;

export const isNameTaken = (draft: Draft, place: StorePlace, name: string): boolean =>
  findKeys(draft, place, toNameKey(name)).length > 0;

export const findCodePlaces = (draft: Draft, place: StorePlace, code: string): PurchasePlace[] =>
  findKeys(draft, place, toCodeKey(code));

function findKeys(draft: Draft, { ownerUid, storeId }: StorePlace, key: string): ProductKey[] {
  return [storeId, ""].flatMap((id) =>
    draft
      .findPage<ProductKey>(KEY_TABLE, { ownerUid, storeId: id, key }, { limit: MOST_PLACES })
      .map(([, found]) => found),
  );
}

const PAGE_PRODUCTS = 400;

/** Stores the keys of an account's older products. This happens once, with a page of products in each step. */
export async function keepProductKeys(step: RunStep, ownerUid: string): Promise<void> {
  while (!(await step(({ draft }) => keyNextProducts(draft, ownerUid))));
}

function keyNextProducts(draft: Draft, ownerUid: string): boolean {
  const known = draft.get<KeyedInventory>(ACCOUNT_TABLE, ownerUid);
  if (known?.isWhole) return true;
  const after = known && { key: known.keyedTo };
  const account = new PlainDocuments(draft, accountDataPath(ownerUid));
  const products = account.findPage("inventory", {}, { limit: PAGE_PRODUCTS, after });
  for (const [id, product] of products) {
    for (const [row, key] of listKeys(ownerUid, { ...product, id } as InventoryProduct)) draft.set(KEY_TABLE, row, key);
  }
  const isWhole = products.length < PAGE_PRODUCTS;
  const keyedTo = products.at(-1)?.[0] ?? "";
  draft.set(ACCOUNT_TABLE, ownerUid, { keyedTo, isWhole } satisfies KeyedInventory);
  return isWhole;
}

export const productKeysFollower: Follower = {
  table: accountTables("inventory"),
  problem: "A product isn't found by its name and codes",
  follow: (change, followed) =>
    mayHaveOtherKeys(followed as ProductChange)
      ? change((draft) => renewKeys(draft, followed as ProductChange))
      : undefined,
};

/** The fields that `listKeys` reads. */
const KEY_FIELDS = [
  ...["storeId", "name", "componentItems", "variants"],
  ...["sku", "code", "barcode", "barcodes", "internalQrCode", "internalQrEnabled"],
];

/** Returns false if a change leaves names and codes as they are. Most sales change only the stock. */
const mayHaveOtherKeys = ({ before, after }: ProductChange): boolean =>
  KEY_FIELDS.some((name) => !isDeepStrictEqual(before?.fields[name], after?.fields[name]));

/** Stores the keys of the product as it is now, since another change may have come in the meantime. */
function renewKeys(draft: Draft, { ownerUid, key: id, before, after }: ProductChange): void {
  if (!draft.get(ACCOUNT_TABLE, ownerUid)) return;
  const [old, changed] = [before, after].map((stored) => listStoredKeys(ownerUid, id, stored));
  if (isDeepStrictEqual(old, changed)) return;
  const product = new PlainDocuments(draft, accountDataPath(ownerUid)).get("inventory", id);
  const current = product ? listKeys(ownerUid, { ...product, id } as InventoryProduct) : new Map<string, ProductKey>();
  for (const row of [...(old?.keys() ?? []), ...(changed?.keys() ?? [])]) {
    if (!current.has(row)) draft.delete(KEY_TABLE, row);
  }
  for (const [row, key] of current) draft.set(KEY_TABLE, row, key);
}

function listStoredKeys(ownerUid: string, id: string, stored: StoredDocument | undefined): Map<string, ProductKey> {
  return stored ? listKeys(ownerUid, readProduct(id, stored)) : new Map();
}

/** Lists the keys of a product, by the ids of their rows. */
function listKeys(ownerUid: string, product: InventoryProduct): Map<string, ProductKey> {
  const { id: productId, name } = product;
  const storeId = toText(product.storeId);
  const keys = new Map<string, ProductKey>();
  const add = (key: string, place: PurchasePlace) =>
    keys.set([ownerUid, getPurchasePlaceKey(place), key].join("/"), { ownerUid, storeId, key, ...place });
  const names = [name, ...(product.componentItems ?? []).map((item) => item.name)];
  for (const written of names) if (toText(written).trim()) add(toNameKey(written), { productId });
  const addCodes = (holder: InventoryProduct | ProductVariant, place: PurchasePlace) => {
    const codes = [...productMatchCodes(holder), compactMatchText(getProductInternalQrCode(holder))].filter(Boolean);
    for (const code of codes) add(toKey("code", code), place);
  };
  addCodes(product, { productId });
  for (const variant of product.variants ?? []) addCodes(variant, { productId, variantId: getVariantKey(variant) });
  return keys;
}
