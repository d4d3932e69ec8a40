import { afterEach, expect, test, vi } from "vitest";
import { listCatalogProducts, resolveCatalogModes } from "../../src/catalog/catalogModes";
import { buildPublicCatalogSnapshot } from "../../src/catalog/snapshot/buildSnapshot";
import { toStorefrontCatalog } from "../../src/catalog/snapshot/storefrontCatalog";
import { buildCatalogStoreSettings } from "../../src/catalog/snapshot/storeSettings";
import { addToCart, type CartWish, readBuyerCart } from "../../src/catalog/storefront/cart/buyerCart";
import type { StoreRecord } from "../../src/core/rules/accountRecords";
import { sumPrices } from "../../src/core/rules/recordAmounts";
import { SeededChoice } from "../../src/core/runtime/testing/seededChoice";
import { applyMenuAvailabilitySnapshot, type MenuAvailability } from "../../src/goods/menu/menuAvailability";
import { restaurantPriceChannels } from "../../src/goods/menu/menuData";
import { evaluateModifierSelection } from "../../src/goods/menu/modifierSelection";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { Database } from "../database";
import { restaurantMenuFunctions } from "../functions/restaurantMenu";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { callFrom } from "../testing/callFrom";
import { drawShopping } from "../testing/drawShopping";
import { priceCart } from "./priceCart";

const MENUS = 120;
const place = { ownerUid: "ana", storeId: "store" };
const channels = restaurantPriceChannels.map(({ value }) => value);

afterEach(() => void vi.useRealTimers());

interface Menu {
  store: StoreRecord;
  inventory: InventoryProduct[];
}

test("guests read what each dish costs here and now, whatever has changed since the menu was published", async () => {
  // Thursday, half past five in the afternoon.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2026-03-05T22:30:00.000Z") });
  for (let seed = 1; seed <= MENUS; seed++) {
    const choice = new SeededChoice(seed);
    const { store, inventory } = drawShopping(choice);
    const published = { inventory, store: describeDishes(choice, store, inventory) };
    const current = { inventory: inventory.map(changePrice(choice)), store: describeDishes(choice, store, inventory) };
    const products = await openMenu(published, current);
    const channel = choice.of(channels);
    let cart: readonly CartWish[] = [];
    for (const product of products) {
      const least = product.addons.slice(0, product.restaurantMenu?.modifierMinimum).map(({ id }) => id);
      // Some dishes offer no extras, as those by weight, so none may be missing.
      expect(evaluateModifierSelection(product, least), `seed ${seed}: ${product.id}`).toMatchObject({ missing: 0 });
      const selection = { variantId: choice.of([...product.variants, { id: "" }].slice(0, 2)).id, addonIds: least };
      cart = addToCart(cart, products, { product, selection, quantity: 1 }).wishes;
    }
    const { lines } = readBuyerCart(cart, products, channel);
    const items = lines.map(({ id, variantId, addonIds, quantity }) => ({
      productId: id,
      variantId,
      addonIds,
      quantity,
    }));
    const settings = buildCatalogStoreSettings(current.store);
    const listProducts = () => current.inventory;
    const shop = {
      store: current.store,
      settings,
      place,
      isRestaurant: true,
      listProducts,
      now: new Date().toISOString(),
    };
    expect(sumPrices(lines), `seed ${seed}: ${JSON.stringify({ published, current, channel, items })}`).toBe(
      priceCart(shop, { items }, { channel }).subtotal,
    );
  }
});

/** Draws what a restaurant says of its dishes: extras that have to be chosen, and prices for places and hours. */
function describeDishes(choice: SeededChoice, store: StoreRecord, inventory: readonly InventoryProduct[]): StoreRecord {
  const drawPrice = () => 1_000 + choice.number(60_000);
  const productGastronomyProfiles = inventory.map(({ id }) => ({
    productId: id,
    modifierMinimum: choice.number(2),
    channelPrices: Object.fromEntries(channels.map((channel) => [channel, choice.of(["", drawPrice()])])),
    schedulePrices: choice.of([[], [{ id: "happy", start: "17:00", end: "20:00", price: drawPrice() }]]),
  }));
  return { ...store, businessType: "restaurant", restaurant: { enabled: true, productGastronomyProfiles } };
}

const changePrice = (choice: SeededChoice) => (product: InventoryProduct) => ({
  ...product,
  price: choice.of([product.price, 7_000]),
});

/** Opens a menu that was published in one way, while the restaurant has it in another by now. */
async function openMenu(published: Menu, current: Menu) {
  const database = await Database.open();
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath(place.ownerUid));
    account.set("stores", place.storeId, { ...current.store });
    for (const product of current.inventory) account.set("inventory", product.id, { ...product });
    new PlainDocuments(draft, "").set("public_catalogs", "alma", place);
  });
  const cloud = { database, functions: restaurantMenuFunctions };
  const news = await callFrom("", cloud, "restaurantPublicMenuAvailability", { catalogId: "alma" });
  await database.close();
  const { store, inventory: inventoryItems } = published;
  const snapshot = buildPublicCatalogSnapshot({ uid: place.ownerUid, store, inventoryItems });
  const file = toStorefrontCatalog(JSON.parse(JSON.stringify(snapshot)));
  const catalog = applyMenuAvailabilitySnapshot(file, news as unknown as MenuAvailability);
  return listCatalogProducts(catalog, resolveCatalogModes(catalog, false), Date.now());
}
