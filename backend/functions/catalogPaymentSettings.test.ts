/*
 * Exercises the payment settings functions over HTTP the way a store's page does, with a signed-in
 * client against a backend that is started once for all tests. Each test opens a shop under an
 * email of its own, so the tests share the backend but not a store. Changes go in through the
 * callable functions, and their effect is read back from the answers or straight from the
 * database. The database is also searched as a whole, to show that complete account numbers and
 * secret keys turn up nowhere in readable form.
 */
import { randomUUID } from "node:crypto";
import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { stampSurchargeAcknowledgements } from "../../src/catalog/payments/checkoutSettings";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { type Backend, startBackend } from "../startBackend";
import { bankAccount as account, openBuyersShop } from "../testing/buyersShop";
import { type Client, connectClient } from "../testing/connectClient";
import { switchesOf } from "../testing/switches";

let backend: Backend;
beforeAll(async () => {
  // Port 0 lets the operating system pick a free port, so test files that run side by side don't
  // compete for one.
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

/**
 * The last four characters of the public key come back in the connection's display name, as
 * "••••4f2a". The three secrets are short but distinct, so that a search through the database can
 * find them.
 */
const wompiKeys = { publicKey: "pub_test_4f2a", privateKey: "prv_1", integritySecret: "int_1", eventSecret: "evt_1" };
/**
 * Takes the holder's details from the bank account but has no account number, since a transfer by
 * key goes to the key alone. Its mask ends in 4567.
 */
const phoneKey = {
  ...account,
  transferMethod: "breb",
  number: "",
  transferKeyType: "phone",
  transferKey: "3001234567",
};

/**
 * Has the shape of what "GetConnections" answers. The other functions answer only `{ ok: true }`,
 * and `call` casts their answers to this type too, so nothing may be read from those.
 */
interface Overview {
  settings: never;
  connections: { id: string; provider: string; enabled: boolean; isDefault: boolean }[];
  bankAccounts: { id: string }[];
  surchargeAcknowledgementVersion: string;
}

/**
 * Signs in an owner and writes their store and its public catalog straight into the database. The
 * store is called "s1" for every owner, which works because it lies under the owner's own account
 * path, while the catalog is in the shared root and needs the uid in its id.
 */
async function openShop(email: string) {
  const owner = await connectClient(backend, { email });
  onTestFinished(owner.close);
  const place = { ownerUid: owner.uid, storeId: "s1" };
  // Runs the work inside one database change and hands it two views of the same draft: the owner's
  // documents and those at the root.
  const use = <Result>(work: (store: PlainDocuments, root: PlainDocuments) => Result) =>
    backend.database.change((draft) =>
      work(new PlainDocuments(draft, accountDataPath(owner.uid)), new PlainDocuments(draft, "")),
    );
  const catalogId = `alma-${owner.uid}_s1`;
  await use((store, root) => {
    store.set("stores", "s1", { name: "Café Alma", countryCode: "CO" });
    root.set("public_catalogs", catalogId, { ...place, settings: { catalogPickupEnabled: true } });
  });
  // The name is only the ending: "Connect" calls `catalogPaymentConnect`. The store's place is
  // sent with every request, and a request may override it.
  const call = async (name: string, request: object = {}, device: Client = owner) => {
    const answer = await httpsCallable(device.functions, `catalogPayment${name}`)({ ...place, ...request });
    return answer.data as Overview;
  };
  // Chat orders are switched on unless the changes say otherwise, because they are spread last.
  const save = (changes: object) => call("SaveSettings", { settings: { whatsappCheckoutEnabled: true, ...changes } });
  const readStore = () => use((store) => store.get("stores", "s1"));
  const readCatalog = () => use((_store, root) => root.get("public_catalogs", catalogId));
  return { place, call, save, readStore, readCatalog };
}

/**
 * Compares only a part of the message, so the rest of the wording and the error's other fields may
 * change without breaking a test.
 */
const refusal = (message: string) => expect.objectContaining({ message: expect.stringContaining(message) });

test("account numbers and keys are kept, and neither answered nor stored in plain", async () => {
  const { call } = await openShop("transfers@quorvi.test");
  await call("SaveBankAccount", { account });
  await call("SaveBankAccount", { account: phoneKey });
  const { bankAccounts } = await call("GetConnections");
  expect(bankAccounts).toMatchObject([
    { bank: "Banco Andino", numberMasked: "••••7801", holderDocumentMasked: "••••0143", transferKeyMasked: "" },
    { transferMethod: "breb", transferKeyMasked: "••••4567", numberMasked: "" },
  ]);
  // Reads every table, so a number would also be found in a place that nobody thought of.
  const rows = [...backend.database.tableNames()].map((table) => [...backend.database.rows(table)]);
  for (const text of [JSON.stringify(bankAccounts), JSON.stringify(rows)]) {
    // Looks for complete numbers only, because the masks rightly show their last four digits.
    expect(text).not.toMatch(/91234567801|3001234567|52990143/);
  }

  const [first] = bankAccounts;
  // The page only ever gets masks, so it sends a number that wasn't typed again as an empty text.
  // The kept number has to survive that: the mask still ends in 7801 although the bank's name has
  // changed.
  const edited = { ...account, id: first?.id, bank: "Banco del Río", number: "", holderDocument: "" };
  await call("SaveBankAccount", { account: edited });
  expect(await call("GetConnections")).toMatchObject({
    bankAccounts: [{ id: first?.id, bank: "Banco del Río", numberMasked: "••••7801" }, {}],
  });
  // The number of an account isn't taken for a key.
  const asKey = { ...edited, transferMethod: "breb", transferKeyType: "phone" };
  await expect(call("SaveBankAccount", { account: asKey })).rejects.toEqual(refusal("Revisa la llave"));
});

test("who orders reads the account's number, which is nowhere else in plain", async () => {
  const products = { soap: { name: "Jabón", price: 5_000, stock: 5 } };
  const shop = await openBuyersShop(backend, { email: "revealed@quorvi.test", products });
  const cart = { items: [{ productId: "soap", quantity: 1 }], delivery: { mode: "pickup" } };
  const quote = await shop.ask<{ methods: { id: string; provider: string }[] }>("catalogCheckoutQuote", cart);
  const methodId = quote.methods.find(({ provider }) => provider === "transfer")?.id;
  const customer = { name: "Eva Ruiz", phone: "3001234567" };
  // The order needs a method's id from the quote, which is why the quote comes first.
  const order = { ...cart, methodId, customer, idempotencyKey: randomUUID(), trackingAccessToken: "t".repeat(32) };
  const started = await shop.ask<{ session: { id: string } }>("catalogCheckoutStart", order);
  // The answer to the started order is the one place where the number must be readable, as the
  // buyer needs it to pay. That is why `started` is missing from the texts searched below.
  expect(JSON.stringify(started)).toContain("91234567801");
  const status = await shop.ask("catalogCheckoutStatus", { sessionId: started.session.id });
  const rows = [...backend.database.tableNames()].map((table) => [...backend.database.rows(table)]);
  // The quote comes before the order and the status after it. Neither may repeat the number, and
  // the tables may hold neither it nor a gateway's secret.
  for (const text of [quote, status, rows].map((part) => JSON.stringify(part))) {
    expect(text).not.toMatch(/91234567801|52990143|prv_1|int_1|evt_1/);
  }
});

test("a sixth way to transfer is refused, and so is what can't be right", async () => {
  const { call } = await openShop("five-accounts@quorvi.test");
  // Each case spoils one detail of an account that is otherwise accepted, so the message shows
  // which check refused it.
  for (const [wrong, message] of [
    [{ number: "12a45" }, "número de cuenta"],
    [{ bank: "  " }, "entidad financiera"],
    [{ holderDocumentType: "NIT", holderDocument: "12" }, "documento del titular"],
  ] as const) {
    await expect(call("SaveBankAccount", { account: { ...account, ...wrong } })).rejects.toEqual(refusal(message));
  }
  // A passport's number contains letters, which has to be accepted for this type of document.
  const passport = { ...account, holderDocumentType: "Pasaporte", holderDocument: "AV128845" };
  // None of these has an id, so each save adds an account. All five fit, which also shows that the
  // refused ones above left nothing behind.
  for (let count = 0; count < 5; count++) await call("SaveBankAccount", { account: passport });
  await expect(call("SaveBankAccount", { account })).rejects.toEqual(refusal("Ya registraste cinco"));
  const { bankAccounts } = await call("GetConnections");
  // Deleting one makes room for one more: five less one plus one is five again.
  await call("DeleteBankAccount", { accountId: bankAccounts[2]?.id });
  await call("SaveBankAccount", { account });
  expect((await call("GetConnections")).bankAccounts).toHaveLength(5);
});

test("of the gateways that buyers are offered one is the main one", async () => {
  const { call } = await openShop("gateways@quorvi.test");
  const connect = (provider: string, credentials: object) => call("Connect", { provider, credentials });
  // A secret of blanks counts as missing, and the message names the field by its label.
  await expect(connect("wompi", { ...wompiKeys, eventSecret: " " })).rejects.toEqual(refusal("Secreto de eventos"));
  // Makes the gateway turn down the keys. The same keys are accepted further down, so the refusal
  // comes from this switch and not from the keys.
  await switchesOf(backend).chooseOutcome({ functionName: "catalogPaymentConnect", outcome: "refused" });
  await expect(connect("wompi", wompiKeys)).rejects.toEqual(refusal("Wompi no reconoce estas credenciales."));
  await expect(connect("mercadopago", {})).rejects.toEqual(refusal("todavía no está habilitada"));
  await connect("wompi", wompiKeys);
  await connect("epayco", { publicKey: "pk-epayco", privateKey: "1", customerId: "2", pKey: "3" });
  await connect("bold", { identityKey: "id-bold", secretKey: "4" });
  const load = async () => (await call("GetConnections")).connections;
  // Connections are listed in the order in which they were made. The refused attempts above must
  // not have stored any, or these names would be shifted.
  const [wompi, epayco, bold] = await load();
  // Compares the whole object, so the test fails if sealed credentials or another new field are
  // ever answered. No environment was sent, which makes it the sandbox.
  expect(wompi).toEqual({
    id: expect.any(String),
    provider: "wompi",
    status: "connected",
    enabled: false,
    isDefault: false,
    environment: "sandbox",
    displayName: "Cuenta de pruebas ••••4f2a",
  });
  const enable = (connection = wompi, enabled = true) => call("SetEnabled", { connectionId: connection?.id, enabled });
  // Returns a list instead of one name, so that two main gateways at once would be noticed as well
  // as none.
  const findMain = async () => (await load()).flatMap(({ provider, isDefault }) => (isDefault ? provider : []));

  await expect(enable(bold)).rejects.toEqual(refusal("Bold todavía no confirma"));
  await expect(call("SetDefault", { connectionId: epayco?.id })).rejects.toEqual(refusal("Habilita la pasarela"));
  // The first gateway to be enabled becomes the main one, and enabling a second doesn't take that
  // from it. Once the main one is disconnected, the other takes over, and with nothing enabled
  // there is no main gateway.
  await enable(wompi);
  await enable(epayco);
  expect(await findMain()).toEqual(["wompi"]);
  await call("SetDefault", { connectionId: epayco?.id });
  expect(await findMain()).toEqual(["epayco"]);
  await call("Disconnect", { connectionId: epayco?.id });
  expect(await findMain()).toEqual(["wompi"]);
  await enable(wompi, false);
  expect(await findMain()).toEqual([]);

  await connect("epayco", { publicKey: "pk-epayco", privateKey: "1", customerId: "2", pKey: "3" });
  await enable(wompi);
  // Connecting again gave this gateway a new id, so it has to be looked up. The `epayco` from
  // above belongs to the connection that was removed.
  await enable((await load()).find(({ provider }) => provider === "epayco"));
  // A gateway with new keys has to be enabled again. Until then another one is the main gateway.
  await connect("wompi", wompiKeys);
  expect(await findMain()).toEqual(["epayco"]);
});

test("buyers' pages follow what the store offers, and no surcharge is kept without its tick", async () => {
  const { call, save, readStore, readCatalog } = await openShop("published@quorvi.test");
  await call("Connect", { provider: "wompi", credentials: wompiKeys });
  const [wompi] = (await call("GetConnections")).connections;
  await call("SetEnabled", { connectionId: wompi?.id, enabled: true });
  // An enabled gateway alone doesn't open the checkout. The store also has to switch it on in its
  // settings.
  expect(await readStore()).toMatchObject({ catalogPaymentsEnabled: false, catalogCheckoutEnabled: false });

  const { settings, surchargeAcknowledgementVersion: version } = await call("GetConnections");
  // 250 basis points are 2.5 percent, to which a fixed 900 is added. The version comes from the
  // backend's answer, as it would for a page.
  const withSurcharge = (acknowledgementAccepted: boolean) => {
    const adjustments = { wompi: { enabled: true, acknowledgementAccepted, basisPoints: 250, fixedCop: 900 } };
    return stampSurchargeAcknowledgements(
      { ...(settings as object), checkoutEnabled: true, adjustments } as never,
      version,
    );
  };
  await expect(save(withSurcharge(false))).rejects.toEqual(refusal("Acepta informar el ajuste de Wompi"));
  await save(withSurcharge(true));
  const shown = {
    catalogPaymentsEnabled: true,
    catalogCheckoutEnabled: true,
    catalogWhatsAppCheckoutEnabled: true,
    catalogCheckoutMethods: [{ provider: "wompi", label: "Wompi", basisPoints: 250, fixedCop: 900 }],
  };
  expect(await readStore()).toMatchObject(shown);
  // The catalog carries these values twice, at its top and within its settings. Publishing must
  // leave the other settings alone, here the one for pickup.
  expect(await readCatalog()).toMatchObject({ ...shown, settings: { ...shown, catalogPickupEnabled: true } });

  await call("SaveBankAccount", { account });
  await save({ ...withSurcharge(true), transferEnabled: true, whatsappCheckoutEnabled: false });
  const methods = [{ provider: "wompi" }, { provider: "transfer", label: "Transferencia bancaria" }];
  expect(await readCatalog()).toMatchObject({ catalogWhatsAppCheckoutEnabled: false, catalogCheckoutMethods: methods });
  // The list contains both a repeated name and a blank one.
  await expect(save({ carrierPriorities: ["TCC", "TCC", ""] })).rejects.toEqual(refusal("transportadoras"));
  // The gateway is still connected and enabled, yet buyers are offered no method once the checkout
  // is off.
  await save({ checkoutEnabled: false });
  expect(await readCatalog()).toMatchObject({ catalogPaymentsEnabled: false, catalogCheckoutMethods: [] });
});
