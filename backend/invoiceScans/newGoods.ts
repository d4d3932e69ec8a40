import { drawRandomCharacters, generateShortId } from "../../src/core/rules/codes";
import { roundMoneyUp } from "../../src/core/rules/money";
import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import { capitalizeWords, toLowerText } from "../../src/core/rules/text";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { ServiceError } from "../errors";
import { isNameTaken } from "../stock/productKeys";
import type { ScannerStore } from "./scannedInvoices";

/** The products that an invoice names and the groups that hold the store's components, by their ids. */
export type StoreProducts = Map<string, InventoryProduct>;

interface GoodsPlace {
  productId: string;
  /** The id of a restaurant's supply; empty for other goods. */
  componentId: string;
}

type AddNewGoods = (name: string, cost: number) => GoodsPlace;

/**
 * Returns a function that adds an invoice's new goods to the inventory, still without units. A name that stands twice
 * in one invoice is added once.
 */
export function prepareNewGoods(store: ScannerStore, products: StoreProducts, supplierName: string): AddNewGoods {
  const isRestaurant = isRestaurantModeEnabled(store.settings);
  const added = new Map<string, GoodsPlace>();
  return (written, cost) => {
    const name = capitalizeWords(written);
    const known = added.get(name);
    if (known) return known;
    refuseTakenName(store, name);
    const place = isRestaurant
      ? addSupply(store, products, { name, groupName: capitalizeWords(`Insumos ${supplierName}`) })
      : addProductForSale(store, products, { name, cost });
    added.set(name, place);
    return place;
  };
}

function refuseTakenName(store: ScannerStore, name: string): void {
  if (!isNameTaken(store.call.draft, store, name)) return;
  const message = `Ya tienes "${name}" en el inventario. Asocia la línea a ese producto.`;
  throw new ServiceError("FAILED_PRECONDITION", message, { reason: "product-exists", name });
}

const isSameName = (name: unknown, other: string) => toLowerText(name).trim() === toLowerText(other).trim();

function addProductForSale(
  store: ScannerStore,
  products: StoreProducts,
  { name, cost }: { name: string; cost: number },
): GoodsPlace {
  const product = addProduct(store, products, {
    name,
    cost,
    inventoryItemType: "product",
    componentGroup: false,
    barcode: "",
    barcodes: [],
    variants: [],
    // Keeps the product from being sold below its cost until somebody sets a price.
    price: roundMoneyUp(cost),
  });
  return { productId: product.id, componentId: "" };
}

/**
 * Adds a supply for a restaurant's dishes. Supplies are kept in groups, and new ones go into a group for their
 * supplier.
 */
function addSupply(
  store: ScannerStore,
  products: StoreProducts,
  { name, groupName }: { name: string; groupName: string },
): GoodsPlace {
  const known = [...products.values()].find((product) => product.componentGroup && isSameName(product.name, groupName));
  const group =
    known ??
    addProduct(store, products, {
      name: groupName,
      inventoryItemType: "component_group",
      componentGroup: true,
      hiddenFromCatalog: true,
    });
  const supply = { id: generateShortId(), name, stock: 0, image: "", images: [] };
  const componentItems = [...(group.componentItems ?? []), supply];
  store.account.update("inventory", group.id, { componentItems, updatedAt: store.now });
  products.set(group.id, { ...group, componentItems });
  return { productId: group.id, componentId: supply.id };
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
