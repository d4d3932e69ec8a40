import { listDocumentIds } from "../../src/core/rules/cloudValues";
import { firstText } from "../../src/core/rules/text";
import { type Kitchen, listServedIds } from "../../src/goods/menu/dishRecipe";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { collectComponentGroupIds } from "../../src/goods/stock/componentRecipes";
import { getLineBarcode, getLineProductRef, type StockLine } from "../../src/goods/stock/lineMatching";
import type { PlainRecord } from "../firestore/values";
import type { PlainDocuments } from "../plainDocuments";

/** What an order of these products draws on: they themselves, and the store's components. */
export function listOrderedGoods(account: PlainDocuments, storeId: string, ids: readonly string[]): InventoryProduct[] {
  const ordered = ids.flatMap((id) => findProducts(account, storeId, id));
  const marked = [
    ...account.find("inventory", { storeId, inventoryItemType: "component_group" }),
    ...account.find("inventory", { storeId, componentGroup: true }),
  ].map(toProduct);
  // Old groups lack the mark: only the recipes name them.
  const groupIds = listDocumentIds(ordered.flatMap((product) => collectComponentGroupIds(product, {})));
  const named = groupIds.flatMap((id) => findProducts(account, storeId, id));
  return [...new Map([...ordered, ...marked, ...named].map((product) => [product.id, product])).values()];
}

/** A restaurant's, as far as these dishes need it: with all that they are served with. */
export function readKitchen(
  { account, storeId, restaurant }: { account: PlainDocuments; storeId: string; restaurant: unknown },
  dishIds: readonly string[],
): Kitchen {
  const ids = listDocumentIds(listServedIds(restaurant, dishIds));
  return { restaurant, inventory: listOrderedGoods(account, storeId, ids) };
}

/**
 * The same for lines that were sold before. Some old ones name their product by its code or its name alone, as do those whose
 * product was deleted and made anew. They know the components that they took, whatever the recipe says now.
 */
export function listGoodsOfLines(
  account: PlainDocuments,
  storeId: string,
  lines: readonly StockLine[],
): InventoryProduct[] {
  const productIds = lines.flatMap((line) => {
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

/** Old recipes have a group's name in place of its id. */
function findProducts(account: PlainDocuments, storeId: string, reference: string): InventoryProduct[] {
  const product = account.get("inventory", reference);
  if (product) return [toProduct([reference, product])];
  return account.find("inventory", { storeId, name: reference }).map(toProduct);
}

const toProduct = ([id, product]: [string, PlainRecord]) => ({ ...product, id }) as InventoryProduct;
