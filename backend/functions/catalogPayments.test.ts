/*
 * Runs the store's payment decisions against a started backend, through the same callable
 * functions that devices use, and checks the records that they leave behind. openShop gives a test
 * its own owner, stock and placed order, with helpers to change records, send a decision and read
 * the result. The tests share one backend, so accounts and the ids of sessions and orders keep
 * them apart. The order already takes its goods from the shelf, which is why a confirmation leaves
 * the stock as it is and a refusal has to give it back.
 */
import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { type CatalogPurchase, placeCatalogOrder } from "../catalogCheckout/catalogOrders";
import type { PlainRecord } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { type Backend, startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";
import { letDeviceIn } from "../testing/letDeviceIn";

let backend: Backend;
beforeAll(async () => {
  // Port 0 lets the system pick a free port, so that runs side by side don't collide.
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

/**
 * Two pieces at 5,000 make 10,000; with 4,000 for shipping, the purchase below comes to 14,000.
 */
const soap = { id: "soap", productId: "soap", name: "Jabón", price: 5_000, quantity: 2 };
const purchase = {
  storeId: "s1",
  orderNumber: "QV-7",
  paymentMethod: "Transferencia",
  provider: "transfer",
  items: [soap],
  customer: { name: "Eva Ruiz", phone: "3001234567" },
  deliveryMode: "shipping" as const,
  shippingAmount: 4_000,
};
/**
 * Spread over the purchase, this drops the shipping, so the order comes to 10,000. The fee of 600
 * is the gateway's share and isn't added to what the buyer pays.
 */
const paidOnline = {
  provider: "wompi",
  paymentMethod: "Wompi",
  feeAmount: 600,
  deliveryMode: "pickup" as const,
  shippingAmount: 0,
};

/** Opens a store with five pieces of soap, two of which a buyer has ordered. */
async function openShop(email: string, changes: Partial<CatalogPurchase> = {}) {
  const owner = await connectClient(backend, { email });
  // onTestFinished needs a running test, so openShop can only be called inside one.
  onTestFinished(owner.close);
  const ownerUid = owner.uid;
  // Does all of its work in one database change, with the owner's records and the shared root side
  // by side, and hands back what the work returns.
  const use = <Result>(work: (account: PlainDocuments, root: PlainDocuments) => Result) =>
    backend.database.change((draft) =>
      work(new PlainDocuments(draft, accountDataPath(ownerUid)), new PlainDocuments(draft, "")),
    );
  // Orders of all shops lie together in public_catalog_orders at the root, so the uid in these ids
  // keeps one test's order from replacing another's.
  const sessionId = `session-${ownerUid}`;
  const orderId = `order-${ownerUid}`;
  // The stock has to be there before the order is placed, because placing it takes the two pieces:
  // 5 becomes 3. The changes are spread last, so a test can replace whatever it needs to.
  await use((account, root) => {
    account.set("stores", "s1", { name: "Café Alma" });
    account.set("inventory", "soap", { storeId: "s1", name: "Jabón", price: 5_000, stock: 5 });
    placeCatalogOrder({ root, account }, { ...purchase, ownerUid, sessionId, orderId, ...changes }, "2026-03-05");
  });
  // The decision completes the name of the function. Passing undefined as the device picks the
  // owner, which lets a test change the request alone; fields of the request replace the usual
  // ones.
  const decide = (decision: string, device: Client = owner, request: PlainRecord = {}) =>
    httpsCallable<PlainRecord, { order: PlainRecord }>(
      device.functions,
      `catalogPayment${decision}`,
    )({ ownerUid, storeId: "s1", sessionId, ...request }).then(({ data }) => data.order);
  // Reads both copies of the order, the store's and the one at the root, in the same change as the
  // stock and the books, so they all belong to one moment.
  const look = () =>
    use((account, root) => ({
      stock: account.get("inventory", "soap")?.stock,
      order: account.get("orders", orderId),
      buyerOrder: root.get("public_catalog_orders", orderId),
      sales: list(account, "sales"),
      customers: list(account, "customers"),
      finances: list(account, "finances"),
    }));
  return { ownerUid, orderId, use, decide, look };
}

/**
 * Drops the ids and keeps the records. openShop may use this although it is declared later, since
 * the tests run after the whole module has been evaluated.
 */
const list = (account: PlainDocuments, collection: string) => account.list(collection).map(([, record]) => record);

test("a transfer is sold once, however often and from wherever it is confirmed", async () => {
  const { ownerUid, orderId, decide, look } = await openShop("transfer@quorvi.test");
  const counter = await connectClient(backend, { email: "transfer-counter@quorvi.test" });
  // Lets the counter's device in without a profile; the tests about rights further down give one
  // with permissions.
  await letDeviceIn(backend, { ownerUid, deviceUid: counter.uid, storeId: "s1" });
  // The goods are already off the shelf while the transfer is awaited, but nothing is sold yet.
  expect(await look()).toMatchObject({ stock: 3, sales: [], order: { paymentStatus: "awaiting_manual_transfer" } });

  // Two devices confirm at the same moment, and one asks again afterwards. That covers both a race
  // and a late repetition.
  const answers = await Promise.all([decide("ConfirmTransfer"), decide("ConfirmTransfer", counter)]);
  answers.push(await decide("ConfirmTransfer"));
  const { stock, order, buyerOrder, sales, customers, finances } = await look();
  // Each answer equals the order as it is stored at the end, so the repeated confirmations have
  // changed nothing in it, not even a time or a sale's id.
  expect(answers).toEqual([order, order, order]);
  expect(order).toMatchObject({ status: "pending_shipping", paymentStatus: "paid", saleId: sales[0]?.id });
  expect(buyerOrder).toMatchObject({ status: "processed", inventoryReservationState: "consumed" });
  // Still 3: taking the goods again at confirmation would leave 1. A transfer has no gateway fee,
  // so no expense is written.
  expect({ stock, finances }).toEqual({ stock: 3, finances: [] });
  expect(customers).toMatchObject([{ storeId: "s1", name: "Eva Ruiz", phone: "3001234567", id: order?.customerId }]);
  const sold = { orderId, orderNumber: "QV-7", total: 14_000, items: [soap], customerId: order?.customerId };
  expect(sales).toMatchObject([{ ...sold, paymentMethod: "Transferencia", financeWalletId: "transfer_general" }]);
  // A transfer's sale is dated by its own creation. The sale paid at a gateway in the next test
  // has to carry the day of the order, 2026-03-05, instead.
  expect(sales[0]?.date).toBe(sales[0]?.createdAt);
  // A sale is final here: turning the payment down afterwards must fail rather than return the
  // goods.
  await expect(decide("RejectTransfer")).rejects.toThrow("Este pago ya fue confirmado.");
});

test("of what was paid at a gateway its fee is an expense, and a known buyer stays one customer", async () => {
  const { orderId, use, decide, look } = await openShop("gateway@quorvi.test", paidOnline);
  await use((account) => {
    // She has the buyer's phone but a shorter name, so the phone is what has to lead to her.
    account.set("customers", "eva", { storeId: "s1", name: "Eva", phone: "3001234567" });
    // Written by hand, since no gateway reports a payment in this test.
    account.update("orders", orderId, { paymentStatus: "paid_pending_confirmation" });
  });
  await decide("ConfirmPaidOrder");
  const { stock, order, customers, finances, sales } = await look();
  // An order to be picked up waits for delivery, where the shipped one above waits for shipping.
  expect(order).toMatchObject({ status: "pending_delivery", customerId: "eva", storeConfirmationState: "confirmed" });
  expect({ stock, customerCount: customers.length }).toEqual({ stock: 3, customerCount: 1 });
  // The sale keeps the full 10,000 and the 600 stands as a separate expense in the same wallet,
  // which leaves 9,400. Taking the fee off the sale as well would count it twice.
  expect(sales).toMatchObject([{ total: 10_000, financeWalletId: "card", date: "2026-03-05" }]);
  expect(finances).toMatchObject([
    { type: "expense", amount: 600, walletId: "card", note: "Comisión de pasarela pedido QV-7" },
  ]);
});

test("an order that names another one's payment decides nothing about it", async () => {
  const { orderId, use, decide, look } = await openShop("crafted@quorvi.test");
  const catalogPayment = (await look()).order?.catalogPayment;
  // This order of 500 carries a copy of the other one's payment reference. Its reader would see a
  // small order while the session decides about 14,000.
  await use((account) => account.set("orders", "small", { storeId: "s1", total: 500, catalogPayment }));
  // The request still has the true session, so the refusal comes from comparing the order's id
  // with the one in the session.
  await expect(decide("ConfirmTransfer", undefined, { orderId: "small" })).rejects.toThrow("es de otro pedido");
  expect(await look()).toMatchObject({ sales: [], order: { paymentStatus: "awaiting_manual_transfer" } });
  // Naming the right order is accepted. The other tests leave the id out, which must keep working
  // too.
  expect(await decide("ConfirmTransfer", undefined, { orderId })).toMatchObject({ paymentStatus: "paid" });
});

const phone = "3001234567";

// A case with an id expects that known customer; one without expects a new record. A phone stored
// as a number must match the same digits in text. Where the phone points to eva and the document
// to inés, the document wins. The customer f1 of store s2 has both the form's id and its phone,
// yet must not be used for s1. The id f/1 can't name a record, because a slash separates the parts
// of a document's path.
test.each([
  { buyer: "whom an old record knows by a number", id: "old", customers: { old: { phone: 3001234567 } } },
  { buyer: "who has the document", id: "inés", customers: { eva: { phone }, inés: { document: "52990143" } } },
  { buyer: "who is new, and known to another store alone", customers: { f1: { storeId: "s2", phone } } },
  { buyer: "who is new, and whose page gave them no proper id", formId: "f/1", customers: {} },
])("a paid order makes one customer of somebody $buyer", async ({ buyer, id, formId = "f1", customers }) => {
  // The document has dots here and none in the known record, so the two match only once the
  // punctuation is ignored.
  const customer = { id: formId, name: "Inés Ruiz", phone, document: "52.990.143" };
  // Strips everything but plain letters, digits and underscores from the case's title, which gives
  // each case a usable address and an account of its own.
  const { use, decide, look } = await openShop(`${buyer.replace(/\W/g, "")}@quorvi.test`, { customer });
  await use((account) => {
    // The case's own fields come last, so a storeId of s2 replaces the usual s1.
    for (const [id, known] of Object.entries(customers)) account.set("customers", id, { storeId: "s1", ...known });
  });
  await decide("ConfirmTransfer");
  const { order, customers: kept } = await look();
  if (id) expect(order?.customerId).toBe(id);
  // Counts the customers of all the owner's stores. For the one known in s2 alone, that makes 1 +
  // 1 = 2.
  expect(kept).toHaveLength(Object.keys(customers).length + (id ? 0 : 1));
});

// The order is from 2026-03-05 and the books are closed from 2026-03-06. A gateway payment belongs
// to the order's day, which the closing already covers, so a sale would count it again. A transfer
// becomes a sale when it is confirmed, after the closing, and has to appear.
test.each([
  { paid: "at a gateway", decision: "ConfirmPaidOrder", changes: paidOnline, saleCount: 0 },
  { paid: "by a transfer that nobody had seen yet", decision: "ConfirmTransfer", changes: {}, saleCount: 1 },
])("what was paid $paid before the books were closed counts once", async ({ decision, changes, saleCount }) => {
  const { use, decide, look } = await openShop(`closed-${decision}@quorvi.test`, changes);
  await use((account) => account.update("stores", "s1", { financesClosedAt: "2026-03-06T00:00:00.000Z" }));
  await decide(decision);
  const { order, sales, stock } = await look();
  // With a count of 0 this expects an empty list, with 1 a single sale of whatever content. The
  // stock is 3 either way.
  expect({ stock, sales }).toEqual({ stock: 3, sales: Array(saleCount).fill(expect.anything()) });
  // The order is settled even where no sale was written, so it doesn't keep waiting for an answer.
  expect(order).toMatchObject({ paymentStatus: "paid", storeConfirmationState: "confirmed" });
});

test("a parcel goes where its buyer wrote, also when the store knows them under an older address", async () => {
  const customer = { name: "Eva Ruiz", phone: "3001234567", address: "Calle 9 # 1-20", city: "Cali" };
  const { use, decide, look } = await openShop("moved@quorvi.test", { customer });
  // The shared phone makes this the same person, and the document is known from here alone.
  const known = { storeId: "s1", name: "Eva", phone: "3001234567", document: "52990143" };
  const before = { address: "Carrera 7 # 45-12", neighborhood: "Palermo", city: "Bogotá" };
  await use((account) => account.set("customers", "eva", { ...known, ...before }));
  await decide("ConfirmTransfer");
  const { order, sales, customers } = await look();
  // The document is filled in from the known customer, but the address is taken whole from the
  // buyer. The neighborhood stays empty, because Palermo belongs to the old address and would send
  // the parcel astray.
  const snapshot = { id: "eva", document: "52990143", address: "Calle 9 # 1-20", neighborhood: "", city: "Cali" };
  for (const record of [order, sales[0]]) expect(record).toMatchObject({ customerSnapshot: snapshot });
  // The order doesn't overwrite the address that the store has on record.
  expect(customers).toMatchObject([before]);
});

// The form comes from the daughter's phone and so carries her customer id, luz. Her mother's
// document contradicts that id and leads to a second customer; the daughter's own document
// confirms it. The parcel is for the mother in both cases.
test.each([
  { given: "her own document", document: "41522001", isDaughter: false },
  { given: "the daughter's", document: "52990143", isDaughter: true },
])(
  "who orders for her mother from her own phone, with $given, has it sent to the mother",
  async ({ document, isDaughter }) => {
    const mother = { name: "Rosa Mora", phone: "3105556677", document, address: "Calle 50 # 70-12", city: "Medellín" };
    const { use, decide, look } = await openShop(`mother-${document}@quorvi.test`, {
      customer: { id: "luz", ...mother },
    });
    const daughter = { storeId: "s1", name: "Luz Mora", phone: "3151112233", document: "52990143" };
    await use((account) => account.set("customers", "luz", daughter));
    await decide("ConfirmTransfer");
    const { order, sales, customers } = await look();
    for (const record of [order, sales[0]]) {
      // Name, phone and address must be the mother's even when the order is linked to the
      // daughter's record.
      expect(record).toMatchObject({ customerName: mother.name, customerSnapshot: mother });
    }
    expect(order?.customerId === "luz").toBe(isDaughter);
    expect(customers).toHaveLength(isDaughter ? 1 : 2);
    // Compares the whole record, so a field of the mother's that was added to the daughter's would
    // show.
    expect(customers).toContainEqual(daughter);
  },
);

test.each([
  { decision: "RejectTransfer", paymentStatus: "rejected" },
  { decision: "CancelTransfer", paymentStatus: "cancelled" },
  { decision: "RejectPaidOrder", paymentStatus: "refunded", changes: paidOnline },
])("$decision puts the goods back on the shelf, once", async ({ decision, paymentStatus, changes }) => {
  const { decide, look } = await openShop(`${decision}@quorvi.test`, changes);
  // Both calls run at once. If each returned the two pieces, the stock would end at 7 instead of
  // 5.
  const [first, second] = await Promise.all([decide(decision), decide(decision)]);
  expect(second).toEqual(first);
  const { stock, sales, order, buyerOrder } = await look();
  expect({ stock, sales }).toEqual({ stock: 5, sales: [] });
  expect(order).toMatchObject({ status: "canceled", paymentStatus, cancellationReason: expect.any(String) });
  expect(buyerOrder).toMatchObject({ status: "cancelled", inventoryReservationState: "released" });
  // Only the gateway case brings changes, so their presence tells which confirmation fits the
  // payment.
  const confirmation = changes ? "ConfirmPaidOrder" : "ConfirmTransfer";
  // A refunded payment, too, has to be described as rejected or cancelled.
  await expect(decide(confirmation)).rejects.toThrow(/^Este pago ya fue (rechaz|cancel)ado\./);
});

test("an order that the store cancelled by itself is neither sold nor returned again", async () => {
  const { orderId, use, decide, look } = await openShop("cancelled@quorvi.test");
  await use((account) => {
    // Imitates a cancellation outside the payment functions: the order is closed and its two
    // pieces are back, but the payment is still undecided.
    account.update("orders", orderId, { status: "canceled", cancellationReason: "Se mudó" });
    account.update("inventory", "soap", { stock: 5 });
  });
  await expect(decide("ConfirmTransfer")).rejects.toThrow("Este pedido está anulado y ya no se puede confirmar.");
  // The payment can still be turned down, which closes it. The store's own reason stays, and the
  // stock remains 5, not 7.
  expect(await decide("RejectTransfer")).toMatchObject({ paymentStatus: "rejected", cancellationReason: "Se mudó" });
  expect(await look()).toMatchObject({ stock: 5, sales: [] });
});

test("what was paid for and had sold out is refunded, and nothing returns that was never taken", async () => {
  const { orderId, use, decide, look } = await openShop("sold-out@quorvi.test", paidOnline);
  await use((account, root) => {
    // Marks the reservation as released without touching the stock, so a refund that returned
    // goods regardless would raise 3 to 5.
    root.update("public_catalog_orders", orderId, { inventoryReservationState: "released" });
    account.update("orders", orderId, { status: "stock_unavailable", storeConfirmationState: "stock_unavailable" });
  });
  await expect(decide("ConfirmPaidOrder")).rejects.toThrow("Este pedido no tiene inventario reservado.");
  expect(await decide("RejectPaidOrder")).toMatchObject({ status: "canceled", paymentStatus: "refunded" });
  expect(await look()).toMatchObject({ stock: 3 });
});

test("nobody decides without the right to, about another store's payments, or about one of another kind", async () => {
  const { ownerUid, orderId, decide, look } = await openShop("rights@quorvi.test");
  const cashier = await connectClient(backend, { email: "rights-cashier@quorvi.test" });
  // Can be called again for the same device to give its profile other permissions.
  const letIn = (permissions: string[]) => {
    const profile = { id: "luis", storeId: "s1", role: "sales", permissions };
    return letDeviceIn(backend, { ownerUid, deviceUid: cashier.uid, storeId: "s1", profile });
  };
  // Seeing orders and finances isn't enough to decide about payments.
  await letIn(["orders", "finances"]);
  // The client library puts "functions/" before the code that the backend sends.
  const denied = { code: "functions/permission-denied" };
  await expect(decide("ConfirmTransfer", cashier)).rejects.toMatchObject(denied);
  await expect(decide("ConfirmTransfer", await connectClient(backend))).rejects.toMatchObject(denied);

  const missing = { code: "functions/not-found" };
  // The stranger may decide for their own store and passes that check, so the refusal must come
  // from whose session it is. It reads as not found, which doesn't reveal that the session exists.
  const stranger = await openShop("rights-stranger@quorvi.test");
  await expect(
    stranger.decide("ConfirmTransfer", undefined, { sessionId: `session-${ownerUid}` }),
  ).rejects.toMatchObject(missing);
  for (const request of [{ storeId: "s2" }, { sessionId: "" }]) {
    await expect(decide("ConfirmTransfer", undefined, request)).rejects.toMatchObject(missing);
  }
  // The session exists but is a transfer's, and this function takes gateway payments only.
  await expect(decide("ConfirmPaidOrder")).rejects.toMatchObject(missing);
  // If a till could mark the order as sold, its payment could neither be confirmed nor turned down any more.
  const charge = {
    idempotencyKey: "charge",
    writes: [],
    inventoryDeltas: [],
    buyerOrder: { id: orderId, isReserved: true },
  };
  // Both ways go around the payment functions. The refusal is about the order's state, not about
  // the cashier's rights.
  for (const [name, request] of [
    ["catalogPublicResolveOrderReservation", { orderId, action: "consume" }],
    ["inventoryCommitMutation", charge],
  ] as const) {
    const answer = httpsCallable(cashier.functions, name)({ ownerUid, storeId: "s1", ...request });
    await expect(answer).rejects.toMatchObject({ code: "functions/failed-precondition" });
  }
  expect(await look()).toMatchObject({ stock: 3, sales: [] });

  // The same device succeeds once it has this permission, so the earlier denial was due to the
  // permission alone.
  await letIn(["catalog_payments_manage"]);
  expect(await decide("ConfirmTransfer", cashier)).toMatchObject({ paymentStatus: "paid" });
});

test("its lines cost what the lots that they took did, and only what was on the shelf goes back there", async () => {
  const { ownerUid, use, decide } = await openShop("lots@quorvi.test");
  // Three are ordered with one on the shelf, which is allowed because the cake is made to order.
  const cake = { id: "cake", name: "Torta", price: 40_000, quantity: 3, madeToOrder: true };
  const order = {
    ...purchase,
    ownerUid,
    orderId: "lots",
    sessionId: "lots",
    items: [{ ...soap, productId: "rice" }, cake],
  };
  const { items, stock } = await use((account, root) => {
    account.set("inventory", "cake", { storeId: "s1", name: "Torta", stock: 1, madeToOrder: true });
    // One unit cost 1,000 and the other 3,000, so two units cost 2,000 each on average. The
    // product's own cost of 1,000 would give a wrong line.
    const stockLots = [1_000, 3_000].map((cost) => ({ id: `lot-${cost}`, quantity: 1, remaining: 1, cost }));
    account.set("inventory", "rice", { storeId: "s1", name: "Arroz", cost: 1_000, stock: 2, stockLots });
    placeCatalogOrder({ root, account }, order, "2026-03-05");
    // Read within the same change, right after the order took both units.
    return { items: account.get("orders", "lots")?.items, stock: account.get("inventory", "rice")?.stock };
  });
  expect({ items, stock }).toMatchObject({ items: [{ quantity: 2, cost: 2_000 }, { madeToOrder: true }], stock: 0 });
  // openShop's own session belongs to its soap order, so this one has to be named.
  await decide("RejectTransfer", undefined, { sessionId: "lots" });
  // The rice gets its 2 back. The cake stays at 1, because its three never came off the shelf and
  // returning them would make 4.
  expect(await use((account) => ["rice", "cake"].map((id) => account.get("inventory", id)?.stock))).toEqual([2, 1]);
});

test("two buyers don't get the same last unit", async () => {
  const { ownerUid, use, look } = await openShop("last-unit@quorvi.test");
  // Three pieces are left after the first order, one fewer than this one asks for.
  const next = { ...purchase, ownerUid, orderId: "next", sessionId: "next", items: [{ ...soap, quantity: 4 }] };
  // Not awaited here, so that the expectation below receives the rejection.
  const order = use((account, root) => placeCatalogOrder({ root, account }, next, "2026-03-05"));
  await expect(order).rejects.toThrow("Ya no hay unidades suficientes de Jabón.");
  expect(await look()).toMatchObject({ stock: 3 });
});
