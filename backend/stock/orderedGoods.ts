import { listDocumentIds } from "../../src/core/rules/cloudValues";
import { firstText } from "../../src/core/rules/text";
import { type Kitchen, listServedIds } from "../../src/goods/menu/dishRecipe";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { collectComponentGroupIds } from "../../src/goods/stock/componentRecipes";
import { getLineBarcode, getLineProductRef, type StockLine } from "../../src/goods/stock/lineMatching";
import { addServedLines } from "../../src/goods/stock/servedUnits";
import type { PlainRecord } from "../firestore/values";
import type { PlainDocuments } from "../plainDocuments";

/** Lists what an order of these products depends on: the products themselves, and the store's components. */
export function listOrderedGoods(account: PlainDocuments, storeId: string, ids: readonly string[]): InventoryProduct[] {
  const ordered = ids.flatMap((id) => findProducts(account, storeId, id));
  const marked = [
    ...account.find("inventory", { storeId, inventoryItemType: "component_group" }),
    ...account.find("inventory", { storeId, componentGroup: true }),
  ].map(toProduct);
  // Old groups have no mark. Only the recipes name them.
  const groupIds = listDocumentIds(ordered.flatMap((product) => collectComponentGroupIds(product, {})));
  const named = groupIds.flatMap((id) => findProducts(account, storeId, id));
  return [...new Map([...ordered, ...marked, ...named].map((product) => [product.id, product])).values()];
}

/** Returns what a restaurant has for cooking these dishes, with everything that they are served with. */
export function readKitchen(
  { account, storeId, restaurant }: { account: PlainDocuments; storeId: string; restaurant: unknown },
  dishIds: readonly string[],
): Kitchen {
  const ids = listDocumentIds(listServedIds(restaurant, dishIds));
  return { restaurant, inventory: listOrderedGoods(account, storeId, ids) };
}

/**
 * Does the same for lines that were sold before. Some old lines name their product only by its code or its name. Lines
 * whose product was deleted and created again are matched like this, too. The lines know the components that they took,
 * whatever the recipe says now.
 */
export function listGoodsOfLines(
  account: PlainDocuments,
  storeId: string,
  lines: readonly StockLine[],
): InventoryProduct[] {
  const productIds = addServedLines(lines).flatMap((line) => {
    const id = getLineProductRef(line);
    const isKnown = listDocumentIds([id]).some((known) => account.get("inventory", known)?.storeId === storeId);
    return isKnown ? [id] : findAlikeProducts(account, storeId, line);
  });
  const groupIds = lines.flatMap((line) => collectComponentGroupIds({ id: "", name: "" }, line));
  return listOrderedGoods(account, storeId, listDocumentIds([...productIds, ...groupIds]));
}

function findAlikeProducts(account: PlainDocuments, storeId: string, line: StockLine): string[] {
  const code = getLineBarcode(line);
  const name = firstText(line.name, line.productName, line.product?.name);
  const alike = { barcode: code, internalQrCode: code, name };
  return Object.entries(alike).flatMap(([field, value]) =>
    value ? account.find("inventory", { storeId, [field]: value }).map(([id]) => id) : [],
  );
}

/** Finds a product by its id, or by its name: old recipes name a group by that. */
function findProducts(account: PlainDocuments, storeId: string, reference: string): InventoryProduct[] {
  const product = account.get("inventory", reference);
  if (product) return [toProduct([reference, product])];
  return account.find("inventory", { storeId, name: reference }).map(toProduct);
}

const toProduct = ([id, product]: [string, PlainRecord]) => ({ ...product, id }) as InventoryProduct;
