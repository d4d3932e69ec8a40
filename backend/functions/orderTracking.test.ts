/*
 * Checks what a buyer can read about a catalog order over HTTP, either by showing the secret that
 * belongs to it or by searching for a number, a telephone or a document. openShop gives each test
 * a catalog, an owner and an order of its own on one shared backend, so that neither data nor the
 * count of search attempts carries over. The tests then change documents directly, as a till, a
 * store or a carrier would, and read the order again.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { TrackedOrder } from "../../src/catalog/storefront/tracking/trackedOrder";
import { localFunctionsPath } from "../../src/core/settings/localProject";
import { type CatalogPurchase, placeCatalogOrder } from "../catalogCheckout/catalogOrders";
import { hashTrackingToken, SESSION_COLLECTION } from "../catalogCheckout/checkoutSessions";
import { settlePayment } from "../catalogCheckout/gatewayPayments";
import { REMOVE_FIELD } from "../fieldChanges";
import type { PlainRecord } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { type Backend, startBackend } from "../startBackend";

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

const accessToken = "5e".repeat(32);
/**
 * Two pieces at 5,000 plus 4,000 for shipping make the total of 14,000 that the tests expect.
 */
const soap = { id: "soap", productId: "soap", name: "Jabón", variantName: "Rosa", price: 5_000, quantity: 2 };
const purchase = {
  storeId: "s1",
  provider: "transfer",
  paymentMethod: "Transferencia",
  deliveryMode: "shipping" as const,
  customer: {
    name: "Eva Ruiz",
    phone: "3001234567",
    document: "52.990.143",
    email: "eva@correo.co",
    address: "Calle 9 # 3-21",
    city: "Cali",
  },
  items: [soap],
  shippingAmount: 4_000,
  trackingTokenHash: hashTrackingToken(accessToken),
};

let shopCount = 0;

/** Opens a store with a public catalog, where Eva has ordered two pieces of soap. */
async function openShop(changes: Partial<CatalogPurchase> = {}) {
  const ownerUid = `owner-${++shopCount}`;
  const catalogId = `sol-${ownerUid}`;
  // The first shop gets CAT-260305-AB1D. The sessionId returned to the test is the one made here,
  // even when the changes put an empty one in the order.
  const [orderId, sessionId, orderNumber] = [`o-${ownerUid}`, `s-${ownerUid}`, `CAT-260305-AB${shopCount}D`];
  // Runs the work in a single database change, with the owner's account and the root collections
  // side by side, because an order has documents in both.
  const use = <Result>(work: (places: { account: PlainDocuments; root: PlainDocuments }) => Result) =>
    backend.database.change((draft) =>
      work({
        account: new PlainDocuments(draft, accountDataPath(ownerUid)),
        root: new PlainDocuments(draft, ""),
      }),
    );
  await use(({ account, root }) => {
    root.set("public_catalogs", catalogId, { ownerUid, storeId: "s1" });
    account.set("inventory", "soap", { storeId: "s1", name: "Jabón", price: 5_000, stock: 5 });
    const order = { ...purchase, ownerUid, orderId, sessionId, orderNumber, ...changes };
    placeCatalogOrder({ root, account }, order, "2026-03-05T15:00:00.000Z");
  });
  // The catalog is this shop's unless the request brings its own, which is how a test asks in
  // another catalog. An error in the answer is thrown, so that a refusal can be expected with
  // rejects.
  const call = async (name: string, request: PlainRecord) => {
    const answer = await fetch(`${backend.url}${localFunctionsPath}/catalogOrderTracking${name}`, {
      method: "POST",
      body: JSON.stringify({ data: { catalogId, ...request } }),
    });
    const { result, error } = await answer.json();
    if (error) throw new Error(error.message);
    return result as { orders: TrackedOrder[]; validSessionIds: string[] };
  };
  // Without arguments this is the rightful buyer; a test overrides a field of the reference or of
  // the request to ask as somebody else.
  const remember = (reference: PlainRecord = {}, request: PlainRecord = {}) =>
    call("Remembered", { references: [{ sessionId, accessToken, ...reference }], ...request });
  const search = async (query: string, request: PlainRecord = {}) =>
    (await call("Search", { query, ...request })).orders;
  return { catalogId, orderId, sessionId, orderNumber, use, remember, search };
}

test("whoever shows the order's secret sees all of it, and nobody else any of it", async () => {
  const { sessionId, orderNumber, remember } = await openShop();
  const { orders, validSessionIds } = await remember();
  expect(validSessionIds).toEqual([sessionId]);
  expect(orders).toMatchObject([
    { sessionId, orderNumber, address: "Calle 9 # 3-21, Cali", addressProtected: false, total: 14_000 },
  ]);
  const elsewhere = await openShop();
  const nothing = { orders: [], validSessionIds: [] };
  // A wrong secret, an empty one and another catalog get the same empty answer, with no hint that
  // the session exists.
  expect(await remember({ accessToken: "00".repeat(32) })).toEqual(nothing);
  expect(await remember({ accessToken: "" })).toEqual(nothing);
  expect(await remember({}, { catalogId: elsewhere.catalogId })).toEqual(nothing);
});

test("an order is found by its whole number, document or telephone, and says nothing of its buyer", async () => {
  const { catalogId, orderId, sessionId, orderNumber, search } = await openShop();
  // Case, separators and the country code don't matter: 52990143 finds the document that was given
  // as 52.990.143.
  for (const query of [orderNumber, orderNumber.toLowerCase().replaceAll("-", " "), "52990143", "+57 300 123 4567"]) {
    const found = await search(query);
    expect(found).toMatchObject([{ id: orderId, sessionId: "", address: "", addressProtected: true, guideNumber: "" }]);
    // Looks through the whole answer and not just the fields named above, since a personal detail
    // could turn up in any of them.
    expect(JSON.stringify(found)).not.toMatch(new RegExp(`Calle|Cali|300|5299|Eva|correo|${sessionId}`));
  }
  // Parts don't count: the telephone lacks its tenth digit and the document its eighth. A name or
  // an email finds nothing even when it is complete.
  for (const query of ["CAT-260305", "300123456", "5299014", "Eva Ruiz", "eva@correo.co", "CAT-"]) {
    expect(await search(query)).toEqual([]);
  }
  // This buyer has an empty telephone and no document. Queries that hold nothing to search by must
  // not match such blanks.
  const undocumented = await openShop({ customer: { name: "Eva Ruiz", phone: "" } });
  for (const query of ["-----", "ñ ñ ñ", "¿?¿?¿?"]) expect(await undocumented.search(query)).toEqual([]);
  const own = { references: [{ sessionId, accessToken }] };
  expect(await search("3001234567", own)).toMatchObject([{ sessionId, address: "Calle 9 # 3-21, Cali" }]);
  const elsewhere = await openShop({ customer: { name: "Ana", phone: "3109876543" } });
  expect(await elsewhere.search(orderNumber)).toEqual([]);
  expect(await elsewhere.search("3109876543", { catalogId })).toEqual([]);
});

test("once a till has charged the order, it is also found by the number on the receipt", async () => {
  const { orderId, orderNumber, use, search } = await openShop(talkedOver);
  const sold = { status: "processed", orderNumber: "QV-260306-ZZ9X", quorviSaleId: "sale-1" };
  await use(({ root }) => root.update("public_catalog_orders", orderId, sold));
  // The buyer's first number keeps working and stays the one shown, although the till has
  // overwritten orderNumber.
  for (const query of ["QV-260306-ZZ9X", "qv 260306 zz9x", orderNumber]) {
    expect(await search(query)).toMatchObject([{ id: orderId, orderNumber }]);
  }
  expect(await search("QV-260306")).toEqual([]);
});

test("an order that was kept without its search keys is found by what its buyer's page wrote", async () => {
  const { orderId, orderNumber, use, search } = await openShop();
  // Takes away the prepared keys, which leaves the order number and the customer's details to be
  // matched. The document is now kept without dots while the query has them, so the comparison
  // can't be literal.
  await use(({ root }) =>
    root.update("public_catalog_orders", orderId, {
      searchKeys: REMOVE_FIELD,
      buyerOrderNumber: REMOVE_FIELD,
      "customerSnapshot.document": "52990143",
    }),
  );
  for (const query of [orderNumber.replaceAll("-", " ").toLowerCase(), "52.990.143", "+57 300 123 4567"]) {
    expect(await search(query)).toMatchObject([{ id: orderId }]);
  }
});

test("only who knows the order's number reads the parcel's, and nobody gets it by a telephone or a document", async () => {
  const { orderId, sessionId, orderNumber, use, search } = await openShop();
  const envios99 = { provider: "99envios", guideNumber: "240007", carrierName: "Interrapidisimo" };
  await use(({ account }) => account.update("orders", orderId, { shipping: { enabled: true, envios99 } }));
  expect(await search(orderNumber)).toMatchObject([{ orderNumber, guideNumber: "240007" }]);
  // A telephone or a document proves less than the order's number does, so the end of that number
  // is masked and the guide is left out.
  for (const query of ["3001234567", "52990143"]) {
    const [found] = await search(query);
    expect(found).toMatchObject({ id: orderId, orderNumber: "CAT-260305-••••", guideNumber: "" });
    // The masked number must not work as a query, or a telephone would lead to the guide in two
    // steps.
    expect(await search(found?.orderNumber ?? "")).toEqual([]);
    const own = { references: [{ sessionId, accessToken }] };
    expect(await search(query, own)).toMatchObject([{ orderNumber, guideNumber: "240007" }]);
  }
});

test("nobody can go through telephone numbers, and other catalogs don't suffer from whoever tries", async () => {
  const { search } = await openShop();
  // Adding 10 keeps two digits at the end, so the queries run from 3001230010 to 3001230029, all
  // ten digits long. These twenty pass, and the next is refused although it is the right number.
  for (let number = 0; number < 20; number++) await search(`30012300${number + 10}`);
  await expect(search("3001234567")).rejects.toThrow("Demasiados intentos");
  expect(await (await openShop()).search("3001234567")).toHaveLength(1);
});

type Places = { account: PlainDocuments; root: PlainDocuments; orderId: string; sessionId: string };

const atDoor = { provider: "cashondelivery" };
/**
 * The deadline lies a century ahead, so that the payment still counts as pending whenever the test
 * runs. The same provider without expiresAt gives an order that is already paid, as the table
 * below shows.
 */
const gateway = { provider: "wompi", expiresAt: "2126-03-05T15:30:00.000Z" };
/**
 * With no session in the order there is nothing to remember it by, so the tests that use this
 * search by number.
 */
const talkedOver = { provider: "", sessionId: "" };
const sentAt = "2026-03-06T09:00:00.000Z";

/**
 * Returns a function, so that a table row can describe a change before its shop exists. This one
 * writes to the order in the owner's account, the next one to the public order of the same id.
 */
const changeOrder = (changes: PlainRecord) => (places: Places) =>
  places.account.update("orders", places.orderId, changes);
const changeBuyerOrder = (changes: PlainRecord) => (places: Places) =>
  places.root.update("public_catalog_orders", places.orderId, changes);

// The second column joins the ids of the completed steps in the order of the timeline. Orders paid
// at a gateway have a paid step, which those paid at the door don't; an order that is called off
// closes with ended instead of going on to confirmed.
test.each<[status: string, done: string, changes: object, happens?: (places: Places) => void]>([
  ["pending_transfer", "received", {}],
  ["pending_payment", "received", gateway],
  ["pending_confirmation", "received", atDoor],
  ["pending_confirmation", "received", talkedOver],
  ["pending_confirmation", "received paid", { provider: "wompi" }],
  ["confirmed", "received confirmed", atDoor, changeBuyerOrder({ status: "processed", processedAt: sentAt })],
  ["delivered", "received confirmed shipped delivered", talkedOver, soldAtTill],
  ["canceled", "received ended", talkedOver, voidedAtTill],
  ["canceled", "received ended", talkedOver, changeBuyerOrder({ status: "cancelled" })],
  ["canceled", "received paid ended", { provider: "wompi" }, changeOrder({ status: "canceled" })],
  ["stock_unavailable", "received paid ended", { provider: "wompi" }, changeOrder({ status: "stock_unavailable" })],
  ["repeated", "received paid ended", { provider: "wompi" }, changeOrder({ status: "repeated" })],
  [
    "shipped",
    "received paid confirmed shipped",
    { provider: "wompi" },
    changeOrder({ status: "shipped", shippedAt: sentAt }),
  ],
  [
    "delivered",
    "received paid confirmed shipped delivered",
    { provider: "wompi" },
    changeOrder({ status: "delivered" }),
  ],
])("an order that is %s has passed: %s", async (status, done, changes, happens) => {
  const { orderId, sessionId, orderNumber, use, search } = await openShop(changes);
  await use((places) => happens?.({ ...places, orderId, sessionId }));
  const [order] = await search(orderNumber);
  // Orders that are repeated or out of stock also show the ended step, yet they aren't terminal.
  const isOver = ["canceled", "delivered"].includes(status);
  expect(order).toMatchObject({ statusId: status, terminal: isOver });
  const passed = order?.timeline.filter(({ complete }) => complete).map(({ id }) => id);
  expect(passed?.join(" ")).toBe(done);
  expect(order?.timeline.filter(({ current }) => current)).toHaveLength(1);
});

/**
 * The table above can use this because function declarations are hoisted. It creates no sale
 * document: for an order without a provider, the link to a sale is enough to read as delivered.
 */
function soldAtTill(places: Places): void {
  // The till gives the sale a number of its own.
  changeBuyerOrder({ status: "processed", orderNumber: "QV-1", quorviSaleId: "sale-1" })(places);
}

function voidedAtTill(places: Places): void {
  soldAtTill(places);
  // The buyer's order itself stays processed; the cancellation is read from the sale that it
  // names.
  places.account.set("sales", "sale-1", { storeId: "s1", status: "canceled", canceledAt: sentAt });
}

// In the third row 5,000 of the 14,000 went back, so the 9,000 left in the order's total is what
// the buyer reads. A transfer without a saleId was not confirmed and counts as 0.
test.each<[what: string, paidAmount: number, changes: Partial<CatalogPurchase>, order: PlainRecord]>([
  ["a transfer that the store had confirmed", 14_000, {}, { saleId: "sale" }],
  ["a transfer that nobody had seen", 0, {}, {}],
  ["a transfer of which a part was given back", 9_000, {}, { saleId: "sale", total: 9_000 }],
  ["at a gateway", 14_000, { provider: "wompi" }, { saleId: "sale" }],
])("who has paid by %s reads how much, once the store cancels the order: %i", async (_, paidAmount, changes, order) => {
  const { orderId, sessionId, use, remember } = await openShop(changes);
  await use(({ account, root }) => {
    if (order.saleId) root.update(SESSION_COLLECTION, sessionId, { status: "approved", storeDecision: "confirm" });
    account.update("orders", orderId, { ...order, status: "canceled" });
  });
  expect((await remember()).orders).toMatchObject([{ statusLabel: "Cancelado", paidAmount }]);
});

test("what a till was paid for a buyer's order is named too, and nothing while the order goes on", async () => {
  const { orderId, use, remember } = await openShop(atDoor);
  const sold = { storeId: "s1", status: "pending_shipping", paymentStatus: "paid", saleId: "sale", total: 9_000 };
  await use(({ account, root }) => {
    account.set("orders", "sold", sold);
    root.update("public_catalog_orders", orderId, { status: "processed", quorviOrderId: "sold" });
  });
  // The till's order is already marked as paid, but the amount reads 0 until it is cancelled.
  // After that it is the 9,000 of the till's order and not the 14,000 that the buyer first
  // ordered.
  expect((await remember()).orders).toMatchObject([{ statusLabel: "En preparación", paidAmount: 0 }]);
  await use(({ account }) => account.update("orders", "sold", { status: "canceled" }));
  expect((await remember()).orders).toMatchObject([{ statusLabel: "Cancelado", paidAmount: 9_000 }]);
});

test("a parcel that its carrier has brought is the buyer's, though the store never says so", async () => {
  const { orderId, use, remember } = await openShop(atDoor);
  const envios99 = { provider: "99envios", guideNumber: "77", status: "in_transit" };
  const sent = { storeId: "s1", status: "shipped", shippedAt: "2026-03-05", saleId: "sale", shipping: { envios99 } };
  await use(({ account, root }) => {
    account.set("orders", "sent", sent);
    root.update("public_catalog_orders", orderId, { status: "processed", quorviOrderId: "sent" });
  });
  expect((await remember()).orders).toMatchObject([{ statusLabel: "Enviado" }]);
  // The store's own status stays shipped; what changes is the carrier's, and that alone turns the
  // label to delivered.
  const shipping = { envios99: { ...envios99, status: "delivered" } };
  await use(({ account }) => account.update("orders", "sent", { shipping }));
  expect((await remember()).orders).toMatchObject([{ statusLabel: "Entregado" }]);
});

test.each([
  { days: 1, statusLabel: "En preparación" },
  { days: 8, statusLabel: "Entregado" },
])(
  "a paid cake that nobody marks, $days days after it was baked, reads $statusLabel",
  async ({ days, statusLabel }) => {
    const { orderId, use, remember } = await openShop(atDoor);
    // Counted back from the present clock, since the label depends on the order's age: after 1 day
    // it is still in preparation, after 8 it is taken as delivered. The limit lies somewhere
    // between the two.
    const completedAt = new Date(Date.now() - days * 86_400_000).toISOString();
    const customOrder = { enabled: true, isCompleted: true, completedAt };
    await use(({ account, root }) => {
      account.set("orders", "cake", {
        storeId: "s1",
        status: "pending",
        paymentStatus: "paid",
        saleId: "sale",
        customOrder,
      });
      root.update("public_catalog_orders", orderId, { status: "processed", quorviOrderId: "cake" });
    });
    expect((await remember()).orders).toMatchObject([{ statusLabel }]);
  },
);

test("what a till changed while it charged an order, its buyer reads too", async () => {
  const { orderId, orderNumber, use, search } = await openShop(talkedOver);
  await use((places) => {
    soldAtTill({ ...places, orderId, sessionId: "" });
    // The sale prevails over the order: one piece instead of two, and a total of 4,500 that is the
    // sale's own and not 1 × 5,000.
    places.account.set("sales", "sale-1", { storeId: "s1", total: 4_500, items: [{ ...soap, quantity: 1 }] });
  });
  const [order] = await search(orderNumber);
  expect(order).toMatchObject({ statusId: "delivered", total: 4_500, items: [{ name: "Jabón", quantity: 1 }] });
});

test("whoever names another store's order as the buyer's reads nothing of it", async () => {
  const { orderId, use, remember } = await openShop(atDoor);
  await use(({ account, root }) => {
    // This order belongs to store s2, so the link to it must be ignored, and the buyer goes on
    // reading their own order with its 14,000.
    account.set("orders", "elsewhere", { storeId: "s2", total: 70_000, items: [{ name: "Anillo" }] });
    root.update("public_catalog_orders", orderId, { quorviOrderId: "elsewhere" });
  });
  expect((await remember()).orders).toMatchObject([{ total: 14_000, items: [{ name: "Jabón" }] }]);
});

test("a buyer who pays at the door follows the parcel once a till has charged the order", async () => {
  const { orderId, use, remember } = await openShop(atDoor);
  const envios99 = { provider: "99envios", guideNumber: "240007", carrierName: "Envia" };
  const { customer: customerSnapshot } = purchase;
  // Goods priced by weight carry a quantity of 1; the buyer should read the 0.8 of weightQuantity,
  // together with its unit.
  const weighing = { weightPricingEnabled: true, weightPricingUnit: "kg", weightQuantity: 0.8, quantity: 1 };
  const items = [{ name: "Queso", ...weighing }];
  await use(({ account, root }) => {
    const shipping = { enabled: true, amount: 4_000, envios99 };
    account.set("orders", "sold", { storeId: "s1", status: "pending_shipping", customerSnapshot, items, shipping });
    root.update("public_catalog_orders", orderId, { status: "processed", quorviOrderId: "sold" });
  });
  const [order] = (await remember()).orders;
  expect(order).toMatchObject({ deliveryMode: "shipping", address: "Calle 9 # 3-21, Cali", guideNumber: "240007" });
  expect(order?.items).toMatchObject([{ name: "Queso", quantity: 0.8, unit: "kg" }]);
  // There is no paid step, since an order of this kind is paid at the door.
  expect(order?.timeline.map(({ id }) => id)).toEqual(["received", "confirmed", "shipped", "delivered"]);
});

test("nobody reads where a customer lives by ordering with their telephone", async () => {
  const { phone } = purchase.customer;
  // This buyer gives Eva's telephone but no address, and holds a valid secret for the order. The
  // order can be read, then, and it is the address that has to be withheld.
  const stranger = await openShop({ deliveryMode: "pickup", customer: { name: "Luis", phone } });
  // The till recognises the customer by phone, and sends the parcel to that customer's address.
  const sold = { customerSnapshot: purchase.customer, shipping: { enabled: true, amount: 4_000 } };
  await stranger.use(({ account }) => account.update("orders", stranger.orderId, sold));
  const { orders } = await stranger.remember();
  expect(orders).toMatchObject([{ deliveryMode: "shipping", address: "" }]);
  expect(JSON.stringify(orders)).not.toMatch(/Calle|Cali/);
});

test("the guide that the store made can be read, and a payment that ran out says so", async () => {
  // The buyer wanted to pick up the order, but the store sends it.
  const sent = await openShop({ deliveryMode: "pickup" });
  const envios99 = { provider: "99envios", guideNumber: "240007", carrierName: "Interrapidisimo" };
  await sent.use(({ account }) => account.update("orders", sent.orderId, { shipping: { enabled: true, envios99 } }));
  expect((await sent.remember()).orders).toMatchObject([{ guideNumber: "240007", carrierName: "Interrapidisimo" }]);

  const unpaid = await openShop(gateway);
  // The outcome is passed in because expiresAt lies far in the future and wouldn't run out during
  // the test.
  await backend.database.change((draft) =>
    settlePayment(draft, { sessionId: unpaid.sessionId, outcome: "expired" }, sentAt),
  );
  expect((await unpaid.remember()).orders).toMatchObject([{ statusId: "unpaid", terminal: true, paymentState: "" }]);
  // Without its session the same secret opens nothing, although the order itself isn't deleted.
  await unpaid.use(({ root }) => root.delete(SESSION_COLLECTION, unpaid.sessionId));
  expect(await unpaid.remember()).toEqual({ orders: [], validSessionIds: [] });
});
