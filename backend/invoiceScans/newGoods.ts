import { drawRandomCharacters, generateShortId } from "../../src/core/rules/codes";
import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import { capitalizeWords, toLowerText } from "../../src/core/rules/text";
import type { InventoryProduct } from "../../src/inventory/model/productRecord";
import { getComponentItemKey } from "../../src/pos/stock/componentStock";
import { ServiceError } from "../errors";
import type { ScannerStore } from "./scannedInvoices";

/** By their ids. */
export type StoreProducts = Map<string, InventoryProduct>;

/** What an invoice brings for the first time. */
interface NewGoods {
  name: string;
  /** What a unit costs the store. */
  cost: number;
  supplierName: string;
}

interface GoodsPlace {
  productId: string;
  /** Of a restaurant's supply. */
  componentId: string;
}

/** Adds what a line is to the inventory, with no units yet. The same name twice in one invoice is one thing. */
export function addNewGoods(store: ScannerStore, products: StoreProducts, goods: NewGoods): GoodsPlace {
  if (isRestaurantModeEnabled(store.settings)) return addSupply(store, products, goods);
  const name = capitalizeWords(goods.name);
  const known = findByName(products, name);
  if (known && known.createdAt !== store.now) {
    const message = `Ya tienes "${known.name}" en el inventario. Asocia la línea a ese producto.`;
    throw new ServiceError("FAILED_PRECONDITION", message, { reason: "product-exists", productId: known.id });
  }
  const product =
    known ??
    addProduct(store, products, {
      ...{ name, cost: goods.cost, inventoryItemType: "product", componentGroup: false },
      // Until somebody says what it sells for, nobody sells it for less than it cost.
      ...{ price: Math.ceil(goods.cost), barcode: "", barcodes: [], variants: [] },
    });
  return { productId: product.id, componentId: "" };
}

/** A restaurant's dishes take their supplies from groups: new ones are in one for each supplier. */
function addSupply(store: ScannerStore, products: StoreProducts, { name, supplierName }: NewGoods): GoodsPlace {
  const groupName = capitalizeWords(`Insumos ${supplierName}`);
  const group =
    findByName(products, groupName) ??
    addProduct(store, products, {
      ...{ name: groupName, inventoryItemType: "component_group", componentGroup: true },
      ...{ hiddenFromCatalog: true, componentItems: [] },
    });
  const supplies = group.componentItems ?? [];
  const known = supplies.find((supply) => toLowerText(supply.name) === toLowerText(name));
  const supply = known ?? { id: generateShortId(), name: capitalizeWords(name), stock: 0, image: "", images: [] };
  if (!known) {
    const componentItems = [...supplies, supply];
    store.account.update("inventory", group.id, { componentItems, updatedAt: store.now });
    products.set(group.id, { ...group, componentItems });
  }
  return { productId: group.id, componentId: getComponentItemKey(supply) };
}

function addProduct(
  { account, storeId, now }: ScannerStore,
  products: StoreProducts,
  fields: Pick<InventoryProduct, "name"> & Partial<InventoryProduct>,
): InventoryProduct {
  const id = drawRandomCharacters(20);
  const product = { id, storeId, stock: 0, image: "", images: [], ...fields, createdAt: now, updatedAt: now };
  account.set("inventory", id, product);
  products.set(id, product);
  return product;
}

function findByName(products: StoreProducts, name: string): InventoryProduct | undefined {
  return [...products.values()].find((product) => toLowerText(product.name).trim() === toLowerText(name).trim());
}
