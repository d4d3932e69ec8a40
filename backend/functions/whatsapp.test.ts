/*
 * Follows WhatsApp notices from a change in an order to the message that a played Meta account
 * receives. `openStore` sets up an owner, a store, a connected number and saved preferences, and
 * hands back functions to order, send tests and alter Meta's behaviour. Notices go out after the
 * change that causes them, so results are awaited with `expect.poll`; where nothing should be
 * sent, a later message that does arrive often closes the wait. The tests share one database but
 * open a shop each, and so don't see each other's notices.
 */
import { randomUUID } from "node:crypto";
import { httpsCallable } from "firebase/functions";
import { afterAll, expect, onTestFinished, test } from "vitest";
import type { CheckoutQuoteAnswer, CheckoutStartResult } from "../../src/catalog/storefront/checkout/checkoutRecords";
import { createWhatsappNotificationsClient } from "../../src/integrations/whatsapp/whatsappClient";
import { normalizeWhatsappNotificationPreferences } from "../../src/integrations/whatsapp/whatsappPreferences";
import { placeCatalogOrder } from "../catalogCheckout/catalogOrders";
import { liftStoreDeletion, noteStoreDeleted } from "../deletion/deletedStores";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { startBackend } from "../startBackend";
import { openBuyersShop } from "../testing/buyersShop";
import { connectClient } from "../testing/connectClient";
import { connectSampleNumber } from "../testing/whatsappNumber";
import { savePreferences } from "../whatsapp/connections";
import { NOTICE_TABLE, type Notice } from "../whatsapp/notices";
import { allowQuorvi, findAccount, listMessages, type MetaAccount, saveAccount } from "../whatsapp/played/accounts";

const backend = await startBackend({ port: 0 });
afterAll(() => backend.close());
const { database } = backend;

/**
 * Country code and ten digits, without spaces. Orders give the phone as "300 123 4567", and
 * messages are expected to go to this form of it.
 */
const EVA = "573001234567";
const soap = { id: "soap", productId: "soap", name: "Jabón", price: 5_000, quantity: 1 };
const chooseTemplate = (name: string) => ({ name, languageCode: "es_CO" });
const templates = {
  order_created: chooseTemplate("pedido_recibido"),
  order_paid: chooseTemplate("pago_confirmado"),
  order_ready: chooseTemplate("pedido_listo"),
  order_shipped: chooseTemplate("pedido_enviado"),
  custom_order_status_changed: chooseTemplate("estado_encargo"),
};
/**
 * Switches on each event that has a template, so `enabledEvents` becomes `order_created: true` and
 * so on for the five keys.
 */
const all = {
  enabled: true,
  templates,
  enabledEvents: Object.fromEntries(Object.keys(templates).map((id) => [id, true])),
};

/**
 * Keeps the e-mail addresses and phone numbers of the stores apart. The first store's number ends
 * in 1001, the second's in 1002.
 */
let shopCount = 0;

/** Opens a store with its own number at WhatsApp. */
async function openStore({ preferences = all, store = {} }: { preferences?: object; store?: object } = {}) {
  const owner = await connectClient(backend, { email: `notices-${++shopCount}@quorvi.test` });
  onTestFinished(owner.close);
  const place = { ownerUid: owner.uid, storeId: "s1" };
  // Runs `work` within a single database change, with the owner's documents first and those at the
  // root second, so that what belongs together is saved together.
  const use = <Result>(work: (account: PlainDocuments, root: PlainDocuments) => Result) =>
    database.change((draft) =>
      work(new PlainDocuments(draft, accountDataPath(owner.uid)), new PlainDocuments(draft, "")),
    );
  await use((account) => {
    account.set("stores", "s1", { name: "La Esquina", ...store });
    account.set("inventory", "soap", { storeId: "s1", name: "Jabón", price: 5_000, stock: 50 });
  });
  const client = createWhatsappNotificationsClient({
    functionsInstance: owner.functions,
    callableFactory: httpsCallable,
  });
  // Prepares a sign-up without finishing it. `changes` come last and can falsify a field. A second
  // call in the same test uses the same phone, since `shopCount` hasn't moved.
  const connect = async () => {
    const phone = `57300555${String(1000 + shopCount)}`;
    const signup = await database.change((draft) => allowQuorvi(draft, { name: "La Esquina", phone }));
    const complete = httpsCallable(owner.functions, "whatsappCompleteEmbeddedSignup");
    return { signup, complete: (changes = {}) => complete({ ...place, ...signup, ...changes }) };
  };
  const { signup, complete } = await connect();
  await complete();
  await client.savePreferences({ ...place, preferences: normalizeWhatsappNotificationPreferences(preferences) });
  // Changes how the played Meta treats this number from now on, such as refusing to send or not
  // answering at all.
  const changeMeta = (changes: Partial<MetaAccount>) =>
    database.change((draft) => {
      const account = findAccount(draft, signup.phoneNumberId);
      if (account) saveAccount(draft, { ...account, ...changes });
    });
  const readMessages = () => listMessages(database, signup.phoneNumberId).map(({ to, text }) => `${to} ${text}`);
  const listNotices = () =>
    database.find<Notice>(NOTICE_TABLE, place).map(([, { eventType, status }]) => `${eventType} ${status}`);
  /** Orders a piece of soap for Eva, who may agree to notices. Returns the order's id. */
  const order = async (orderNumber: string, agrees = true, provider = "transfer") => {
    // The owner's uid keeps ids apart between stores that use the same order number. The id also
    // serves as the checkout session's, which tests later approve.
    const orderId = `${owner.uid}-${orderNumber}`;
    await use((account, root) => {
      const buyer = {
        customer: { name: "Eva Ruiz", phone: "300 123 4567" },
        items: [soap],
        deliveryMode: "shipping" as const,
      };
      // A payment through this provider is still open when the order is placed; the distant date
      // keeps it from expiring during a test.
      const payment = { provider, paymentMethod: provider, ...(provider === "wompi" && { expiresAt: "2999-01-01" }) };
      const purchase = { ...place, ...buyer, ...payment, orderId, sessionId: orderId, orderNumber };
      const details = { whatsappNotifications: agrees };
      placeCatalogOrder({ root, account }, { ...purchase, details }, new Date().toISOString());
    });
    return orderId;
  };
  // `eventId` becomes the id of the notice, so sending with the same one again adds no second
  // notice.
  const sendTest = (eventId: string, changes: object = {}) =>
    client.testNotification({
      ...place,
      to: EVA,
      eventType: "order_created",
      testConsentAccepted: true,
      eventId,
      ...changes,
    });
  const getStatus = () => client.getStatus(place);
  // The list starts with the newest notice, so the tests that send several look at the last one
  // here.
  const getLast = async () => (await getStatus()).recentNotifications?.[0];
  return { place, client, use, connect, changeMeta, readMessages, listNotices, order, sendTest, getStatus, getLast };
}

test("customers who agreed hear of each step of their order once", async () => {
  const { place, use, order, readMessages, listNotices } = await openStore();
  const orderId = await order("CAT-1");
  const silentId = await order("CAT-2", false);
  // Agreed to, but not paid yet: no notice of this order is expected, neither now nor at the end.
  await order("CAT-3", true, "wompi");
  await expect.poll(readMessages).toEqual([`${EVA} Recibimos tu pedido CAT-1.`]);

  const change = (fields: object) => use((account) => account.merge("orders", orderId, { ...fields }));
  // A note is no step of the order. Had it caused a notice, there would be three messages after
  // the approval instead of two.
  await change({ orderNote: "Sin bolsa" });
  // Payment shows in the checkout session, not in the order, and still has to lead to a notice.
  await use((_, root) => root.merge("catalog_checkout_sessions", orderId, { status: "approved" }));
  await expect.poll(readMessages).toHaveLength(2);
  await change({ status: "shipped", shippedAt: "2026-03-06" });
  await expect.poll(readMessages).toHaveLength(3);
  // No event exists for a delivery, and `shippedAt` is the same as before, so the buyer must not
  // hear of the shipment again.
  await change({ status: "delivered", shippedAt: "2026-03-06" });
  await use((account) => account.merge("orders", silentId, { status: "shipped", shippedAt: "2026-03-06" }));
  await expect
    .poll(() => readMessages().sort())
    .toEqual([
      `${EVA} Confirmamos el pago de tu pedido CAT-1.`,
      `${EVA} Recibimos tu pedido CAT-1.`,
      `${EVA} Tu pedido CAT-1 va en camino.`,
    ]);
  await expect
    .poll(listNotices)
    .toEqual(["order_created", "order_paid", "order_shipped"].map((id) => `${id} delivered`));
  // Counts the records too: the silent order and the unpaid one haven't left even an unsent
  // notice.
  expect(database.find(NOTICE_TABLE, place)).toHaveLength(3);
});

test("a buyer agrees while they order, and may change their mind until it is sent", async () => {
  const email = "agreeing-buyer@quorvi.test";
  const shop = await openBuyersShop(backend, { email, products: { soap: { name: "Jabón", price: 5_000, stock: 9 } } });
  const phoneNumberId = await database.change((draft) => {
    savePreferences(draft, shop.place, normalizeWhatsappNotificationPreferences(all));
    return connectSampleNumber(draft, database.secrets, shop.place, "573005559999");
  });
  const cart = { items: [{ productId: "soap", quantity: 1, catalogMode: "retail" }], delivery: { mode: "pickup" } };
  // The quote comes first because checkout needs the id of a payment method that it offers.
  const { methods } = await shop.ask<CheckoutQuoteAnswer>("catalogCheckoutQuote", cart);
  const methodId = methods.find(({ provider }) => provider === "transfer")?.id;
  const customer = { id: "f1", name: "Eva Ruiz", phone: "300 123 4567", document: "52.418.830", answers: [] };
  // While `idempotencyKey` stays the same, a repeated checkout is the same order; a new key begins
  // another one.
  const secrets = { idempotencyKey: randomUUID(), trackingAccessToken: "5e".repeat(32), returnUrl: "" };
  const order = (whatsappNotifications: boolean, changes: object = {}) =>
    shop.ask<CheckoutStartResult>("catalogCheckoutStart", {
      ...cart,
      ...secrets,
      methodId,
      customer,
      notificationConsent: { whatsappNotifications },
      ...changes,
    });
  const readMessages = () =>
    listMessages(database, phoneNumberId)
      .map(({ to }) => to)
      .sort();
  const { session } = await order(true);
  await expect.poll(readMessages).toEqual([EVA]);
  // Same key, same session, but the consent is now withdrawn. The first notice has already gone
  // out and stays.
  expect((await order(false)).session.id).toBe(session.id);
  // This payment would bring Eva a second message if her first answer still counted.
  await shop.change((_, root) => root.merge("catalog_checkout_sessions", session.id, { status: "approved" }));
  // A new order by another buyer, who agrees. The expected list has this number once and Eva's
  // still once.
  await order(true, { idempotencyKey: randomUUID(), customer: { ...customer, phone: "311 999 8877" } });
  await expect.poll(readMessages).toEqual([EVA, "573119998877"]);
});

test("what a shop makes to order is followed step by step, once a till has taken it on", async () => {
  const { use, changeMeta, order, readMessages } = await openStore();
  const approved = { name: "estado_encargo", languageCode: "es_CO", status: "APPROVED", bodyParameterCount: 2 };
  // Leaves one template in Meta's account, with places for the order's number and its state. Eva's
  // messages at the end hold no notice that the order was received.
  await changeMeta({ templates: [{ ...approved, body: "{{1}}: {{2}}" }] });
  const orderId = await order("CAT-1", true, "cashondelivery");
  const work = (statusId: string) => ({ storeId: "s1", status: "pending", customOrder: { enabled: true, statusId } });
  // The sale at the till and the catalog order point at each other and are saved in one change.
  // The buyer is told the catalog's number, CAT-1, and not VTA-9, which they have never seen.
  await use((account, root) => {
    account.set("orders", `${orderId}-sold`, { ...work("created"), orderNumber: "VTA-9", catalogOrderId: orderId });
    root.merge("public_catalog_orders", orderId, { status: "processed", quorviOrderId: `${orderId}-sold` });
  });
  // Goes back and then forward again. Each state is told once, so the second `production` adds
  // nothing, and neither does `created`.
  for (const step of ["production", "created", "production"]) {
    await use((account) => account.merge("orders", `${orderId}-sold`, work(step)));
  }
  await expect.poll(readMessages).toEqual([`${EVA} CAT-1: En produccion`]);
});

test.each([
  { what: "sending is off", preferences: { ...all, enabled: false } },
  { what: "the event is off", preferences: { ...all, enabledEvents: { order_paid: true } } },
  { what: "the event has no text", preferences: { ...all, templates: {} } },
  { what: "the store is deleted", preferences: all, isDeleted: true },
])("nobody is written to where $what", async ({ preferences, isDeleted }) => {
  const { place, order, readMessages, sendTest, use, client } = await openStore({ preferences });
  // The deletion stands just while the order is placed. It is lifted afterwards so that the store
  // can send the test message below.
  if (isDeleted) await database.change((draft) => noteStoreDeleted(draft, place));
  const orderId = await order("CAT-1");
  if (isDeleted) await database.change((draft) => liftStoreDeletion(draft, place));
  await client.savePreferences({ ...place, preferences: normalizeWhatsappNotificationPreferences(all) });
  // With everything switched on by now, an unrelated change to the order must not bring up the
  // notice that was held back.
  await use((account) => account.merge("orders", orderId, { orderNote: "Después" }));
  // Marks the end of the wait: when this message is there and is alone, the order's own notice
  // hasn't been sent.
  await sendTest("last");
  await expect.poll(readMessages).toEqual([`${EVA} Recibimos tu pedido PRUEBA.`]);
});

test("a notice that Meta refuses fails, and goes out when it is sent again", async () => {
  const { place, client, changeMeta, readMessages, sendTest, getLast } = await openStore();
  await changeMeta({ canPay: false });
  await sendTest("once");
  // Repeats the id, so there is still one notice with one attempt, not two.
  await sendTest("once");
  const problem = "La cuenta de WhatsApp Business no tiene un medio de pago en Meta.";
  await expect
    .poll(getLast)
    .toEqual({ id: "once", eventType: "order_created", status: "failed", attempts: 1, problem });
  await changeMeta({ canPay: true });
  // Two retries at the same moment, as from a double click, may add one attempt between them:
  // `attempts` goes from 1 to 2, and one message arrives.
  await Promise.all([1, 2].map(() => client.retryNotification({ ...place, outboxId: "once" })));
  await expect.poll(getLast).toMatchObject({ status: "delivered", attempts: 2, problem: "" });
  expect(readMessages()).toHaveLength(1);
  // A notice that has arrived stays as it is when somebody asks for it again.
  await client.retryNotification({ ...place, outboxId: "once" });
  expect(await getLast()).toMatchObject({ status: "delivered" });
  await expect(client.retryNotification({ ...place, outboxId: "never" })).rejects.toThrow("ya no existe");
});

test("a notice that failed isn't sent after newer ones of its order", async () => {
  const { place, client, use, changeMeta, order, readMessages, listNotices } = await openStore();
  await changeMeta({ canPay: false });
  const orderId = await order("CAT-1");
  await expect.poll(listNotices).toEqual(["order_created failed"]);
  await changeMeta({ canPay: true });
  await use((account) => account.merge("orders", orderId, { status: "shipped", shippedAt: "2026-03-06" }));
  await expect.poll(readMessages).toHaveLength(1);
  // The notice of an order takes its id from the order and the event. The shipment has been told
  // since, so this one ends as `skipped` instead of arriving late.
  await client.retryNotification({ ...place, outboxId: `${orderId}_order_created` });
  await expect.poll(listNotices).toContain("order_created skipped");
  expect(readMessages()).toEqual([`${EVA} Tu pedido CAT-1 va en camino.`]);
});

test("while Meta doesn't answer a notice waits, and the number stays connected", async () => {
  const { place, client, changeMeta, readMessages, sendTest, getLast } = await openStore();
  // No answer is different from a refusal: the notice is `retrying` rather than `failed`.
  await changeMeta({ isCutOff: true });
  await sendTest("waiting");
  await expect.poll(getLast).toMatchObject({ status: "retrying" });
  // Disconnecting needs an answer from Meta. Without one it fails, and the number remains usable
  // for the delivery below.
  await expect(client.disconnect(place)).rejects.toThrow(/^Meta no responde/);
  await changeMeta({ isCutOff: false });
  // Nobody asks for a retry here; the backend sends the waiting notice by itself once Meta
  // answers.
  await expect.poll(getLast).toMatchObject({ status: "delivered" });
  expect(readMessages()).toHaveLength(1);
});

// The limit by recipient leaves room for another number; the other two count the store as a whole.
// A daily limit ends the notice as `rate_limited`, while the limit by minute leaves it `queued`.
test.each([
  { limits: { perRecipientPerDay: 1 }, second: "rate_limited", reachesOthers: true },
  { limits: { perDay: 1 }, second: "rate_limited", reachesOthers: false },
  // The notice is sent in the next minute.
  { limits: { perMinute: 1 }, second: "queued", reachesOthers: false },
])("a second notice within $limits is $second", async ({ limits, second, reachesOthers }) => {
  const { sendTest, getLast, readMessages } = await openStore({ preferences: { ...all, limits } });
  await sendTest("first");
  await expect.poll(readMessages).toHaveLength(1);
  await sendTest("second");
  // No attempts means that the notice was held back before it was handed to Meta.
  await expect.poll(getLast).toMatchObject({ id: "second", status: second, attempts: 0 });
  await sendTest("other", { to: "573009999999" });
  await expect.poll(getLast).toMatchObject({ id: "other", status: reachesOthers ? "delivered" : second });
  expect(readMessages()).toHaveLength(reachesOthers ? 2 : 1);
});

test("a number is connected by its own code alone, and once", async () => {
  const { place, client, connect, changeMeta, sendTest, getStatus } = await openStore();
  // A second sign-up for a number that `openStore` has already connected.
  const { complete } = await connect();
  const refused = "Meta no reconoce esta autorización. Conecta la cuenta otra vez.";
  await expect(complete({ phoneNumberId: "another" })).rejects.toThrow(refused);
  // The failed try with another number's id hasn't used up the code, but this success does, so the
  // next call is refused.
  await complete();
  await expect(complete()).rejects.toThrow(refused);
  // What the client gets to see must not carry the token, open or sealed. The quotation mark in
  // the pattern lets `tokenVerified` pass.
  expect(JSON.stringify(await getStatus())).not.toMatch(/sealed|token"/);

  // Meta forgets the tokens it has given out, so the stored one stops working, and the check has
  // to record that on the connection.
  await changeMeta({ tokenMarks: [] });
  await expect(client.verifyConnection(place)).rejects.toThrow(/^Meta ya no reconoce/);
  expect(await getStatus()).toMatchObject({ connection: { status: "action_required", tokenVerified: false } });
  // Works although Meta no longer knows the token, unlike when Meta doesn't answer. The
  // preferences outlast the connection; the list of notices is empty.
  await client.disconnect(place);
  expect(await getStatus()).toMatchObject({
    connection: { status: "disconnected" },
    preferences: { enabled: true },
    recentNotifications: [],
  });
  await expect(sendTest("late")).rejects.toThrow("no tiene conectada");
});

test("a test goes to a number that somebody answers for, of an event that is saved", async () => {
  const { sendTest } = await openStore({ store: { businessType: "restaurant", restaurant: { enabled: true } } });
  await expect(sendTest("a", { testConsentAccepted: false })).rejects.toThrow("Confirma");
  await expect(sendTest("b", { to: "3001" })).rejects.toThrow("indicativo");
  // `all` switches this event on and gives it a template, yet in a store set up as a restaurant it
  // counts as not active.
  await expect(sendTest("c", { eventType: "custom_order_status_changed" })).rejects.toThrow("Activa este evento");
});
