import type { CatalogProduct } from "../../src/catalog/snapshot/snapshotProducts";
import type { StoreRecord } from "../../src/core/rules/accountRecords";
import { getMoneyDecimals } from "../../src/core/rules/money";
import { roundTo } from "../../src/core/rules/rounding";
import type { SeededChoice } from "../../src/core/runtime/testing/seededChoice";
import type { InventoryProduct, ProductVariant } from "../../src/goods/model/productRecord";

/** Something that a buyer wants: pieces, or so many grams, pounds or kilograms. */
interface Wish {
  productId: string;
  variantId: string;
  addonIds: readonly string[];
  quantity: number;
}

export interface Shopping {
  store: StoreRecord;
  inventory: InventoryProduct[];
  /** The code that a campaign asks for. */
  code: string;
  wishes: readonly Wish[];
}

/** Draws a shop with goods of all kinds, some of them from older versions, and what somebody buys there. */
export function drawShopping(choice: SeededChoice): Shopping {
  const inventory = ["p0", "p1", "p2", "p3", "p4"].map((id) => drawProduct(choice, id));
  const wishes = Array.from({ length: 1 + choice.number(3) }, () => drawWish(choice, choice.of(inventory)));
  const distinct = wishes.filter(
    ({ productId }, at) => wishes.findIndex((wish) => wish.productId === productId) === at,
  );
  const code = choice.of(["", "", "", "AMIGOS"]);
  const promotionCampaigns = choice.number(4) === 0 ? [] : [drawCampaign(choice, { inventory, code })];
  const catalogCategories = [
    { id: "aseo-x1y2z", name: "Aseo" },
    { id: "hogar-a9b8c", name: "Hogar" },
  ];
  const money = { currencyDecimalsEnabled: getMoneyDecimals() > 0, currencyDecimalPlaces: getMoneyDecimals() };
  const store = { id: "store", name: "Alma", ...money, catalogCategories, promotionCampaigns };
  return { store, inventory, code: promotionCampaigns.length > 0 ? code : "", wishes: distinct };
}

/** An amount in the store's money, up to that many pesos or cents. */
const drawAmount = (choice: SeededChoice, most: number): number => {
  const decimals = getMoneyDecimals();
  return roundTo((1 + choice.number(most)) / 10 ** decimals, decimals);
};

const CATEGORIES: Partial<CatalogProduct>[] = [
  { categoryId: "aseo-x1y2z", categoryName: "Aseo" },
  { categoryId: "hogar-a9b8c", categoryName: "Hogar" },
  // Deleted, or deleted and made again under its name.
  { categoryId: "dulces-d4e5f", categoryName: "Dulces" },
  { categoryId: "aseo-old11", categoryName: "Aseo" },
  { category: "Aseo" },
  { categories: ["Aseo"] },
  {},
];

const FREE_ADDON = { id: "a3", name: "A3", price: 0 };

function drawProduct(choice: SeededChoice, id: string): InventoryProduct {
  const price = drawAmount(choice, 80_000);
  const plain = { id, storeId: "store", name: id, price, cost: 0, stock: 9_000, allowMultipleAddons: true };
  const product = { ...plain, ...choice.of(CATEGORIES) };
  const addons = [
    { id: "a1", name: "A1", price: drawAmount(choice, 5_000) },
    { id: "a2", name: "A2", capital: drawAmount(choice, 3_000), profit: drawAmount(choice, 3_000) },
  ];
  switch (choice.of(["plain", "variants", "addons", "both", "weight", "order"] as const)) {
    case "variants":
      return { ...product, variants: drawVariants(choice) };
    case "addons":
      return { ...product, addons };
    case "both":
      return { ...product, addons, variants: drawVariants(choice) };
    case "weight":
      return { ...product, ...drawWeighing(choice), addons: choice.of([[], [...addons, FREE_ADDON]]) };
    case "order":
      return { ...product, madeToOrder: true, stock: 0 };
    default:
      return product;
  }
}

function drawWeighing(choice: SeededChoice): Partial<InventoryProduct> {
  const weightPricingUnit = choice.of(["kg", "lb500", "g"] as const);
  // A gram costs some pesos, or parts of a cent.
  const price = getMoneyDecimals() > 0 ? roundTo(choice.number(500) / 10_000, 4) : 1 + choice.number(90);
  return { weightPricingEnabled: true, weightPricingUnit, ...(weightPricingUnit === "g" && { price }) };
}

/** Older records say in several ways whether a size has a price of its own. */
function drawVariants(choice: SeededChoice): ProductVariant[] {
  const own = drawAmount(choice, 80_000);
  const prices: Partial<ProductVariant>[] = [
    { hasDifferentCost: true, price: own },
    { hasDifferentCost: true, price: "" },
    { hasDifferentCost: true, price: 0 },
    { hasDifferentCost: false, price: own },
    { price: own },
    { price: 0 },
    {},
  ];
  return ["s", "m"].map((id) => ({ id, name: id.toUpperCase(), stock: 500, ...choice.of(prices) }));
}

function drawCampaign(choice: SeededChoice, { inventory, code }: Pick<Shopping, "inventory" | "code">) {
  const categories = ["aseo-x1y2z", "dulces-d4e5f", "aseo-old11", "aseo"];
  const some = () => inventory.filter(() => choice.number(2) === 0);
  return {
    id: "campaign",
    type: choice.of(["automatic", "automatic", "fixed_price"]),
    requiresCode: code !== "",
    code,
    percentage: 1 + choice.number(60),
    scope: choice.of(["all", "products", "category"]),
    productIds: some().map(({ id }) => id),
    productPrices: some().map(({ id, price }) => ({
      productId: id,
      promotionalPrice: roundTo((price ?? 0) * choice.of([0.5, 0.8]), getMoneyDecimals()),
    })),
    categoryId: choice.of(categories),
    excludedProductIds: choice.of([[], [choice.of(inventory).id]]),
    excludedCategoryIds: choice.of([[], [choice.of(categories)]]),
    excludeMadeToOrder: choice.number(3) === 0,
  };
}

function drawWish(choice: SeededChoice, product: InventoryProduct): Wish {
  const { id, variants = [], addons = [], weightPricingUnit } = product;
  return {
    productId: id,
    variantId: variants.length > 0 ? choice.of(["s", "m"]) : "",
    addonIds: addons.filter(() => choice.number(2) === 0).map((addon) => addon.id ?? ""),
    quantity: weightPricingUnit === "g" ? 50 + choice.number(900) : 1 + choice.number(4),
  };
}
