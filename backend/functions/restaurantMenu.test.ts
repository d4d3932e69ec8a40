import { randomUUID } from "node:crypto";
import { doc, updateDoc } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { afterAll, expect, test } from "vitest";
import { mapSnapshotProduct } from "../../src/catalog/snapshot/snapshotProducts";
import {
  applyMenuAvailabilitySnapshot,
  type DishAvailability,
  type MenuAvailability,
} from "../../src/goods/menu/menuAvailability";
import { findProductVariant, getLineUnitPrice, getSelectedAddons } from "../../src/goods/menu/productPrices";
import type { RestaurantAnalyticsSummary } from "../../src/restaurant/reports/restaurantSummaries";
import { readRecords, readText } from "../plainData";
import { PlainDocuments } from "../plainDocuments";
import { TABLE_COLLECTION } from "../restaurant/tables";
import { startBackend } from "../startBackend";
import { openBuyersShop } from "../testing/buyersShop";
import { connectClient } from "../testing/connectClient";
import { withStore } from "../testing/storeData";

const backend = await startBackend({ port: 0 });
const owner = await connectClient(backend, { email: "kitchen@quorvi.test" });
const guest = await connectClient(backend);
afterAll(async () => {
  await Promise.all([owner.close(), guest.close()]);
  await backend.close();
});

const recipe = { enabled: true, ingredients: [{ groupId: "pantry", componentId: "corn", quantity: 2 }] };
const soup = { productId: "soup", recipe };
const inKitchen = (stock: number) => ({ name: "Despensa", componentItems: [{ id: "corn", name: "Maíz", stock }] });

/** Returns what a guest's page is told, such as "soup 3". */
async function askKitchen(): Promise<string[]> {
  const ask = httpsCallable<object, MenuAvailability>(guest.functions, "restaurantPublicMenuAvailability");
  const { products, version } = (await ask({ catalogId: "fonda" })).data;
  expect((await ask({ catalogId: "fonda", version })).data).toEqual({ products: [], version });
  const describe = ({ productId, stock, restaurantSoldOut, restaurantMenu }: DishAvailability) =>
    `${productId} ${restaurantSoldOut ? `sold out ${restaurantMenu?.availabilityReason ?? ""}`.trim() : stock}`;
  return products.map(describe).sort();
}

test("guests learn what the kitchen is out of, whoever sells it or calls it so", async () => {
  const change = <Result>(use: Parameters<typeof withStore<Result>>[2]) => withStore(backend, owner.uid, use);
  await backend.database.change((draft) =>
    new PlainDocuments(draft, "").set("public_catalogs", "fonda", { ownerUid: owner.uid, storeId: "s1" }),
  );
  await change((account) => {
    const restaurant = { enabled: true, productGastronomyProfiles: [soup] };
    account.set("stores", "s1", { name: "Fonda Alma", businessType: "restaurant", restaurant });
    account.set("inventory", "pantry", { storeId: "s1", componentGroup: true, ...inKitchen(6) });
    account.set("inventory", "soup", {
      storeId: "s1",
      name: "Ajiaco",
      stock: 0,
      images: ["data:image/png;base64,AAAA"],
    });
    account.set("inventory", "juice", { storeId: "s1", name: "Jugo", stock: 9 });
    account.set("inventory", "hidden", { storeId: "s1", name: "Caldo", stock: 9, published: false });
    account.set("inventory", "elsewhere", { storeId: "s2", name: "Torta", stock: 9 });
  });
  expect(await askKitchen()).toEqual(["juice 9", "soup 3"]);

  await change((account) => account.update("inventory", "pantry", inKitchen(1)));
  const juice = doc(owner.db, `artifacts/QUORVI/accounts/${owner.uid}/public/data/inventory/juice`);
  await updateDoc(juice, { restaurantSoldOut: true });
  expect(await askKitchen()).toEqual(["juice sold out", "soup sold out Ingrediente agotado"]);

  await change((account) => {
    account.delete("inventory", "juice");
    account.update("inventory", "elsewhere", { storeId: "s1" });
    account.merge("stores", "s1", { restaurant: { productGastronomyProfiles: [] } });
  });
  expect(await askKitchen()).toEqual(["elsewhere 9", "soup 0"]);
});

test("who opened the menu before its prices changed reads the new ones, also those of sizes and extras", async () => {
  const sizes = (large: number, small?: number) => [
    { id: "small", name: "Personal", price: small, hasDifferentCost: small !== undefined },
    { id: "large", name: "Familiar", price: large, hasDifferentCost: true },
  ];
  const extras = (cheese: number) => [{ id: "cheese", name: "Queso", price: cheese }];
  const shop = await openBuyersShop(backend, {
    email: "menu-prices@quorvi.test",
    store: { businessType: "restaurant", restaurant: { enabled: true } },
    products: {
      pizza: { name: "Pizza", price: 30_000, stock: 9, variants: sizes(50_000, 20_000), addons: extras(4_000) },
    },
  });
  const read = () => shop.change((account) => ({ ...account.get("inventory", "pizza"), id: "pizza", name: "Pizza" }));
  const opened = { items: [mapSnapshotProduct(await read(), { findCategory: () => undefined })] };
  const dearer = { price: 33_000, variants: sizes(55_000), addons: extras(5_000) };
  await shop.change((account) => account.update("inventory", "pizza", dearer));
  const [pizza] = applyMenuAvailabilitySnapshot(opened, await shop.ask("restaurantPublicMenuAvailability", {})).items;
  const priceOf = (sizeId: string, addonIds: string[] = []) =>
    pizza && getLineUnitPrice(pizza, getSelectedAddons(pizza, addonIds), findProductVariant(pizza, sizeId));
  expect([priceOf("small"), priceOf("large", ["cheese"])]).toEqual([33_000, 60_000]);
});

test("at a table and at home a dish costs what its recipe does, and a combo brings its drink, until the order is void", async () => {
  const lunch = { productId: "lunch", comboItems: [{ productId: "soup" }, { productId: "soda" }] };
  const priced = { ...recipe, ingredients: [{ ...recipe.ingredients[0], unitCost: 500 }] };
  const productGastronomyProfiles = [{ ...soup, recipe: priced }, lunch];
  const large = { id: "large", name: "Familiar", price: 60_000, cost: 9_000, hasDifferentCost: true };
  const shop = await openBuyersShop(backend, {
    email: "menu-costs@quorvi.test",
    store: {
      businessType: "restaurant",
      catalogWhatsapp: "3001234567",
      restaurant: { enabled: true, productGastronomyProfiles },
    },
    products: {
      pantry: { componentGroup: true, ...inKitchen(20) },
      soup: { name: "Ajiaco", price: 18_000 },
      soda: { name: "Gaseosa", price: 5_000, cost: 1_500, stock: 10 },
      lunch: { name: "Almuerzo", price: 25_000 },
      pizza: { name: "Pizza", price: 30_000, cost: 4_000, variants: [large] },
    },
  });
  await shop.change((_, root) => root.set(TABLE_COLLECTION, "t1", { ...shop.place, tableCode: "1" }));
  const readState = async () => {
    const { summary } = await shop.callAsStore("restaurantAnalyticsSummary", { periodDays: 7 });
    const { estimatedRecipeCost, coveragePercent } = (summary as RestaurantAnalyticsSummary).profitability.totals;
    const pantry = await shop.change((account) => account.get("inventory", "pantry"));
    const corn = readRecords(pantry ?? {}, "componentItems")[0]?.stock;
    return { corn, soda: await shop.readStock("soda"), estimatedRecipeCost, coveragePercent };
  };

  const atTable = await shop.callAsStore("restaurantStaffCreateOrder", {
    tableId: "t1",
    guestCount: 2,
    idempotencyKey: "first-round",
    items: [
      { productId: "lunch", quantity: 2 },
      { productId: "pizza", variantId: "large", quantity: 1 },
    ],
  });
  expect(await readState()).toEqual({ corn: 16, soda: 8, estimatedRecipeCost: 14_000, coveragePercent: 100 });

  await shop.ask("catalogPublicSubmitOrder", {
    orderNumber: "CAT-260305-7K2M",
    idempotencyKey: randomUUID(),
    customerId: shop.formId,
    message: "Pedido",
    serviceChannel: "pickup",
    items: ["lunch", "soup"].map((productId) => ({ productId, quantity: 1, catalogMode: "retail" })),
  });
  expect(await readState()).toEqual({ corn: 12, soda: 7, estimatedRecipeCost: 17_500, coveragePercent: 100 });

  await shop.callAsStore("restaurantOrderUpdateStatus", {
    orderId: readText(atTable, "orderId"),
    nextStatus: "canceled",
    reason: "Se fueron",
  });
  expect(await readState()).toEqual({ corn: 16, soda: 9, estimatedRecipeCost: 3_500, coveragePercent: 100 });
});
