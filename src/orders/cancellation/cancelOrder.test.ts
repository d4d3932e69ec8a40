/*
 * Runs cancellations against a test cloud and a device database in memory, and checks what becomes
 * of the order, its sale, credit, finances, stock and drawer. Before each test a new order and
 * sale are stored, and `openPage` builds a shop page from them whose `cancel` and `ask` call the
 * real functions. Without a network the cancellation stays in the outbox until `sendWaiting`
 * passes it to the sync handlers. Cloud, device database and outbox are shared by the whole file,
 * so records are told apart by numbered ids. The coffee's stock shows whether goods came back: 3
 * means no, 5 means once, 7 would mean twice.
 */
import type { StoreRow } from "../../core/rules/storeRow";
import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { buildCashOnDeliveryWalletLedger } from "../../finance/wallets/cashOnDeliveryLedger";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { listOutboxOperations } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";
import type { OrderNotice } from "../../notifications/eventTargets";
import type { PosData, PosSettings } from "../../pos/sale/posShell";
import { createTestShell } from "../../pos/testing/posShell";
import { OrderRow } from "../list/orderRow";

/**
 * The shop has to be open before the modules below are loaded. Static imports would be evaluated
 * before this line, which is why those modules are imported dynamically.
 */
const { session, cloud } = await openTestShop();
const { stockClient } = await import("../../core/backend/backendClients");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { reversalOutboxHandlers } = await import("../../pos/sync/reversalSync");
const { takeOverFromCloud } = await import("../../pos/sync/overtakenOrders");
const { listStockNotes } = await import("../../pos/sync/stockNotes");
const { cancelOrder, requestOrderCancellation } = await import("./cancelOrder");
setAccountDataOwner(session.ownerUid);

/**
 * Three are left after the sale of two, so a single return brings the stock to 5.
 */
const coffee = { id: "coffee", storeId: "s1", name: "Café", price: 12_000, stock: 3 };
/**
 * Made for the buyer, so cancelling must not put it back into the stock. It has no record in the
 * inventory.
 */
const cake = { id: "cake", productId: "cake", name: "Torta", quantity: 1, madeToOrder: true };
const updatedAt = "2026-03-05T10:00:00.000Z";
const owner = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true } as const;
const REASON = "El cliente canceló";
/**
 * What each record that a cancellation reaches must carry: the state, the reason without
 * surrounding spaces, and who did it.
 */
const CANCELED = { status: "canceled", cancelReason: REASON, canceledByProfileId: "ana" };

/**
 * `openPage` reads these when it is called. A test that needs another order or sale assigns it
 * first, and stores it in the cloud too if the cloud has to agree.
 */
let order: StoreRow;
let sale: StoreRow;
/**
 * Never set back, so the ids and order numbers of one test don't meet those of another in the
 * shared databases. Inside a test it holds the number of the current order.
 */
let count = 0;
beforeEach(async () => {
  const number = ++count;
  // Order and sale list the same goods. Returning both lists would count the two coffees twice,
  // which the stock checks would show.
  const items = [{ id: "coffee", productId: "coffee", name: "Café", quantity: 2 }, cake];
  const shared = { storeId: "s1", orderNumber: `QV-${number}`, items, updatedAt };
  order = { ...shared, id: `o${number}`, saleId: `v${number}`, status: "pending_delivery" };
  sale = { ...shared, id: `v${number}`, total: 24_000 };
  // Written anew each time, which also sets the coffee's stock back to 3 after a test that changed
  // it.
  await cloud((store) => {
    store.set("inventory", "coffee", coffee);
    store.set("orders", order.id, { ...order });
    store.set("sales", sale.id, { ...sale });
  });
  // The device has its own copy of the stock, since a cancellation without a network has only that
  // to correct.
  await putLocalDbRecord("inventory", coffee);
});
afterEach(() => vi.restoreAllMocks());

/**
 * Builds a page with the current order and sale already loaded, as Ana, who sells and has no
 * further permissions. The arguments replace single settings or whole lists. It returns the
 * recorded notices and events along with the functions to call.
 */
function openPage(settings: Partial<PosSettings> = {}, data: Partial<PosData> = {}) {
  const notices: string[] = [];
  const onCloudRecordsWritten = vi.fn();
  const onCloudRecordDeleted = vi.fn();
  // Does nothing by default, as if the record were in the cloud already. Two tests replace it, one
  // to store the record at that moment and one to fail.
  const onRecordNeededInCloud = vi.fn(async (_collection: string, _record: { id: string }) => {});
  const events: string[] = [];
  const ana = { id: "ana", storeId: "s1", name: "Ana", role: "sales" } as const;
  const shell = createTestShell({
    data: { activeInventory: [coffee], allSales: [sale], orders: [order], ...data },
    settings: { activeStoreId: "s1", shippingOwnerUid: session.ownerUid, selectedProfile: ana, ...settings },
    actions: {
      showNotification: (text) => notices.push(text),
      onCloudRecordsWritten,
      onCloudRecordDeleted,
      onRecordNeededInCloud,
    },
  });
  // One function serves the three kinds of notification, so `events` keeps the order in which they
  // were sent.
  const notify = ({ eventType }: OrderNotice) => events.push(eventType);
  const notifiers = {
    onOrderNotification: notify,
    onCustomOrderNotification: notify,
    onShippingNotification: notify,
  };
  const page = { ...shell, actions: { ...shell.actions, ...notifiers } };
  const { entry } = new OrderRow("order", order);
  // The defaults are a proper reason and a guide that nobody has confirmed as voided. `request`
  // comes last, so it can replace even the entry.
  const cancel = (reason = REASON, request: Partial<Parameters<typeof cancelOrder>[1]> = {}) =>
    cancelOrder(page, { entry, reason, isGuideVoidedByHand: false, ...request });
  const ask = () => requestOrderCancellation(page, entry, { canManageOrders: true });
  return { notices, events, onCloudRecordsWritten, onCloudRecordDeleted, onRecordNeededInCloud, cancel, ask };
}

const inCloud = (collection: string, id: string) => cloud((store) => store.get(collection, id));
const coffeeInCloud = async () => (await inCloud("inventory", "coffee"))?.stock;
/**
 * Gives the record a time one hour after the one the page has loaded, so the change counts as
 * newer than the page's copy.
 */
const changeInCloud = (collection: string, id: string, change: object) =>
  cloud((store) => store.update(collection, id, { updatedAt: "2026-03-05T11:00:00.000Z", ...change }));
/**
 * The number belongs to one test alone, so the log found is that of its own order.
 */
const findLog = () =>
  cloud((store) => store.list("authorization_logs").find(([, { orderNumber }]) => orderNumber === order.orderNumber));

test("an order goes with its sale, its credit, its money and its stock, but what was made for the buyer stays", async () => {
  order = { ...order, layawayId: "f1", customOrder: { enabled: true, products: [cake] } };
  // The three finance entries try the ways of belonging to an order. The first names the sale and
  // the second has the order number alone, so both go. The third has the same number but names
  // another order, so it stays.
  await cloud((store) => {
    store.set("orders", order.id, { ...order });
    store.set("layaways", "f1", { storeId: "s1", status: "active", updatedAt });
    store.set("finances", "known", { storeId: "s1", saleId: sale.id });
    store.set("finances", "numbered", { storeId: "s1", orderNumber: order.orderNumber });
    store.set("finances", "strange", { storeId: "s1", orderNumber: order.orderNumber, orderId: "another" });
  });
  const page = openPage();
  // The spaces around the reason must be gone in each stored record, which the comparison with
  // `CANCELED` checks.
  expect(await page.cancel(` ${REASON} `)).toBe(true);
  expect(page.notices).toEqual(["Pedido anulado y auditado"]);
  expect(page.events).toEqual(["order_cancelled", "custom_order_cancelled"]);
  expect(await inCloud("orders", order.id)).toMatchObject({ ...CANCELED, customOrder: { statusId: "canceled" } });
  // The sale notes the one cake as a made-to-order return, while the coffee is the only stock that
  // rises.
  expect(await inCloud("sales", sale.id)).toMatchObject({ ...CANCELED, madeToOrderStockReturn: { quantity: 1 } });
  expect(await inCloud("layaways", "f1")).toMatchObject(CANCELED);
  expect(await coffeeInCloud()).toBe(5);
  expect(await getLocalDbRecord("inventory", "coffee")).toMatchObject({ stock: 5 });
  // Lists the whole collection, so an entry left over from elsewhere would show up here as well.
  expect(await cloud((store) => store.list("finances").map(([id]) => id))).toEqual(["strange"]);
  expect(page.onCloudRecordDeleted.mock.calls.map(([, id]) => id).toSorted()).toEqual(["known", "numbered"]);
  // The finance entries were deleted, so they are reported through the other callback and are
  // missing from this list.
  const shown = page.onCloudRecordsWritten.mock.calls.map(([collection]) => collection);
  expect(shown.toSorted()).toEqual(["authorization_logs", "layaways", "orders", "sales"]);
  expect((await findLog())?.[1]).toMatchObject({
    type: "order_cancellation",
    status: "completed",
    storeId: "s1",
    reason: REASON,
    reversedFinanceCount: 2,
    orderId: order.id,
    saleId: sale.id,
    layawayId: "f1",
  });
});

// The turn is Ana's, and she is the one who cancels. Its id must end up on the sale whether the
// cloud was written at once or later by the sync handler.
test.each([true, false])("the drawer of whoever cancels gives the money back; with a network: %s", async (isOnline) => {
  const shifts = [{ id: "of-ana", storeId: "s1", profileId: "ana", status: "open" }];
  expect(await openPage({ isOnline, cashierMode: true }, { shifts }).cancel()).toBe(true);
  // The outbox is shared with the other tests, so it is narrowed down to this order before
  // anything is sent.
  const waiting = (await listOutboxOperations()).filter(({ entityId }) => entityId === order.id);
  for (const operation of waiting) await reversalOutboxHandlers["order:cancel"]?.(operation, session);
  expect(await inCloud("sales", sale.id)).toMatchObject({ ...CANCELED, canceledShiftId: "of-ana" });
});

// The sale was of the variant `dark`, and the product now has `light` alone. Adding the two units
// to another variant would falsify its count, so the stock stays at 3 and a note keeps what
// couldn't be returned.
test("units of a kind that is gone stay away, and somebody is asked where they are", async () => {
  const light = { id: "light", name: "Claro", stock: 3 };
  const items = [
    { id: "coffee", productId: "coffee", name: "Café", variantId: "dark", variantName: "Oscuro", quantity: 2 },
  ];
  sale = { ...sale, items };
  order = { ...order, items };
  // The records stored before the test have the old items, so all three are written again with the
  // variant.
  await cloud((store) => {
    store.set("inventory", "coffee", { ...coffee, variants: [light] });
    store.set("orders", order.id, { ...order });
    store.set("sales", sale.id, { ...sale });
  });
  const activeInventory = [{ ...coffee, variants: [light] }];
  expect(await openPage({}, { activeInventory }).cancel()).toBe(true);
  expect(await coffeeInCloud()).toBe(3);
  const [note] = await listStockNotes("s1");
  expect(note).toMatchObject({
    operation: { entityId: order.id },
    unreturnedStock: [{ productId: "coffee", name: "Café (Oscuro)", quantity: 2 }],
  });
});

// The price is noted twice, with one entry for what carriers owe and one for the profit, each a
// debit of 9,500. The ids are derived from the order's id, so they can be looked up directly.
test("what the carrier keeps for a parcel that came back leaves the profit and what carriers owe", async () => {
  const { cancel, onCloudRecordsWritten } = openPage({ selectedProfile: owner });
  expect(await cancel(REASON, { guideCost: 9_500 })).toBe(true);
  const noted = { storeId: "s1", amount: 9_500, direction: "debit", note: `Guía de ${order.orderNumber}, anulado` };
  const ids = [`guide-${order.id}-carrier`, `guide-${order.id}-profit`];
  expect(await Promise.all(ids.map((id) => inCloud("finances", id)))).toMatchObject([
    { ...noted, financeScope: "cash_on_delivery_wallet" },
    { ...noted, type: "profit" },
  ]);
  // Both entries have to reach the page in one call and in this sequence, because
  // `toHaveBeenCalledWith` compares the array item by item.
  const shown = ids.map((id) => expect.objectContaining({ id }));
  expect(onCloudRecordsWritten).toHaveBeenCalledWith("finances", shown, "order-canceled");
});

// When the store pays for guides from an account, no carrier keeps the price. The carrier's entry
// must be absent, and the profit entry names the order's wallet instead.
test("where an account has paid for the guide, its price leaves that one", async () => {
  await changeInCloud("orders", order.id, { paymentMethod: "Transferencia", financeWalletId: "nequi" });
  const { cancel } = openPage({ selectedProfile: owner, paysForGuides: true });
  expect(await cancel(REASON, { guideCost: 9_500 })).toBe(true);
  expect(await inCloud("finances", `guide-${order.id}-carrier`)).toBeUndefined();
  expect(await inCloud("finances", `guide-${order.id}-profit`)).toMatchObject({ type: "profit", walletId: "nequi" });
});

// The entry comes from the sale itself, and neither the cloud nor the page has an order. The log
// then has an empty `orderId`, and the goods come back through the sale.
test("a sale without an order is cancelled alone", async () => {
  await cloud((store) => store.delete("orders", order.id));
  const page = openPage({}, { orders: [] });
  expect(await page.cancel(REASON, { entry: new OrderRow("sale", sale).entry })).toBe(true);
  expect(await inCloud("sales", sale.id)).toMatchObject(CANCELED);
  expect(await coffeeInCloud()).toBe(5);
  expect((await findLog())?.[1]).toMatchObject({ orderId: "", saleId: sale.id });
});

// The order names the sale by the longer id. The sale has to be found and written under that id,
// and its stock returned once.
test("a sale that is stored under an older kind of id goes with its order", async () => {
  const stored = { ...sale, id: `sale-${sale.id}` };
  order = { ...order, saleId: stored.id };
  await cloud((store) => {
    store.delete("sales", sale.id);
    store.set("sales", stored.id, { ...stored });
    store.set("orders", order.id, { ...order });
  });
  expect(await openPage({}, { allSales: [stored] }).cancel()).toBe(true);
  expect(await inCloud("sales", stored.id)).toMatchObject(CANCELED);
  expect(await coffeeInCloud()).toBe(5);
});

test("store credit that took no stock is cancelled all the same, and returns none", async () => {
  // `stockAdjusted: false` says that the goods never left the stock, so the count must stay at 3
  // even though the credit lists two coffees.
  const credit = { ...order, id: `f${count}`, saleId: "", status: "con_saldo", stockAdjusted: false };
  await cloud((store) => store.set("layaways", credit.id, { ...credit }));
  const page = openPage({}, { layaways: [credit] });
  expect(await page.cancel(REASON, { entry: new OrderRow("layaway", credit).entry })).toBe(true);
  expect(await inCloud("layaways", credit.id)).toMatchObject(CANCELED);
  expect(await coffeeInCloud()).toBe(3);
});

// Cancelling the order alone would leave the credit standing. Without a network both the question
// beforehand and the cancellation itself refuse, with the same text.
test("without a network, an order on store credit isn't cancelled while its customer would go on owing it", async () => {
  const credit = { ...order, id: `f${count}`, saleId: "", status: "con_saldo" };
  order = { ...order, saleId: "", layawayId: credit.id };
  const page = openPage({ isOnline: false }, { allSales: [], layaways: [credit] });
  const text = "Conecta Quorvi para anular este pedido junto con su fiado.";
  // Before they have written why, and also if the network went in the meantime.
  expect(page.ask()).toBe(false);
  // `splice(0)` also empties the list, so the next check sees the notice of `cancel` alone.
  expect(page.notices.splice(0)).toEqual([text]);
  await page.cancel();
  expect(page.notices).toEqual([text]);
  expect(openPage({}, { allSales: [], layaways: [credit] }).ask()).toBe(true);
  // The refusal must come before anything is written to the device.
  expect(await getLocalDbRecord("orders", order.id)).toBeNull();
});

test("store credit that came back from a backup is cancelled once the cloud has it, and its goods return", async () => {
  const credit = { ...order, id: `f${count}`, saleId: "", status: "con_saldo" };
  const page = openPage({}, { layaways: [credit] });
  // The credit isn't in the cloud when the test begins. It is stored at the moment the
  // cancellation asks for it, so the test passes only if that happens before the cloud is told to
  // cancel.
  page.onRecordNeededInCloud.mockImplementation((collection, { id }) =>
    cloud((store) => store.set(collection, id, { ...credit })),
  );
  expect(await page.cancel(REASON, { entry: new OrderRow("layaway", credit).entry })).toBe(true);
  expect(await inCloud("layaways", credit.id)).toMatchObject(CANCELED);
  // Unlike the credit that took no stock, this one doesn't say so, and its two coffees are
  // returned.
  expect(await coffeeInCloud()).toBe(5);
});

// The failure comes while the record is being prepared for the cloud, so the order must still be
// as it was and the person gets a notice instead of an exception.
test("on a full device the order stays, and the window with the reason can be closed", async () => {
  const page = openPage();
  page.onRecordNeededInCloud.mockRejectedValue(new DOMException("Quota exceeded", "QuotaExceededError"));
  expect(await page.cancel()).toBe(false);
  expect(page.notices).toEqual(["No se pudo verificar la versión actual del pedido. Intenta de nuevo."]);
  expect(await inCloud("orders", order.id)).toMatchObject({ status: "pending_delivery" });
});

test("two devices that cancel at the same moment return the stock once", async () => {
  // Both pages are built before either cancels, so they start from the same open order and neither
  // knows of the other.
  const pages = [openPage(), openPage()];
  await Promise.all(pages.map((page, number) => page.cancel(`Error ${number}`)));
  // 3 plus 2 gives 5; if each device returned the goods it would be 7.
  expect(await coffeeInCloud()).toBe(5);
  // This page too is built with the open order, so its refusal must rest on what the cloud says.
  const third = openPage();
  expect(await third.cancel()).toBe(false);
  expect(third.notices).toEqual(["Este pedido ya está anulado."]);
});

test("after a lost answer the same press finishes what the cloud has done, once", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  // Kept before the spy takes its place, because the spy has to call the real function.
  const commitInCloud = stockClient.commitInventoryMutation;
  // Carries out the mutation and then throws, which is how a lost answer looks to the page: the
  // cloud has the change, the device doesn't know. `Once` lets the second press reach the cloud
  // normally.
  vi.spyOn(stockClient, "commitInventoryMutation").mockImplementationOnce(async (request) => {
    await commitInCloud(request);
    throw Object.assign(new Error("Sin conexión"), { code: "functions/unavailable" });
  });
  // Known to the page alone. The second press has to finish the local part as well, and report the
  // removal of this entry exactly once.
  const finance = { id: `m${count}`, storeId: "s1", saleId: sale.id };
  const page = openPage({}, { storeFinances: [finance] });
  expect(await page.cancel()).toBe(false);
  expect(page.notices).toEqual([expect.stringMatching(/^La nube no respondió\./)]);
  expect(await page.cancel()).toBe(true);
  expect(page.notices.at(-1)).toBe("Pedido anulado y auditado");
  // The second press finds the stock already returned and must not add another two.
  expect(await coffeeInCloud()).toBe(5);
  expect(page.onCloudRecordDeleted).toHaveBeenCalledExactlyOnceWith("finances", finance.id, "order-canceled");
});

test("an order that is delivered while it is being cancelled stays so, until somebody presses again", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  order = { ...order, saleId: "" };
  await cloud((store) => {
    store.set("orders", order.id, { ...order });
    store.delete("sales", sale.id);
  });
  const commitInCloud = stockClient.commitInventoryMutation;
  // Puts the delivery between the moment the page has read the order and the moment it writes. The
  // write then rests on an old version and has to be refused.
  vi.spyOn(stockClient, "commitInventoryMutation").mockImplementationOnce(async (request) => {
    await changeInCloud("orders", order.id, { status: "delivered", saleId: sale.id });
    await cloud((store) => store.set("sales", sale.id, { ...sale }));
    return commitInCloud(request);
  });
  const page = openPage({}, { allSales: [] });
  expect(await page.cancel()).toBe(false);
  expect(page.notices).toEqual([expect.stringMatching(/^Este registro cambió en otro dispositivo/)]);
  expect(await inCloud("orders", order.id)).toMatchObject({ status: "delivered" });
  // The refused attempt must leave no trace in the stock.
  expect(await coffeeInCloud()).toBe(3);
  // The sale is new to this device, and goes with the order all the same.
  expect(await page.cancel()).toBe(true);
  expect(await inCloud("sales", sale.id)).toMatchObject(CANCELED);
  expect(await coffeeInCloud()).toBe(5);
});

// Somebody has already cancelled the sale for another reason, which returned its goods. The order
// must still be cancelled, but without touching the stock or that reason.
test.each([true, false])(
  "stock that came back with the sale doesn't come back again; with a network: %s",
  async (isOnline) => {
    const voided = { status: "canceled", cancelReason: "Cobro duplicado" };
    await changeInCloud("sales", sale.id, voided);
    // Online the page keeps its old copy of the sale, so the state has to come from the cloud.
    // Offline nobody can be asked, so the page is given the cancelled sale.
    const page = openPage({ isOnline }, isOnline ? {} : { allSales: [{ ...sale, ...voided }] });
    expect(await page.cancel()).toBe(true);
    await sendWaiting();
    expect(await inCloud("orders", order.id)).toMatchObject(CANCELED);
    expect(await inCloud("sales", sale.id)).toMatchObject(voided);
    expect(await coffeeInCloud()).toBe(3);
  },
);

/**
 * An approved deletion in the log means that the goods and the money were given back when the sale
 * was deleted.
 */
const deletion = { requestedAction: "delete", status: "approved" };
// In each case the sale record is gone, and the order and the log must tell why. With a closed
// year nothing has been returned yet, so the stock goes to 5; after an approved deletion it stays
// at 3. A case without `refunds` expects the turn to be left alone.
test.each([
  { what: "went with its closed year", may: "profiles_manage", stock: 5, refunds: 24_000 },
  {
    what: "went with it, out of the drawer of whoever cancels",
    may: "profiles_manage",
    stock: 5,
    refunds: 24_000,
    giver: "ana",
  },
  { what: "went with it, and whoever cancels it changes no turn", may: "orders_cancel", stock: 5 },
  { what: "was deleted and gave both back before that", may: "profiles_manage", logs: [deletion], stock: 3 },
])(
  "goods and cash of an order go back once when its sale $what",
  async ({ may, logs = [], stock, refunds, giver = "eva" }) => {
    // The order carries what the missing sale would have said: when, by whom and for how much. The
    // refund of 24,000 is worked out from this.
    const sold = { date: updatedAt, createdAt: updatedAt, clientMutationId: sale.id, profileId: "eva", total: 24_000 };
    order = { ...order, ...sold, paymentMethod: "Efectivo" };
    // Later than the order's date of March 2026, so the order belongs to the closed year.
    const financesClosedAt = "2026-12-31T20:00:00.000Z";
    const turn = { storeId: "s1", status: "open", profileId: giver, updatedAt };
    // The closing date, the turn and the missing sale have to be in the cloud too, because the
    // cancellation runs online and writes the turn there.
    await cloud((store) => {
      store.set("stores", "s1", { financesClosedAt });
      store.set("shifts", "t1", turn);
      store.set("orders", order.id, { ...order });
      store.delete("sales", sale.id);
      for (const log of logs) store.set("authorization_logs", `l${count}`, { storeId: "s1", saleId: sale.id, ...log });
    });
    // The shop is shared, so the closing date and the turn are removed again even if an
    // expectation fails. Left in place, they would change what later tests find.
    onTestFinished(() =>
      cloud((store) => {
        store.set("stores", "s1", {});
        store.delete("shifts", "t1");
      }),
    );
    const ana = { id: "ana", storeId: "s1", name: "Ana", role: "sales" } as const;
    const settings = { cashierMode: true, selectedProfile: { ...ana, permissions: [may] } };
    expect(await openPage(settings, { allSales: [], shifts: [{ ...turn, id: "t1" }] }).cancel()).toBe(true);
    expect(await inCloud("orders", order.id)).toMatchObject(CANCELED);
    expect(await coffeeInCloud()).toBe(stock);
    const noted = await inCloud("shifts", "t1");
    // The refund is kept apart from the cash of the closed year, which stays at 0, and is tied to
    // the closing date it belongs to.
    if (refunds) expect(noted).toMatchObject({ closedYearSales: { closedAt: financesClosedAt, cash: 0, refunds } });
    else expect(noted).not.toHaveProperty("closedYearSales");
  },
);

// The guide appears in the cloud after the order was loaded, so the page's own copy doesn't show
// it. The first attempt must still be refused until the person confirms that the guide is voided
// by hand.
test("a guide has to be cancelled by hand, and the order says so", async () => {
  const shipping = { city: "Cali", envios99: { provider: "99envios", guideNumber: "77" } };
  await changeInCloud("orders", order.id, { shipping });
  const page = openPage();
  expect(await page.cancel()).toBe(false);
  expect(page.notices).toEqual(["Confirma la anulacion manual de la guia en 99Envios antes de continuar."]);
  expect(await page.cancel(REASON, { isGuideVoidedByHand: true })).toBe(true);
  expect(page.events).toEqual(["order_cancelled", "shipping_cancel_manual_required"]);
  const status = "guide_cancel_manual_required";
  // The new status is set both on the shipping and on the guide inside it, while the other fields,
  // such as the city, stay.
  expect((await inCloud("orders", order.id))?.shipping).toMatchObject({ city: "Cali", status, envios99: { status } });
});

const guide = { provider: "99envios", guideNumber: "77", AplicaContrapago: true };
// With a guide, the carrier has collected 84,000 and kept 20,000 for the delivery, which leaves
// 64,000. Without one nothing is deducted, so the full 84,000 remains. A parcel still on its way
// has brought in nothing, although `isCollected` is passed in each case.
test.each([
  { what: "handed over stays with its carrier", status: "delivered", envios99: guide, balance: 64_000 },
  { what: "on its way was never there", status: "pending_delivery", envios99: guide, balance: 0 },
  { what: "handed over without a guide stays with whoever brought it", status: "delivered", balance: 84_000 },
  { what: "handed over stays there without a network too", status: "delivered", isOnline: false, balance: 84_000 },
])("the money for a parcel that came back after it was $what", async ({ status, envios99, isOnline, balance }) => {
  const shipping = { enabled: true, providerAmount: 20_000, ...(envios99 && { envios99 }) };
  const fields = { status, total: 84_000, paymentMethod: "Contra entrega", shipping };
  order = { ...order, ...fields };
  await changeInCloud("orders", order.id, fields);
  const page = openPage({ isOnline: isOnline ?? true });
  expect(await page.cancel(REASON, { isGuideVoidedByHand: true, isCollected: true })).toBe(true);
  await sendWaiting();
  // Records in the test cloud are stored without their id, so it is added before the ledger reads
  // the order.
  const cancelled = { ...(await inCloud("orders", order.id)), id: order.id };
  expect(cancelled).toMatchObject(CANCELED);
  // The ledger gets this one order and no finances, so the balance comes from what the
  // cancellation left on it.
  expect(buildCashOnDeliveryWalletLedger({ orders: [cancelled], finances: [] }).balance).toBe(balance);
});

/**
 * Does the work of the synchronization by hand: takes the waiting operations of this test's order
 * and sale and passes each to the handler for its type. They run one after the other, and the
 * results come back in that sequence. The filter keeps operations of other tests out.
 */
async function sendWaiting() {
  const waiting = (await listOutboxOperations()).filter(({ entityId }) => [order.id, sale.id].includes(entityId));
  const results = [];
  for (const operation of waiting) {
    results.push(
      await reversalOutboxHandlers[`${operation.entityType}:cancel` as "order:cancel"]?.(operation, session),
    );
  }
  return results;
}

test("without a network an order and its sale wait on the device, once, and the cloud follows", async () => {
  const page = openPage({ isOnline: false });
  expect(await page.cancel()).toBe(true);
  expect(page.notices).toEqual(["Pedido anulado localmente. Pendiente de sincronizar."]);
  // Both records are marked as cancelled at once, and as still waiting for the cloud.
  const waiting = { ...CANCELED, offlineReversalPending: true, localFirst: { pendingSync: true, operation: "cancel" } };
  expect(await getLocalDbRecord("orders", order.id)).toMatchObject(waiting);
  expect(await getLocalDbRecord("sales", sale.id)).toMatchObject(waiting);
  expect(await getLocalDbRecord("inventory", "coffee")).toMatchObject({ stock: 5 });
  // The first cancellation is known from the device alone. The second must be refused there, or
  // the local stock would rise to 7.
  expect(await page.cancel()).toBe(false);
  expect(await getLocalDbRecord("inventory", "coffee")).toMatchObject({ stock: 5 });

  // Sent twice on purpose, as happens when an answer is lost. The second round must leave the
  // cloud's stock at 5.
  await sendWaiting();
  await sendWaiting();
  expect(await coffeeInCloud()).toBe(5);
  for (const [collection, { id }] of [
    ["orders", order],
    ["sales", sale],
  ] as const) {
    // The reversal is no longer pending in the cloud, and the device's copies have to stop waiting
    // too.
    expect(await inCloud(collection, id)).toMatchObject({ ...CANCELED, offlineReversalPending: false });
    expect(await getLocalDbRecord(collection, id)).toMatchObject({ localFirst: { pendingSync: false } });
  }
  expect((await findLog())?.[1]).toMatchObject({ type: "order_cancellation", orderId: order.id, reason: REASON });
});

test("stock that another window has returned with the sale doesn't come back with its order", async () => {
  // Changes the device's database behind the page's back: the page still has the sale as open. The
  // cancellation therefore has to read the stored record before it returns any stock.
  await putLocalDbRecord("sales", { ...sale, status: "canceled" });
  expect(await openPage({ isOnline: false }).cancel()).toBe(true);
  expect(await getLocalDbRecord("orders", order.id)).toMatchObject(CANCELED);
  expect(await getLocalDbRecord("inventory", "coffee")).toMatchObject({ stock: 3 });
});

// The other device has cancelled the sale and set the stock to 5 before this cancellation arrives.
// Adding two more would give 7.
test("what another device did before a cancellation arrives isn't undone blindly", async () => {
  await openPage({ isOnline: false }).cancel();
  await changeInCloud("sales", sale.id, { status: "canceled" });
  await changeInCloud("inventory", "coffee", { stock: 5 });
  await sendWaiting();
  expect(await coffeeInCloud()).toBe(5);
  // The operation counts as done although it had nothing left to return, so it doesn't keep
  // waiting.
  expect(await getLocalDbRecord("sales", sale.id)).toMatchObject({ localFirst: { pendingSync: false } });
});

// The order had no sale when it was cancelled offline, and was delivered and sold before that
// arrived. The handler reports a conflict and leaves both the order and the stock as they are.
test("an order that was sold before its cancellation arrives is left to a person", async () => {
  order = { ...order, saleId: "" };
  const page = openPage({ isOnline: false }, { allSales: [] });
  expect(await page.cancel()).toBe(true);
  await changeInCloud("orders", order.id, { status: "delivered", saleId: sale.id });
  expect(await sendWaiting()).toMatchObject([{ conflict: true, error: "remote-order-sold" }]);
  expect(await inCloud("orders", order.id)).toMatchObject({ status: "delivered" });
  expect(await coffeeInCloud()).toBe(3);

  const [refused] = (await listOutboxOperations()).filter(({ entityId }) => entityId === order.id);
  // Gives up the refused cancellation in favour of the cloud's version, so the device shows the
  // order as delivered again.
  if (refused) await takeOverFromCloud(refused, session.ownerUid);
  // A page built from here on knows the sale, so this time the cancellation includes it.
  order = { ...order, status: "delivered", saleId: sale.id };
  expect(await getLocalDbRecord("orders", order.id)).toMatchObject({ status: "delivered" });
  expect(await openPage({ isOnline: false }).cancel()).toBe(true);
  // One operation for the order is enough: it cancels the sale and returns the goods as well.
  expect(await sendWaiting()).toMatchObject([{ summary: { entityId: order.id } }]);
  expect(await inCloud("sales", sale.id)).toMatchObject(CANCELED);
  expect(await coffeeInCloud()).toBe(5);
});

/**
 * A cancellation that must change nothing. `fields` are added to the order, `data` replaces lists
 * of the page, and `isClosed` is the expected answer of `cancel`, which is `true` just where the
 * dialog should close.
 */
interface Refusal {
  what: string;
  fields?: object;
  data?: Partial<PosData>;
  reason?: string;
  isOnline?: boolean;
  text: string;
  isClosed?: boolean;
}

test.each<Refusal>([
  {
    what: "whose delivery is still on its way to the cloud closes the dialog",
    fields: { localFirst: { pendingSync: true, operation: "delivery", status: "pending" } },
    text: "No se puede anular: el pedido aún no se ha sincronizado.",
    isClosed: true,
  },
  { what: "without a reason", reason: " ", text: "La anulacion necesita justificacion." },
  {
    what: "with a guide, without a network",
    fields: { shipping: { envios99: { provider: "99envios", guideNumber: "77" } } },
    isOnline: false,
    text: "Este pedido tiene una guia externa.",
  },
  {
    what: "with money, without a network",
    data: { storeFinances: [{ id: "m", orderNumber: "QV" }] },
    fields: { orderNumber: "QV" },
    isOnline: false,
    text: "Conecta Quorvi para anular este pedido",
  },
  {
    what: "with an advance that the device doesn't have, without a network",
    fields: { madeToOrderDownPayment: { enabled: true, amount: 20_000, initialFinanceId: "advance" } },
    isOnline: false,
    text: "Conecta Quorvi para anular este pedido",
  },
  {
    what: "whose stock hasn't left, without a network",
    fields: { inventoryDispatch: { policyVersion: 1 } },
    isOnline: false,
    text: "El stock no tiene un delta seguro para reversar offline.",
  },
])("an order $what", async ({ fields, data, reason, isOnline = true, text, isClosed = false }) => {
  // The additional fields are given to the page and not to the cloud, so these refusals rest on
  // what the page knows.
  order = { ...order, ...fields };
  const page = openPage({ isOnline }, data);
  expect(await page.cancel(reason)).toBe(isClosed);
  // Exactly one notice is allowed, so a refusal may not be followed by a second message.
  expect(page.notices).toEqual([expect.stringContaining(text)]);
  expect(await inCloud("orders", order.id)).toMatchObject({ status: "pending_delivery" });
  expect(await coffeeInCloud()).toBe(3);
  // Nothing may be left in the outbox, or the refused cancellation would be carried out at the
  // next synchronization.
  expect(await sendWaiting()).toEqual([]);
});

// The page still lists the order, but the cloud has the final say. Its absence is told as such and
// not as a failed connection, and the dialog stays open.
test("an order that the store has no more", async () => {
  await cloud((store) => store.delete("orders", order.id));
  const page = openPage();
  expect(await page.cancel()).toBe(false);
  expect(page.notices).toEqual(["El pedido ya no está disponible para esta tienda."]);
});
