import { randomUUID } from "node:crypto";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { PlainRecord } from "../firestore/values";
import { type Backend, startBackend } from "../startBackend";
import { type BuyersShop, openBuyersShop } from "../testing/buyersShop";

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

const products = {
  soap: { name: "Jabón", price: 5_000, stock: 5 },
  shirt: {
    name: "Camisa",
    price: 40_000,
    stock: 3,
    wholesaleEnabled: true,
    wholesalePrice: 31_000,
    variants: [
      { id: "s", name: "S", stock: 2 },
      { id: "xl", name: "XL", stock: 1, price: 45_000, hasDifferentCost: true },
    ],
    addons: [
      { id: "print", name: "Estampado", price: 8_000 },
      { id: "box", name: "Caja", price: 2_000 },
    ],
  },
  cheese: { name: "Queso", price: 20_000, stock: 2.7, weightPricingEnabled: true, weightPricingUnit: "kg" },
  hidden: { name: "Muestra", price: 1_000, stock: 5, published: false },
  cake: {
    name: "Torta",
    price: 30_000,
    stock: 3,
    madeToOrder: true,
    addons: [{ id: "candles", name: "Velas", price: 0 }],
  },
  marked: { name: "Cerveza", price: 4_000, stock: 24, restaurantSoldOut: true },
};
const tenPercent = {
  id: "mayo",
  name: "Mayo",
  type: "percentage",
  percentage: 10,
  status: "active",
  scope: "all",
  channels: { catalog: true, pos: true },
};
const withCode = { ...tenPercent, id: "vip", name: "VIP", percentage: 20, requiresCode: true, code: "VIP20" };
const store = { promotionCampaigns: [tenPercent, withCode], promotionCampaignsEnabled: true };
const take = (productId: string, choice: PlainRecord = {}) => ({
  items: [{ productId, quantity: 1, catalogMode: "retail", ...choice }],
});

const submit = ({ ask, formId }: BuyersShop, request: object) =>
  ask<{ orderId: string; order: { orderNumber: string; total: number } }>("catalogPublicSubmitOrder", {
    orderNumber: "CAT-260305-7K2M",
    idempotencyKey: randomUUID(),
    customerId: formId,
    message: "Pedido",
    ...request,
  });

interface PricedOrder {
  what: string;
  store?: PlainRecord;
  request: PlainRecord;
  total: number;
}

test.each<PricedOrder>([
  { what: "a product", request: take("soap", { quantity: 2, price: 1, total: 1 }), total: 10_000 },
  {
    what: "a variant with its add-ons",
    request: take("shirt", { variantId: "xl", addonIds: ["print"] }),
    total: 53_000,
  },
  { what: "whole kilograms", request: take("cheese", { quantity: 2 }), total: 40_000 },
  {
    what: "as many as somebody makes, with candles and without",
    request: {
      items: [[], ["candles"]].map((addonIds) => ({ ...take("cake").items[0], addonIds, quantity: 60 })),
    },
    total: 3_600_000,
  },
  {
    what: "the campaign of the day",
    store,
    request: { ...take("soap", { quantity: 2 }), promotionCampaignId: "mayo" },
    total: 9_000,
  },
  {
    what: "a code that takes off more",
    store,
    request: { ...take("soap"), promotionCode: "vip20", promotionCampaignId: "vip" },
    total: 4_000,
  },
  {
    what: "wholesale",
    store: { ...store, catalogWholesaleEnabled: true, catalogWholesalePricingMode: "per_product" },
    request: take("shirt", { variantId: "s", catalogMode: "wholesale" }),
    total: 31_000,
  },
])("$what costs what the store asks now", async ({ what, store = {}, request, total }) => {
  const shop = await openBuyersShop(backend, { email: `price-${what.length}-${total}@quorvi.test`, store, products });
  expect((await submit(shop, request)).order.total).toBe(total);
  const { sent, ofStore } = await shop.listOrders();
  expect(ofStore).toEqual([]);
  expect(sent).toMatchObject([
    {
      status: "pending",
      total,
      inventoryReservationState: "reserved",
      inventoryRecipes: [{}],
      customerName: "Eva Ruiz",
    },
  ]);
});

test("what the store doesn't sell so is refused, with a reason that a buyer understands", async () => {
  const shop = await openBuyersShop(backend, { email: "refusals@quorvi.test", store, products });
  for (const [request, message, code] of [
    [take("soap", { quantity: 6 }), "De Jabón solo quedan 5 unidades.", "catalog_stock_unavailable"],
    [take("soap", { quantity: 0.5 }), "Revisa las cantidades del pedido.", "catalog_cart_changed"],
    [take("soap", { quantity: -1 }), "Revisa las cantidades del pedido.", "catalog_cart_changed"],
    [take("cheese", { quantity: 3 }), "De Queso solo quedan 2 kg.", "catalog_stock_unavailable"],
    [take("marked"), "Cerveza está agotado.", "catalog_stock_unavailable"],
    [take("hidden"), "Muestra ya no está disponible.", "catalog_cart_changed"],
    [take("gone"), "Un producto del pedido ya no está disponible.", "catalog_cart_changed"],
    [take("shirt"), "Elige de nuevo la variable de Camisa.", "catalog_cart_changed"],
    [
      take("shirt", { variantId: "s", addonIds: ["free"] }),
      "Elige de nuevo las adiciones de Camisa.",
      "catalog_cart_changed",
    ],
    [
      take("shirt", { variantId: "s", addonIds: ["print", "box"] }),
      "Elige de nuevo las adiciones de Camisa.",
      "catalog_cart_changed",
    ],
    [
      take("shirt", { variantId: "s", catalogMode: "wholesale" }),
      "Esta tienda ya no vende al por mayor en línea.",
      "catalog_cart_changed",
    ],
    [{ ...take("soap"), promotionCampaignId: "vip" }, "Campaña no disponible.", "catalog_promotion_unavailable"],
    [{ ...take("soap"), promotionCode: "GRATIS" }, "Campaña no disponible.", "catalog_promotion_unavailable"],
    [
      { ...take("soap"), restaurantDeliveryQuoteId: "0" },
      "No encontramos el valor de tu domicilio.",
      "catalog_delivery_unavailable",
    ],
    [{ ...take("soap"), customerId: "otro" }, "No encontramos tus datos.", "catalog_buyer_unknown"],
  ] as const) {
    const refusal = { message: expect.stringContaining(message), code };
    await expect(submit(shop, request), message).rejects.toMatchObject(refusal);
  }
  const lack = { productId: "shirt", variantId: "s", unitsLeft: 2 };
  await expect(submit(shop, take("shirt", { variantId: "s", quantity: 3 }))).rejects.toMatchObject({ details: lack });
  const removed = { productId: "shirt", variantId: "m", unitsLeft: 0 };
  const submitRemoved = submit(shop, take("shirt", { variantId: "m" }));
  await expect(submitRemoved).rejects.toMatchObject({
    message: expect.stringContaining("Elige de nuevo"),
    details: removed,
  });
  for (const closed of [{ catalogPaused: true }, { allowPublicOrders: false }, { catalogAccessBlocked: true }]) {
    await shop.change((account) => account.merge("stores", "s1", { catalogPaused: false, ...closed }));
    await expect(submit(shop, take("soap"))).rejects.toMatchObject({ code: "catalog_orders_closed" });
  }
  expect((await shop.listOrders()).sent).toEqual([]);
});

test("whoever guesses discount codes gets no answer after twenty wrong ones, also for a right one", async () => {
  const shop = await openBuyersShop(backend, { email: "guesses@quorvi.test", store, products });
  const quote = (promotionCode: string) =>
    shop.ask<{ methods: { id: string }[] }>("catalogCheckoutQuote", { ...take("soap"), promotionCode });
  const [method] = (await quote("VIP20")).methods;
  const order = { ...take("soap"), promotionCode: "VIP20", idempotencyKey: randomUUID(), methodId: method?.id };
  const buyer = { customer: { name: "Eva Ruiz", phone: "3001234567" }, trackingAccessToken: "7a".repeat(32) };
  const sendOrders = () => Promise.all([submit(shop, order), shop.ask("catalogCheckoutStart", { ...order, ...buyer })]);
  const answers = await sendOrders();
  for (let guess = 21; guess <= 40; guess++) {
    expect(await quote("vip20")).toMatchObject({ quote: { total: 4_000 } });
    await expect(quote(`VIP${guess}`)).rejects.toThrow("Campaña no disponible");
  }
  for (const code of ["VIP10", "VIP20"]) await expect(quote(code)).rejects.toThrow("Demasiados intentos");
  await expect(submit(shop, { ...take("soap"), promotionCode: "VIP20" })).rejects.toThrow("Demasiados intentos");
  expect((await submit(shop, take("soap"))).order.total).toBe(4_500);
  // An order that the store already has is no guess, and its first answer may have been lost.
  expect(await sendOrders()).toEqual(answers);
});

test("an order whose answer was lost stands once, and another cart under its key is another order", async () => {
  const shop = await openBuyersShop(backend, { email: "once@quorvi.test", products });
  const order = { ...take("soap", { quantity: 2 }), idempotencyKey: randomUUID() };
  const [first, second] = await Promise.all([submit(shop, order), submit(shop, order)]);
  expect(second).toEqual(first);
  expect(first.order.orderNumber).toBe("CAT-260305-7K2M");
  expect(JSON.stringify(first)).not.toMatch(/Eva|3001234567/);
  expect(await shop.readStock("soap")).toBe(3);
  const pause = (catalogPaused: boolean) => shop.change((account) => account.merge("stores", "s1", { catalogPaused }));
  await pause(true);
  expect(await submit(shop, order)).toEqual(first);
  await pause(false);
  const other = await submit(shop, { ...order, ...take("soap") });
  expect(other).toMatchObject({ order: { total: 5_000 } });
  expect(other.orderId).not.toBe(first.orderId);
  expect((await shop.listOrders()).sent).toHaveLength(2);

  // The buyer has received the goods meanwhile, and wants the same again.
  const sold = { status: "processed", quorviSaleId: "sale" };
  await shop.change((_, root) => root.update("public_catalog_orders", first.orderId, sold));
  expect((await submit(shop, order)).orderId).not.toBe(first.orderId);
  expect(await shop.readStock("soap")).toBe(0);
});

test("what a buyer no longer wants returns as far as it was on the shelf", async () => {
  const shop = await openBuyersShop(backend, { email: "made-to-order@quorvi.test", products });
  const [plain, withCandles] = [{ quantity: 2 }, { quantity: 2, addonIds: ["candles"] }].map((choice) => {
    return take("cake", choice).items;
  });
  const { orderId } = await submit(shop, { items: [plain, withCandles].flat() });
  expect(await shop.readStock("cake")).toBe(0);
  await shop.callAsStore("catalogPublicResolveOrderReservation", { orderId, action: "cancel" });
  expect(await shop.readStock("cake")).toBe(3);
});

test.each([
  { what: "the store turns the order down", takes: 0 },
  { what: "the buyer takes less than they ordered", takes: 1 },
])("what the till has sold out of a buyer's order doesn't return to the shelf when $what", async ({ takes }) => {
  const shop = await openBuyersShop(backend, { email: `sold-out-of-order-${takes}@quorvi.test`, products });
  const { orderId } = await submit(shop, take("soap", { quantity: 2 }));
  const line = { productId: "soap", quantity: 4, untakenStock: [{ productId: "soap", name: "Jabón", quantity: 1 }] };
  const data = { id: "v1", storeId: shop.place.storeId, items: [line] };
  await shop.callAsStore("inventoryCommitMutation", {
    idempotencyKey: randomUUID(),
    writes: [{ collectionName: "sales", id: "v1", mode: "set", merge: false, data }],
    inventoryDeltas: [{ productId: "soap", stockDelta: -3 }],
  });
  if (takes === 0) await shop.callAsStore("catalogPublicResolveOrderReservation", { orderId, action: "cancel" });
  else {
    const sale = { id: "v2", storeId: shop.place.storeId, items: [{ productId: "soap", quantity: takes }] };
    await shop.callAsStore("inventoryCommitMutation", {
      idempotencyKey: randomUUID(),
      buyerOrder: { id: orderId, isReserved: true },
      writes: [{ collectionName: "sales", id: "v2", mode: "set", merge: false, data: sale }],
      inventoryDeltas: [{ productId: "soap", stockDelta: 2 - takes }],
    });
  }
  expect(await shop.readStock("soap")).toBe(1 - takes);
});

test("a sold order that a till opens again isn't sold again", async () => {
  const shop = await openBuyersShop(backend, { email: "sold-once@quorvi.test", products });
  const { orderId: id } = await submit(shop, take("soap"));
  const charge = (isReserved: boolean) =>
    shop.callAsStore("inventoryCommitMutation", {
      idempotencyKey: randomUUID(),
      buyerOrder: { id, isReserved },
      writes: [],
      inventoryDeltas: [],
    });
  const setStatus = (status: string) => shop.change((_, root) => root.update("public_catalog_orders", id, { status }));
  // Another till has put the order aside meanwhile.
  await setStatus("put_aside");
  await expect(charge(true)).rejects.toThrow("Cóbralo desde Pedidos guardados.");
  await setStatus("pending");
  await charge(true);
  await setStatus("loaded");
  await expect(charge(false)).rejects.toThrow("Este pedido ya se cobró");
});

test("what is held for a buyer is sold or returned once, and by the store alone", async () => {
  const shop = await openBuyersShop(backend, { email: "reservations@quorvi.test", products });
  const [kept, sold] = [await submit(shop, take("soap", { quantity: 2 })), await submit(shop, take("soap"))];
  const resolve = (orderId: string, action: string) =>
    shop.callAsStore("catalogPublicResolveOrderReservation", { orderId, action });
  const request = { ...shop.place, orderId: kept.orderId, action: "cancel" };
  await expect(shop.ask("catalogPublicResolveOrderReservation", request)).rejects.toThrow("No tienes acceso");
  await Promise.all([resolve(kept.orderId, "cancel"), resolve(kept.orderId, "cancel")]);
  expect(await shop.readStock("soap")).toBe(4);
  await resolve(sold.orderId, "consume");
  expect(await resolve(sold.orderId, "cancel")).toMatchObject({ inventoryReservationState: "consumed" });
  expect(await shop.readStock("soap")).toBe(4);
});
