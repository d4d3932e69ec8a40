/*
 * Tests how a chosen quote is written onto an order, and with it onto the linked sale and into the
 * log. takeOrder stores an order, with a sale if wanted, and saveQuoteOnOrder is then given the
 * order as a desk knew it. Where the stored rows no longer agree with that, it has to refuse and
 * leave them untouched. The tests compare the rows in the cloud with desk.written, the list of
 * what the desk was told of.
 */
import type { StoreRow } from "../../../core/rules/storeRow";
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import type { Fields } from "../../../core/rules/cloudValues";
import { isOwnDeliveryRecord } from "../../../finance/wallets/saleWallets";
import { openTestShop } from "../../../local-first/testing/openTestShop";
import { openTestDesk } from "../testing/shippingDesk";

const { cloud, session } = await openTestShop();
const { saveQuoteOnOrder } = await import("./saveQuoteOnOrder");

const savedAt = "2026-03-05T10:00:00.000Z";
const lines = [{ id: "lamp", name: "Lámpara", price: 90_000, quantity: 1 }];
const parcel = {
  storeId: "s1",
  status: "pending_shipping",
  paymentMethod: "Contra entrega",
  orderNumber: "QV-7",
  items: lines,
  subtotal: 90_000,
  total: 90_000,
  shipping: { enabled: true, amount: 0, city: "Cali" },
};
/**
 * The numbers fit together: goods for 90,000 and a shipping of 12,000 make the 102,000 that are
 * declared to the carrier.
 */
const quoteSnapshot = {
  provider: "99envios",
  quoteId: "tcc-1",
  carrierName: "TCC",
  status: "quoted",
  estimatedPrice: 12_000,
  shippingChargeMode: "included_in_cod",
  shippingChargeAmount: 12_000,
  baseDeclaredValue: 90_000,
  quoteRequest: { AplicaContrapago: true, valorDeclarado: 102_000, shippingChargeMode: "included_in_cod" },
};

let orderCount = 0;
/**
 * Without a sale, the order names none and none is stored; with {} it gets one that agrees with
 * it. The changes are spread after saleId, so a test can make the order name a sale that doesn't
 * exist.
 */
async function takeOrder(changes: Fields = {}, sale?: Fields): Promise<StoreRow> {
  const id = `o${++orderCount}`;
  const order = { ...parcel, ...(sale && { saleId: `sale-of-${id}` }), ...changes };
  await cloud((store) => {
    store.set("orders", id, order);
    // The sale's own fields come last, so a test can give it another order or another total.
    if (sale) store.set("sales", `sale-of-${id}`, { storeId: "s1", orderId: id, total: 90_000, ...sale });
  });
  // The id is the key in the cloud and not part of the stored row, but callers need it on the
  // order.
  return { ...order, id };
}
const read = (collection: string, id: string) => cloud((store) => store.get(collection, id));

function openDesk(orders: readonly StoreRow[] = []) {
  const settings = { activeStoreId: "s1", shippingOwnerUid: session.ownerUid };
  return openTestDesk({ data: { orders }, settings });
}

test("the shipping that a buyer pays too is on the order, on its sale and in the log, or nowhere", async () => {
  // The sale knows a cost that the order's lines lack. It has to survive: the sale takes over the
  // total and the shipping, not the order's lines.
  const soldLines = [{ ...lines[0], costPrice: 40_000 }];
  const order = await takeOrder({}, { items: soldLines });
  const { desk, written } = openDesk();
  const log = { id: `log-${order.id}`, storeId: "s1", type: "shipping_quote_99envios" };
  const quote = { order, quoteSnapshot, savedAt, includeShippingCharge: true, log };

  const saved = await saveQuoteOnOrder(desk, quote);
  // 90,000 + 12,000. The city that was on the order's shipping stays beside the new fields.
  const paid = { total: 102_000, updatedAt: savedAt, shipping: { amount: 12_000, quoteId: "tcc-1" } };
  expect(saved).toMatchObject({ ...paid, id: order.id, shipping: { city: "Cali", envios99: { carrierName: "TCC" } } });
  expect(await read("orders", order.id)).toMatchObject({ ...paid, items: lines });
  expect(await read("sales", `sale-of-${order.id}`)).toMatchObject({ ...paid, items: soldLines });
  expect(await read("authorization_logs", log.id)).toMatchObject({ type: "shipping_quote_99envios" });
  expect(written).toMatchObject([
    ["orders", { id: order.id, total: 102_000 }],
    ["sales", { id: `sale-of-${order.id}`, total: 102_000 }],
    ["authorization_logs", { id: log.id }],
  ]);

  // The answer got lost, and somebody presses the button again.
  await expect(saveQuoteOnOrder(desk, quote)).resolves.toMatchObject({ total: 102_000 });
  // The second call still brings the order at 90,000 while 102,000 are stored. It is recognized as
  // the same quote: it neither fails because of the changed total nor adds another 12,000.
  expect(await read("orders", order.id)).toMatchObject({ total: 102_000 });
});

test("an order without a price for its shipping costs more once it has one, and so does its sale", async () => {
  // This shipping replaces the usual one and has no amount. That is different from an amount of 0,
  // which counts as a price: here the total rises though nobody asked to include the shipping.
  const order = await takeOrder({ shipping: { city: "Cali" } }, { items: lines });
  await saveQuoteOnOrder(openDesk().desk, { order, quoteSnapshot, savedAt });
  const paid = { total: 102_000, shipping: { amount: 12_000 } };
  expect(await read("orders", order.id)).toMatchObject(paid);
  expect(await read("sales", `sale-of-${order.id}`)).toMatchObject(paid);
});

test("a quote that changes no total leaves the sale alone", async () => {
  const order = await takeOrder({}, {});
  const { desk, written } = openDesk();
  await saveQuoteOnOrder(desk, { order, quoteSnapshot, savedAt });
  // The quote's price doesn't become the amount: the buyer still pays 0 for the shipping, and the
  // carrier's name is added.
  expect(await read("orders", order.id)).toMatchObject({ total: 90_000, shipping: { carrierName: "TCC", amount: 0 } });
  // With the total unchanged and no price typed for the shipping, there is nothing the sale would
  // have to learn.
  expect(await read("sales", `sale-of-${order.id}`)).not.toHaveProperty("shipping");
  expect(written.map(([collection]) => collection)).toEqual(["orders"]);
});

test("a paid parcel whose price was typed isn't owed to the store's own courier once a carrier has quoted it", async () => {
  // Somebody typed 9,000 for the delivery. Without a carrier on the sale, that amount would count
  // as a delivery by the store itself.
  const typed = { shipping: { enabled: true, amount: 9_000 } };
  const paid = { paymentMethod: "Efectivo", paymentStatus: "paid", ...typed };
  const order = await takeOrder(paid, { items: lines, ...typed });
  const { desk, written } = openDesk();
  await saveQuoteOnOrder(desk, { order, quoteSnapshot, savedAt });
  const sale = await read("sales", `sale-of-${order.id}`);
  // The amount stays at the 9,000 that were agreed, not the 12,000 of the quote; the sale merely
  // learns who carries the parcel.
  expect(sale).toMatchObject({ total: 90_000, shipping: { amount: 9_000, carrierName: "TCC" } });
  expect(isOwnDeliveryRecord(sale)).toBe(false);
  expect(written.map(([collection]) => collection)).toEqual(["orders", "sales"]);
});

test("a colleague's sale that a paid order names goes by no carrier with it", async () => {
  const typed = { paymentMethod: "Efectivo", shipping: { enabled: true, amount: 9_000 } };
  // The order names this sale, but the sale names no order and has another order number, QV-9
  // instead of QV-7. The quote is saved on the order all the same, since no total changes, and the
  // sale is left out of it.
  const order = await takeOrder(typed, { orderId: "", orderNumber: "QV-9", ...typed });
  await saveQuoteOnOrder(openDesk().desk, { order, quoteSnapshot, savedAt });
  expect(await read("sales", `sale-of-${order.id}`)).toMatchObject({ shipping: typed.shipping });
  expect(isOwnDeliveryRecord(await read("sales", `sale-of-${order.id}`))).toBe(true);
});

/**
 * The first message is for an order whose total or shipping differs from what the desk knew, the
 * second for a sale that doesn't fit the order.
 */
const OTHER_TOTAL = /^El valor del pedido cambió/;
const OTHER_SALE = /^La venta vinculada cambió/;
test.each<{ since: string; inCloud?: Fields; sale?: Fields; message: RegExp }>([
  { since: "went to another store", inCloud: { storeId: "s2" }, message: /no está disponible para esta tienda/ },
  { since: "was cancelled", inCloud: { status: "canceled" }, message: /no está disponible para esta tienda/ },
  { since: "was delivered", inCloud: { status: "delivered" }, message: /^Solo se preparan envios para pedidos/ },
  { since: "has a guide", inCloud: { shipping: { envios99: { guideNumber: "777" } } }, message: /^La guía ya existe/ },
  {
    since: "waits for its guide",
    inCloud: { shipping: { envios99: { quoteId: "q", guideJobId: "job", status: "queued" } } },
    message: /^La guía ya existe/,
  },
  { since: "costs something else", inCloud: { total: 95_000 }, message: OTHER_TOTAL },
  { since: "has another shipping", inCloud: { shipping: { amount: 5_000 } }, message: OTHER_TOTAL },
  { since: "names a sale that is gone", inCloud: { saleId: "gone" }, message: /^No se encontró la venta vinculada/ },
  { since: "was sold for something else", sale: { total: 80_000 }, message: OTHER_SALE },
  { since: "lost its sale to another order", sale: { orderId: "other" }, message: OTHER_SALE },
  { since: "names a colleague's sale", sale: { orderId: "", orderNumber: "QV-9" }, message: OTHER_SALE },
])("an order that $since takes no quote, and nothing is written", async ({ inCloud = {}, sale, message }) => {
  // The changes go into the cloud alone. The desk's order below is still the plain parcel, as on a
  // screen that wasn't refreshed.
  const { id } = await takeOrder(inCloud, sale);
  const [order, soldBefore] = [await read("orders", id), await read("sales", `sale-of-${id}`)];
  const { desk, written } = openDesk();
  const log = { id: `log-${id}` };
  // This order has no saleId, so the sale can be found only through the stored order. Including
  // the shipping changes the total, which is why a sale that doesn't fit stops the whole save
  // here, unlike in the test before.
  const quote = { order: { ...parcel, id }, quoteSnapshot, savedAt, includeShippingCharge: true, log };
  await expect(saveQuoteOnOrder(desk, quote)).rejects.toThrow(message);
  // Order, sale and log are checked one by one, because a save that stopped halfway would show in
  // just one of them.
  expect(await read("orders", id)).toEqual(order);
  expect(await read("sales", `sale-of-${id}`)).toEqual(soldBefore);
  expect(await read("authorization_logs", log.id)).toBeUndefined();
  expect(written).toEqual([]);
});

test("another quote doesn't hide that a guide may have been paid already", async () => {
  // The marks of an attempt at a guide whose outcome is still to be checked with the provider. If
  // a new quote wiped them, a second guide could be made and paid for.
  const shipment = { ...quoteSnapshot, requiresProviderCheck: true, generationAttempt: 1, providerStatus: 500 };
  const order = await takeOrder({ shipping: { amount: 0, envios99: shipment } });
  const other = { ...quoteSnapshot, quoteId: "envia-2", carrierName: "Envía" };
  const saved = await saveQuoteOnOrder(openDesk().desk, { order, quoteSnapshot: other, savedAt });
  const envios99 = { quoteId: "envia-2", requiresProviderCheck: true, generationAttempt: 1, providerStatus: 500 };
  expect(saved).toMatchObject({ shipping: { envios99 } });
});

test("an order that was just sold gets its quote once the cloud knows it", async () => {
  const order: StoreRow = { ...parcel, id: "new" };
  // The desk has the order, but it is still waiting to be sent, and the cloud has no such row yet.
  const { desk } = openDesk([{ ...order, localFirst: { pendingSync: true, status: "pending" } }]);
  // Not awaited here: the steps below are what lets it finish. First the row appears in the cloud,
  // then the desk's list says that it is synced.
  const saving = saveQuoteOnOrder(desk, { order, quoteSnapshot, savedAt });
  await cloud((store) => store.set("orders", "new", parcel));
  const { data } = desk.shell.getState();
  desk.shell.setState({
    data: { ...data, orders: [{ ...order, localFirst: { pendingSync: false, status: "synced" } }] },
  });
  await expect(saving).resolves.toMatchObject({ shipping: { quoteId: "tcc-1" } });
});
