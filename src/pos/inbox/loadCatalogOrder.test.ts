/*
 * Checks how an entry of the inbox becomes the cart of a sale. `open` builds fresh stores around a
 * fixed inventory, loads one order and returns the result, the messages and a reader of the sale's
 * state. Orders bring their promised prices, forms are priced and limited by the inventory, and
 * some entries end in a question instead of a cart. The cloud is replaced by `inCloud`, which
 * holds the order's status and records updates.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import type { StoreRow } from "../../core/rules/storeRow";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { isQuotedForOtherGoods } from "../../shipping/quotes/quotedGoods";
import { normalizePromotionCampaigns } from "../promotions/promotionCampaigns";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { createTestShell } from "../testing/posShell";
import type { LoadOptions } from "./catalogOrderQuestion";
import { loadCatalogOrderIntoCart } from "./loadCatalogOrder";

/**
 * `vi.mock` is moved above the imports, so what its factory uses has to be hoisted too.
 */
const inCloud = vi.hoisted(() => ({ status: "pending", update: vi.fn() }));
vi.mock("../../core/backend/writeNow", () => ({
  // The status is read when `data()` is called, not when `get` is, so a change made in between is
  // seen.
  transactNow: (_: unknown, run: (transaction: object) => Promise<void>) =>
    run({ get: async () => ({ data: () => ({ status: inCloud.status }) }), update: inCloud.update }),
}));
// Clears the recorded calls but not the status, which stays as a test has set it.
beforeEach(() => inCloud.update.mockClear());

/**
 * The variant "m" has a price of its own, 25.000 and not 20.000, and "l" is sold out.
 */
const shirt: InventoryProduct = {
  id: "shirt",
  name: "Camiseta",
  price: 20_000,
  cost: 8_000,
  variants: [
    { id: "m", name: "M", stock: 3, price: 25_000 },
    { id: "l", name: "L", stock: 0 },
  ],
};
/**
 * Each product stands for a case: nothing in stock, made to order, sold out in the kitchen, sold
 * by weight, and with a parcel weight.
 */
const inventory: InventoryProduct[] = [
  { id: "soap", name: "Jabón", price: 10_000, cost: 6_000, stock: 0 },
  { id: "cake", name: "Torta", price: 50_000, stock: 1, madeToOrder: true },
  { id: "tea", name: "Té", price: 4_000, stock: 9, restaurantSoldOut: true },
  { id: "cheese", name: "Queso", price: 30_000, stock: 2.7, weightPricingEnabled: true },
  { id: "tray", name: "Bandeja", price: 9_000, stock: 2, shippingPackageEnabled: true, shippingWeightKg: 4 },
  shirt,
];

function open(
  order: Partial<StoreRow>,
  { options = {} as LoadOptions, sale = {}, settings = {} as Partial<PosSettings> } = {},
) {
  const told: string[] = [];
  const stores = {
    sale: createPosSaleStore(sale as Partial<PosSaleState>),
    shell: createStore(() =>
      createTestShell({
        data: { activeInventory: inventory },
        settings,
        actions: { showNotification: (text) => void told.push(text) },
      }),
    ),
  };
  // `order` is spread last, so a test can replace the id.
  const isLoaded = loadCatalogOrderIntoCart(stores, { id: "o1", createdAt: "2026-03-01", ...order }, options);
  return { isLoaded, told, stores, read: stores.sale.getState };
}

/**
 * Promised at 9.000, while the inventory asks 10.000 and has none left. The reservation is what
 * makes it possible to sell it.
 */
const order = {
  inventoryReservationState: "reserved",
  customerSnapshot: { name: "eva ruiz", phone: "300", city: "cali" },
  items: [{ productId: "soap", name: "Jabón", quantity: 2, price: 9_000, promotionCampaignId: "mayo" }],
};

test("a buyer's order comes as it was promised, and its held goods can be sold", async () => {
  const terms = { source: "catalog_payment_cash_on_delivery", shipping: { amount: 7_000 }, orderNote: "Sin bolsa" };
  const { isLoaded, read, stores } = open({ ...order, ...terms });
  expect(isLoaded).toBe(true);
  // The line's stock is the 2 that are held, although the inventory says 0, and "skip" keeps
  // campaigns from changing the promised price.
  expect(read()).toMatchObject({
    cart: [{ id: "soap", quantity: 2, price: 9_000, stock: 2, promotionCampaignId: "mayo" }],
    paymentMethod: "Contra entrega",
    hasShipping: true,
    shippingAmount: "7000",
    orderNote: "Sin bolsa",
    cartCampaignDecision: "skip",
    loadedCatalogOrderId: "o1",
    customerSearch: "Eva Ruiz",
    selectedCustomer: { name: "Eva Ruiz", city: "Cali", isCatalogOrderCustomerDraft: true },
  });
  const loaded = [expect.anything(), expect.objectContaining({ status: "loaded" })];
  // The cart is filled at once and the cloud is told later, so the update has to be waited for.
  await expect.poll(() => inCloud.update.mock.calls).toEqual([loaded]);

  const isForFree = { shipping: { enabled: true, amount: 0 } };
  // Free shipping is still shipping: it stays switched on, with an empty amount.
  expect(open({ id: "o4", ...order, ...isForFree }).read()).toMatchObject({ hasShipping: true, shippingAmount: "" });

  // Another till has sold it meanwhile.
  inCloud.status = "processed";
  // Nothing is awaited since "o4" was opened, so a read of the cloud for either order finds
  // "processed" and must not write "loaded" over it.
  open({ id: "o3", ...order });

  // Deleted here before, it is nobody's in the cloud: what is sold from the copy closes nothing there.
  loadCatalogOrderIntoCart(stores, { id: "o2", ...order }, { fromDeletedHistory: true });
  expect(read()).toMatchObject({ loadedCatalogOrderId: "", loadedCatalogOrder: { localRestoredOnly: true } });
  // Lets waiting promises finish, so that an unwanted update would be counted below.
  await new Promise((resolve) => setTimeout(resolve));
  // The one update is that of "o1".
  expect(inCloud.update).toHaveBeenCalledOnce();
});

/**
 * Left out, the quantity is undefined, which a form line counts as 1.
 */
const choose = (productId: string, quantity?: number, variantId = "") => ({
  productId,
  variantId,
  quantity,
  name: productId,
});
test("a form brings what can be sold, as far as there is enough, and tells what can't", () => {
  // "M" and "m" end up as the same variant: 150 is cut to the 3 in stock, and the one added later
  // doesn't raise it.
  const selectedProducts = [
    ...[choose("shirt", 150, "M"), choose("shirt", 1, "m"), choose("cake", 150), choose("cheese", 5)],
    ...[choose("shirt", 1, "l"), choose("soap"), choose("tea"), choose("gone")],
  ];
  const { read, told } = open({ source: "public_customer_form", customerSnapshot: { name: "Eva", selectedProducts } });
  // The cake is made to order, so 150 becomes 99, of which 98 exceed the one in stock. Of 2.7
  // cheese, 2 are sold as a single weighing: 2 × 30.000 = 60.000.
  expect(read().cart).toMatchObject([
    { id: "shirt", variantId: "m", quantity: 3, stock: 3, price: 25_000 },
    { id: "cake", quantity: 99, backorderQuantity: 98 },
    { id: "cheese", quantity: 1, weightQuantity: 2, price: 60_000 },
  ]);
  expect(read().selectedCustomer).toMatchObject({ isPublicFormDraft: true });
  // Four products were left out; the message names two and shortens the rest.
  expect(told).toEqual(["No se agregaron por falta de stock: Camiseta, Jabón…."]);
});

test("somebody decides about the campaigns of what a form asks for", () => {
  const promotionCampaigns = normalizePromotionCampaigns([
    { id: "mayo", name: "Mayo", percentage: 10, status: "active", channels: { pos: true, catalog: true } },
  ]);
  const settings = { promotionCampaignsEnabled: true, promotionCampaigns };
  const form = { source: "public_customer_form", selectedProducts: [choose("shirt", 1, "m")] };
  // Without a decision nothing is loaded: the cart stays empty and the question carries the key
  // for the answer.
  const asked = open(form, { settings });
  expect(asked).toMatchObject({ isLoaded: false });
  expect(asked.read()).toMatchObject({ cart: [], catalogOrderQuestion: { choices: [{ selectionKey: "shirt::m" }] } });
  const publicFormCampaignDecisions = { "shirt::m": "mayo" };
  const { read } = open(form, { settings, options: { publicFormCampaignDecisions } });
  // 10 percent off 25.000 gives 22.500, and the former price is kept beside it.
  expect(read().cart).toMatchObject([{ price: 22_500, originalUnitPrice: 25_000, promotionCampaignId: "mayo" }]);
});

test("what brings no products asks whether the cart is for its buyer, and never empties it", () => {
  const cart = [{ id: "soap", name: "Jabón", price: 10_000, cost: 0, quantity: 1 }];
  const form = { publicFormId: "f1", customerSnapshot: { name: "Eva" } };
  // The cart isn't empty, so it stays as it is until the user has answered.
  expect(open(form, { sale: { cart } }).read()).toMatchObject({ cart, catalogOrderQuestion: { kind: "combine" } });
  const aside = { cart, loadedSavedCartId: "kept" };
  const combined = open(form, { sale: aside, options: { combineWithCurrentCart: true } });
  // Combining changes the customer and ties the entry to the cart; the products and the saved
  // cart's id remain.
  expect(combined.read()).toMatchObject({ ...aside, loadedCatalogOrderId: "o1", selectedCustomer: { id: "f1" } });
  // With an empty cart there is nothing to ask.
  expect(open(form)).toMatchObject({ isLoaded: true });

  // What the catalog holds back for the cart's own order stays with it.
  const loaded = { loadedCatalogOrderId: "o9", loadedCatalogOrder: { id: "o9", ...order } };
  const held = open(form, { sale: { cart, ...loaded }, options: { combineWithCurrentCart: true } });
  // The customer is replaced, but the cart stays tied to "o9" and doesn't move to the form.
  expect(held.read()).toMatchObject({ ...loaded, selectedCustomer: { id: "f1" } });
});

test("a restaurant's order is left to its operation", () => {
  const { isLoaded, told, read } = open({ ...order, restaurantMode: true });
  expect({ isLoaded, told }).toEqual({
    isLoaded: false,
    told: ["Este pedido ya pertenece a la operación del restaurante. Ábrelo desde Operación."],
  });
  expect(read().cart).toEqual([]);
});

test("a parcel that a buyer was quoted is quoted anew for what is added to it, and not for measures that came since", () => {
  // The quote names one tray and no weight.
  const quote = { quoteId: "q1", quotedGoods: ["1 × tray|"] };
  const parcel = { items: [{ productId: "tray", name: "Bandeja", quantity: 1 }], shipping: { envios99: quote } };
  const { cart, shippingQuoteSnapshot } = open(parcel).read();
  // The item brings no weight of its own; the 4 kg come from the inventory.
  expect(cart).toMatchObject([{ shippingWeightKg: 4 }]);
  // A weight that the quote didn't know of doesn't make the goods different, but the added soap
  // does.
  expect(isQuotedForOtherGoods(shippingQuoteSnapshot, cart)).toBe(false);
  expect(isQuotedForOtherGoods(shippingQuoteSnapshot, [...cart, { id: "soap", quantity: 1 }])).toBe(true);
});
