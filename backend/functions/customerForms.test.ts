/*
 * Sends customer forms as a buyer through the public functions and then reads the forms and inbox
 * entries that they leave in the database. One backend, one owner and one buyer serve all the
 * tests, and the state is set back before each, so the tests have to run one after another. The
 * access token stands for a device: a request with another token plays another device although the
 * same client sends it. Names, phones and documents then settle whether two forms are one
 * person's.
 */
import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { dedupeCatalogInboxOrders } from "../../src/sales/inbox/catalogInbox";
import type { PlainRecord } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { type Backend, startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";

let backend: Backend;
let owner: Client;
let buyer: Client;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  // The clients need the running backend, so they connect after it has started. The buyer has no
  // e-mail and is not the store's owner.
  [owner, buyer] = await Promise.all([connectClient(backend, { email: "forms@quorvi.test" }), connectClient(backend)]);
});
afterAll(async () => {
  // The clients let go of their connections before the backend that they use is closed.
  await Promise.all([owner.close(), buyer.close()]);
  await backend.close();
});

const sizes = { id: "custom-talla", label: "Talla", type: "single", state: "required", options: ["S", "M"] };
/**
 * Tests that need a second device repeat another letter to the same length of 64.
 */
const TOKEN = "a".repeat(64);
/**
 * Typed untidily on purpose: small letters in the name, spaces and a dash in the phone, capitals
 * in the e-mail. The stored values show what is tidied.
 */
const ana = { name: "ana pérez", phone: "300 123-4567", email: "ANA@correo.co", address: "Calle 1" };

/**
 * Goes straight to the database, past the public functions, to prepare a state or read the result.
 * The root comes first here and the owner's account second.
 */
const change = <Result>(decide: (root: PlainDocuments, account: PlainDocuments) => Result) =>
  backend.database.change((draft) =>
    decide(new PlainDocuments(draft, ""), new PlainDocuments(draft, accountDataPath(owner.uid))),
  );
const list = (collection: string) => change((root) => root.list(collection).map(([, record]) => record));
const call = <Answer = PlainRecord>(name: string, request: PlainRecord) =>
  httpsCallable<PlainRecord, Answer>(buyer.functions, name)(request).then(({ data }) => data);
/**
 * The request is spread last, so a test can replace the token, the previous form or the inbox
 * flag, or add a section.
 */
const submit = (form: PlainRecord, request: PlainRecord = {}) =>
  call<{ id: string; accessToken: string }>("catalogPublicSubmitCustomerForm", {
    catalogId: "cafe-alma",
    accessToken: TOKEN,
    previousFormId: "",
    createInboxEntry: true,
    form,
    ...request,
  });

beforeEach(() =>
  change((root, account) => {
    // These two collections lie at the root, outside the owner's account, and are emptied
    // separately from it.
    for (const collection of ["public_customer_forms", "public_catalog_orders"]) {
      for (const [id] of root.list(collection)) root.delete(collection, id);
    }
    // A customer left from an earlier test could be recognised by phone and change which customer
    // a form is linked to.
    for (const [id] of account.list("customers")) account.delete("customers", id);
    const publicCustomerFormConfig = { fields: [sizes], productSelectorEnabled: true };
    // Written anew for each test, because some of them block or archive the store or give it other
    // pages.
    account.set("stores", "s1", { name: "Café Alma", publicCustomerFormConfig });
    account.set("inventory", "tea", { storeId: "s1", name: "Té" });
    // Buyers know the catalog's id alone; this record leads from it to the owner and the store.
    root.set("public_catalogs", "cafe-alma", { ownerUid: owner.uid, storeId: "s1" });
  }),
);

test("a form stands in the store's inbox with what the store asks, and nothing else", async () => {
  const answers = [
    { id: "custom-talla", value: "M" },
    { id: "custom-clave", value: "1234" },
  ];
  const { id } = await submit({ ...ana, answers, selectedProducts: [{ productId: "tea", quantity: 2 }], role: "x" });
  expect(await list("public_catalog_orders")).toMatchObject([
    {
      ownerUid: owner.uid,
      storeId: "s1",
      source: "public_customer_form",
      status: "form_pending",
      publicFormId: id,
      customerName: "Ana Pérez",
      selectedProducts: [{ productId: "tea", variantId: "", quantity: 2, name: "Té" }],
      customerSnapshot: { phone: "3001234567", email: "ana@correo.co" },
      formAnswers: [{ id: "custom-talla", label: "Talla", value: "M" }],
    },
  ]);
  const [form] = await list("public_customer_forms");
  expect(form).toMatchObject({ id, status: "customer_update_request", catalogId: "cafe-alma" });
  expect(JSON.stringify(form)).toContain('"Talla"');
  // The closing quote matters: the phone 3001234567 contains 1234 as well, but only the refused
  // answer ends with it. The run of a's would be the access token, which must not be stored
  // readably.
  expect(JSON.stringify(form)).not.toMatch(/1234"|role|aaaa/);
});

test("a form that is sent again stands once, and a corrected one takes its place", async () => {
  const first = await submit(ana);
  const [entry] = await list("public_catalog_orders");
  // The same token and content lead back to the same form even without its id, as when the first
  // answer got lost.
  expect(await submit(ana)).toMatchObject({ id: first.id });
  expect(await list("public_catalog_orders")).toEqual([entry]);
  // The phone is new but the name is the same, so this is a correction: it keeps the id and
  // replaces both form and entry.
  const corrected = await submit({ ...ana, phone: "3109876543" }, { previousFormId: first.id });
  expect(corrected.id).toBe(first.id);
  expect(await list("public_customer_forms")).toMatchObject([{ phone: "3109876543" }]);
  expect(await list("public_catalog_orders")).toMatchObject([{ customerSnapshot: { phone: "3109876543" } }]);
});

test("two people who order on one phone have a form each, and are two customers", async () => {
  const leo = { name: "Leo Ruiz", phone: "310 987 6543" };
  const first = await submit(ana);
  // Here the name and the phone both differ from the form that the device last sent, so it is
  // another person and Ana's form must stay.
  const second = await submit(leo, { previousFormId: first.id });
  expect(second.id).not.toBe(first.id);
  // Also after a lost answer, and when the first of them orders again.
  expect(await submit(leo, { previousFormId: first.id })).toMatchObject({ id: second.id });
  // The device remembers Leo's form last, yet Ana gets her own first form back instead of
  // overwriting his.
  expect(await submit(ana, { previousFormId: second.id })).toMatchObject({ id: first.id });
  const forms = await list("public_customer_forms");
  // Neither is a known customer yet, so each form's own id serves as the id of the customer to be.
  expect(forms.map(({ name, linkedCustomerId }) => [name, linkedCustomerId])).toEqual(
    expect.arrayContaining([
      ["Ana Pérez", first.id],
      ["Leo Ruiz", second.id],
    ]),
  );
});

test("a form on an online store's page has its own questions, and each stands in the inbox, also two of one person", async () => {
  const formFields = [
    { id: "name", label: "Nombre" },
    { id: "correo", label: "Correo", type: "email", required: true },
    { id: "need", label: "¿Qué necesitas?", type: "message" },
  ];
  const section = { type: "newsletter", settings: { title: "Pide una cotización", formFields } };
  // The published pages are kept as JSON text beside the editable ones, and the form is found in
  // this text.
  const publishedDesign = JSON.stringify({ builder: { sections: { quote: section } } });
  // The owner is editing the pages and has removed the form, but buyers don't see that yet.
  const premiumStoreConfig = { builder: {}, publishedDesign };
  await change((_root, account) => account.merge("stores", "s1", { premiumStoreConfig }));
  // An answer's id is "custom-" and the field's id. The one about the size belongs to the store's
  // general form, not to this section, and must be dropped.
  const ask = (need: string, request: PlainRecord = {}) => {
    const answers = [
      { id: "custom-need", value: need },
      { id: "custom-talla", value: "M" },
    ];
    return submit({ name: "ana", email: "ANA@correo.co", answers }, { sectionId: "quote", ...request });
  };
  await ask("Una torta");
  // Same device and same section, so this replaces the question before it instead of adding
  // another.
  await ask("Una torta para veinte");
  await ask("Pan", { accessToken: "b".repeat(64) });
  const entries = await list("public_catalog_orders");
  // The inbox's own deduplication must keep both remaining entries, although the name and e-mail
  // are the same. The e-mail question isn't among the answers because it goes to the customer's
  // details.
  expect(dedupeCatalogInboxOrders(entries).map(({ formAnswers }) => formAnswers)).toEqual(
    expect.arrayContaining(
      ["Una torta para veinte", "Pan"].map((value) => [
        expect.objectContaining({ label: "Formulario", value: "Pide una cotización" }),
        expect.objectContaining({ label: "¿Qué necesitas?", value }),
      ]),
    ),
  );
  // Three forms were sent and two entries remain: the second replaced the first, and the third
  // came from another device.
  expect(entries).toMatchObject(Array(2).fill({ customerName: "Ana", customerSnapshot: { email: "ana@correo.co" } }));
  await expect(ask("", { sectionId: "gone" })).rejects.toThrow("La tienda cambió este formulario.");
  await expect(submit({}, { sectionId: "quote" })).rejects.toThrow("Escribe algo");
});

test("who fills in the store's form is to become one customer, on whatever devices, and nobody else is yet", async () => {
  const onAnotherDevice = { accessToken: "b".repeat(64) };
  // Without an inbox entry the form just waits as pending. Sending it again with one turns it into
  // a request to the store.
  const { id } = await submit(ana, { createInboxEntry: false });
  expect(await list("public_customer_forms")).toMatchObject([{ status: "pending" }]);
  await submit(ana);
  // The longer name and the shared phone still mean the same person, so both devices' forms point
  // to the customer id of the first.
  await submit({ ...ana, name: "Ana María Pérez" }, onAnotherDevice);
  const asked = { status: "customer_update_request", linkedCustomerId: id };
  expect(await list("public_customer_forms")).toMatchObject([asked, asked]);
  // Two people of one family share this phone.
  const family = { name: "Leo Ruiz", phone: "3159990000" };
  // Name and phone are equal, but different documents make them two people. Repeating two digits
  // 32 times gives a token of 64 characters for each.
  for (const document of ["31", "32"]) await submit({ ...family, document }, { accessToken: document.repeat(32) });
  // This number stands for no phone at all, so it doesn't make two people the same.
  const unwilling = { name: "Luis Mora", phone: "0000000" };
  for (const token of ["c", "d"]) await submit(unwilling, { accessToken: token.repeat(64) });
  const customerIds = (await list("public_customer_forms")).map(({ linkedCustomerId }) => linkedCustomerId);
  // Ana counts once for her two devices, the family twice and the two without a real phone twice:
  // 1 + 2 + 2 = 5.
  expect(new Set(customerIds).size).toBe(5);
});

test("only who has a form's token reads and replaces it", async () => {
  const { id } = await submit({ ...ana, document: "1020" });
  const read = (accessToken: string) => call("catalogPublicGetCustomerForm", { formId: id, accessToken });
  expect(await read(TOKEN)).toMatchObject({ form: { document: "1020", catalogId: "cafe-alma" } });
  // A missing token and a wrong one get the same answer as a form that doesn't exist.
  for (const token of ["", "b".repeat(64)]) {
    await expect(read(token)).rejects.toMatchObject({ code: "functions/not-found" });
  }
  // Knowing a form's id isn't enough to replace it: with another token the id is passed over and a
  // new form is made.
  const other = await submit({ ...ana, document: "9" }, { previousFormId: id, accessToken: "b".repeat(64) });
  expect(other.id).not.toBe(id);
  expect(await read(TOKEN)).toMatchObject({ form: { document: "1020" } });
  const before = await list("public_catalog_orders");
  // The same document with a new address, from a third device. It may add an entry but must leave
  // the earlier ones as they were.
  await submit({ ...ana, document: "1020", address: "Calle 99" }, { accessToken: "c".repeat(64) });
  expect(await list("public_catalog_orders")).toEqual(expect.arrayContaining(before));
});

test("a customer who writes something else asks the store to change what it knows", async () => {
  const { id } = await submit(ana, { createInboxEntry: false });
  const send = async (form: PlainRecord) => {
    await submit(form, { previousFormId: id, createInboxEntry: false });
    // The default keeps an empty list from throwing; the status is then undefined and the
    // expectation fails plainly.
    const [{ status } = {}] = await list("public_customer_forms");
    return status;
  };
  // Nobody is a customer yet, so a changed address simply corrects the waiting form.
  expect(await send({ ...ana, address: "Calle 2" })).toBe("pending");
  // The store accepts the form: the customer gets the form's id, which is how the two are linked.
  await change((_root, account) => account.set("customers", id, { storeId: "s1", name: "Ana Pérez" }));
  // Nothing differs from the form as last sent, so there is nothing to ask, even though the
  // customer's record has no address.
  expect(await send({ ...ana, address: "Calle 2" })).toBe("pending");
  expect(await send({ ...ana, address: "Calle 3" })).toBe("customer_update_request");
  // Repeating the change must not set the request back to pending, or the store would miss it.
  expect(await send({ ...ana, address: "Calle 3" })).toBe("customer_update_request");
  expect(await list("public_customer_forms")).toMatchObject([{ linkedCustomerId: id }]);
  // No inbox entry was asked for, so the request shows in the form's status alone.
  expect(await list("public_catalog_orders")).toEqual([]);
});

test.each([
  { name: "nobody", form: { address: "Calle 1" }, says: "Escribe tu nombre y tu teléfono." },
  { name: "a made-up e-mail", form: { ...ana, email: "notiene@gmail.com" }, says: "Correo inválido" },
])("a form of $name is refused with the reason", async ({ form, says }) => {
  await expect(submit(form)).rejects.toThrow(says);
  // The second state lifts the block again, so that archiving alone has to be enough to refuse the
  // form.
  for (const closed of [{ catalogAccessBlocked: true }, { catalogAccessBlocked: false, archived: true }]) {
    await change((_root, account) => account.merge("stores", "s1", closed));
    await expect(submit(ana)).rejects.toThrow("Esta tienda no recibe datos por ahora.");
  }
  // Neither the invalid form nor the valid ones sent to a closed store may leave a record.
  expect(await list("public_customer_forms")).toEqual([]);
});
