import { afterEach, expect, test } from "vitest";
import { listCatalogProducts, resolveCatalogModes } from "../../src/catalog/catalogModes";
import { buildPublicCatalogSnapshot } from "../../src/catalog/snapshot/buildSnapshot";
import { toStorefrontCatalog } from "../../src/catalog/snapshot/storefrontCatalog";
import { buildCatalogStoreSettings } from "../../src/catalog/snapshot/storeSettings";
import { addToCart, type CartWish, readBuyerCart } from "../../src/catalog/storefront/cart/buyerCart";
import { priceCart as priceOnPage } from "../../src/catalog/storefront/cart/cartPrice";
import { switchCurrency } from "../../src/core/rules/money";
import { sumPrices } from "../../src/core/rules/recordAmounts";
import { EUROS } from "../../src/core/rules/testing/currencies";
import { SeededChoice } from "../../src/core/runtime/testing/seededChoice";
import { addProductToCart } from "../../src/pos/cart/addProductToCart";
import type { CartContext } from "../../src/pos/cart/cartOutcome";
import { normalizePromotionCampaigns } from "../../src/pos/promotions/promotionCampaigns";
import type { CartLine } from "../../src/sales/records/cartLine";
import { drawShopping, type Shopping } from "../testing/drawShopping";
import { priceCart } from "./priceCart";

const SHOPPINGS = 150;
const NOW = "2026-03-05T17:00:00.000Z";

afterEach(() => switchCurrency(undefined));

test.each([
  { money: "pesos", currency: undefined },
  { money: "cents", currency: EUROS },
])("in $money goods cost the same at the till, on the buyers' page and in the cloud", ({ currency }) => {
  switchCurrency(currency);
  for (let seed = 1; seed <= SHOPPINGS; seed++) {
    const wanted = drawShopping(new SeededChoice(seed));
    const page = priceForBuyer(wanted);
    // The page offers only the free extras of weighed goods, and takes no code that changes nothing.
    const shopping = { ...wanted, wishes: page.wishes, code: page.promotion?.code ?? "" };
    const cloud = priceInCloud(shopping);
    expect(
      { page: [page.subtotal, page.total], cloud: [cloud.originalSubtotal, cloud.subtotal] },
      `seed ${seed}: ${JSON.stringify(shopping)}`,
    ).toEqual({ page: priceAtTill(shopping), cloud: priceAtTill(shopping) });
  }
});

test("resellers read the price that the cloud asks, wherever an older version kept the store's settings", () => {
  for (let seed = 1; seed <= SHOPPINGS; seed++) {
    const choice = new SeededChoice(seed);
    const { store, inventory, wishes } = drawShopping(choice);
    const drawSettings = () => ({
      catalogWholesaleEnabled: true,
      catalogWholesalePricingMode: choice.of(["per_product", "global_discount"]),
      catalogWholesaleDiscountPercent: choice.of([0, 12.5, 95]),
    });
    const sold = inventory.map((product) => ({ ...product, wholesaleEnabled: true, wholesalePrice: 5_000 }));
    const settings = choice.of([{}, drawSettings()]);
    const wanted = { store: { ...store, ...drawSettings(), settings }, inventory: sold, code: "", wishes };
    const page = priceForBuyer(wanted, "wholesale");
    const cloud = priceInCloud({ ...wanted, wishes: page.wishes }, "wholesale");
    expect(cloud.subtotal, `seed ${seed}: ${JSON.stringify(wanted)}`).toBe(page.total);
  }
});

type Mode = "retail" | "wholesale";

function priceForBuyer({ store, inventory, code, wishes }: Shopping, mode: Mode = "retail") {
  const snapshot = buildPublicCatalogSnapshot({ uid: "ana", store, inventoryItems: inventory });
  const catalog = toStorefrontCatalog(JSON.parse(JSON.stringify(snapshot)));
  const { campaigns, ...modes } = resolveCatalogModes(catalog, mode === "wholesale");
  const now = Date.parse(NOW);
  const products = listCatalogProducts(catalog, { ...modes, campaigns }, now);
  let cart: readonly CartWish[] = [];
  for (const { productId, quantity, ...selection } of wishes) {
    const product = products.find(({ id }) => id === productId);
    if (!product) throw new Error(`The catalog has no ${productId}.`);
    cart = addToCart(cart, products, { product, selection, quantity }).wishes;
  }
  const { lines } = readBuyerCart(cart, products);
  return { ...priceOnPage({ lines, campaigns, promotionCode: code, now, delivery: null }), wishes: cart };
}

function priceInCloud({ store, inventory, code, wishes }: Shopping, catalogMode: Mode = "retail") {
  const shop = {
    store,
    settings: buildCatalogStoreSettings(store),
    place: { ownerUid: "ana", storeId: store.id },
    isRestaurant: false,
    listProducts: () => inventory,
    now: NOW,
  };
  const items = wishes.map((wish) => ({ ...wish, catalogMode }));
  return priceCart(shop, { items, promotionCode: code }, { channel: "pickup" });
}

/** Returns what the till asks without and with the campaign. */
const priceAtTill = (shopping: Shopping) =>
  (["skip", "apply"] as const).map((campaignDecision) => sumPrices(fillCart(shopping, campaignDecision)));

function fillCart({ store, inventory, wishes }: Shopping, campaignDecision: "apply" | "skip"): CartLine[] {
  const context: Omit<CartContext, "cart"> = {
    inventory,
    restaurantMode: false,
    customOrdersEnabled: true,
    campaigns: normalizePromotionCampaigns(store.promotionCampaigns),
    paymentMethod: "Efectivo",
    campaignDecision,
  };
  let cart: CartLine[] = [];
  for (const { productId, quantity, variantId, addonIds } of wishes) {
    const product = inventory.find(({ id }) => id === productId);
    if (!product) throw new Error(`The shop has no ${productId}.`);
    const [units, weightQuantity] = product.weightPricingEnabled ? [1, quantity] : [quantity, 0];
    for (let unit = 0; unit < units; unit++) {
      const selection = { variantId, addonIds: [...addonIds], weightQuantity };
      const outcome = addProductToCart({ ...context, cart }, product, selection);
      if (outcome.message || outcome.prompt) throw new Error(outcome.message?.text ?? outcome.prompt?.kind);
      cart = outcome.cart;
    }
  }
  return cart;
}
