/*
 * Checks how a buyer's order becomes a customer and how a saved cart finds its way back to that
 * order. The first tests cover the normalized copy, the snapshot of the buyer and the matching
 * against the store's customers. The later ones run `describeBuyerCustomer` on whole carts, where
 * the sale follows the buyer's data while a known customer's record is not rewritten. Most
 * fixtures share one telephone on purpose, because a family may have only one.
 */
import { expect, test } from "vitest";
import { buildCatalogOrderCustomerSnapshot, findMatchingStoreCustomer, isSomebodyElse } from "../../../customers/buyer";
import { getCatalogOrderSourceKey } from "../../storage/catalogCustomerEdits";
import { createTestShell } from "../../testing/posShell";
import { describeBuyerCustomer } from "./buyerCustomers";
import { normalizePublicCatalogOrder, resolveSavedCartSourceOrder } from "./catalogOrderCopy";

const STORE = "s1";
/**
 * Deliberately untidy: a space in the phone, lower-case names, a percentage above 100, a quantity
 * of 0 and a price with a fraction. The first test shows what becomes of each.
 */
const order = {
  id: "o1",
  storeId: STORE,
  createdAt: "2026-01-01",
  customerSnapshot: { id: "b1", name: "eva ruiz", phone: "300 1", document: "0" },
  promotion: { id: "p1", type: "code", percentage: 250 },
  items: [{ inventoryId: "soap", quantity: 0, unitPrice: 9_000.4 }],
};

test("a cart keeps of a buyer's order what its sale needs, in one shape", () => {
  const kept = normalizePublicCatalogOrder(order, STORE);
  // The key must survive the clean-up; otherwise a cart's copy would look like a different order
  // from the one it was made of.
  expect(getCatalogOrderSourceKey(kept ?? {})).toBe(getCatalogOrderSourceKey(order));
  // Values out of range are pulled to the nearest limit: 250 percent becomes 100, a quantity of 0
  // becomes 1. The promotion says "code" but carries none, so it turns "automatic" and still
  // remembers that a code was required.
  expect(kept).toMatchObject({
    customerName: "Eva Ruiz",
    publicFormId: "",
    customerSnapshot: { id: "b1", phone: "3001", storeId: STORE },
    promotion: { type: "automatic", requiresCode: true, code: "", percentage: 100 },
    items: [{ productId: "soap", quantity: 1, unitPrice: 9_000 }],
  });
  // An order of another store gives no copy, and neither does an id with a slash, which Firestore
  // would read as a path.
  expect(normalizePublicCatalogOrder({ ...order, storeId: "s2" }, STORE)).toBeNull();
  expect(normalizePublicCatalogOrder({ ...order, id: "a/b" }, STORE)).toBeNull();
});

test("what the sale screen knows of a buyer counts before what the buyer wrote, and nobody stays nobody", () => {
  // The name comes from the sale screen, while the id and the phone it does not know are filled in
  // from the order.
  expect(buildCatalogOrderCustomerSnapshot({ name: "Eva María" }, order, STORE)).toMatchObject({
    id: "b1",
    name: "Eva María",
    phone: "3001",
  });
  expect(buildCatalogOrderCustomerSnapshot(null, {}, STORE)).toMatchObject({ name: "Cliente" });
  // Without an order, a city alone does not make a person.
  expect(buildCatalogOrderCustomerSnapshot({ city: "Cali" }, null, STORE)).toBeNull();
});

test("a buyer is the customer with the same id before anybody with the same phone, and never by a missing document", () => {
  // The father has the order's phone and comes first in the list; the other has its id but a
  // different phone. Taking the first hit would choose the wrong one.
  const customers = [
    { id: "father", phone: "3001", document: "0" },
    { id: "b1", phone: "9" },
  ];
  expect(findMatchingStoreCustomer(order, customers)?.id).toBe("b1");
  expect(findMatchingStoreCustomer(order, customers.slice(0, 1))?.id).toBe("father");
  // The father has the same "0" as document, and still it is no match.
  expect(findMatchingStoreCustomer({ customerSnapshot: { document: "0" } }, customers)).toBeUndefined();
  // The phones agree, but 77 and 12 are different documents, and that outweighs the phone.
  const son = { customerSnapshot: { phone: "3001", document: "77" } };
  expect(findMatchingStoreCustomer(son, [{ id: "father", phone: "3001", document: "12" }])).toBeUndefined();
});

test.each([
  { document: "1", isRosa: false },
  { document: "1234567890", isRosa: false },
  { document: "999999", isRosa: false },
  { document: "52345678", isRosa: true },
])(
  "by the document $document a buyer with another phone is the customer who has it: $isRosa",
  ({ document, isRosa }) => {
    // Name and phone both differ from the buyer's, so the document is the only thing that can join
    // the two.
    const rosa = { id: "rosa", name: "Rosa Mora", phone: "3009", document };
    const buyer = { name: "Eva Ruiz", phone: "3001", document };
    expect(findMatchingStoreCustomer({ customerSnapshot: buyer }, [rosa])?.id === "rosa").toBe(isRosa);
    // On one phone, too, these are two people.
    expect(isSomebodyElse(rosa, buyer)).toBe(!isRosa);
  },
);

const copy = normalizePublicCatalogOrder(order, STORE);
/**
 * The inbox holds the same order under another name and without a snapshot, so the name in the
 * result tells which of the two sources was used.
 */
const known = { catalogOrders: [{ ...order, customerName: "Inbox", customerSnapshot: undefined }], customerEdits: [] };
test.each([
  { from: "its own copy", cart: { sourceCatalogOrderSnapshot: copy }, found: { id: "o1", customerName: "Eva Ruiz" } },
  {
    from: "the inbox, where the buyer has sent it anew",
    cart: { sourceCatalogOrderSnapshot: copy, sourceCatalogOrderKey: "o1|b1|later", sourceCatalogOrderId: "o1" },
    found: { id: "o1", customerName: "Inbox" },
  },
  {
    from: "what the cart tells of a form",
    cart: { publicFormId: "f9", customerName: "Luz" },
    found: { id: "form-f9", customerName: "Luz", status: "form_pending", source: "public_customer_form" },
  },
  { from: "nowhere", cart: {}, found: null },
])("a saved cart knows its buyer's order from $from", ({ cart, found }) => {
  const source = resolveSavedCartSourceOrder({ id: "c1", ...cart }, { ...known, activeStoreId: STORE });
  if (found) expect(source).toMatchObject(found);
  else expect(source).toBeNull();
  // For each order found, including the one built from a form, the key contains the order's id.
  if (source) expect(getCatalogOrderSourceKey(source)).toContain(source.id);
});

/**
 * Has the phone of the form below but another name, and no address or city. The email is something
 * the form leaves blank.
 */
const father = { id: "father", name: "Luis Ruiz", phone: "3001", email: "luis@correo.co", neighborhood: "Centro" };
const answers = { name: "eva ruiz", phone: "300 1", email: "", address: "Calle 9", city: "cali" };
const sold = { name: "Eva Ruiz", phone: "3001", address: "Calle 9", city: "Cali" };
test.each([
  { what: "makes a new customer", customers: [], id: "f1", added: { id: "f1", ...sold } },
  { what: "changes nothing of a known one", customers: [father], id: "father", added: undefined },
])("a form that is sold $what, and the sale goes where it says", ({ customers, id, added }) => {
  const form = { id: "o1", publicFormId: "f1", customerSnapshot: answers };
  // The draft mark says that the customer still is the buyer as the order describes them, which is
  // what leads to the form's answers being read.
  const cart = {
    sale: { loadedCatalogOrder: form, loadedSavedCartId: "" },
    shell: createTestShell({ data: { activeCustomers: customers } }),
    customer: { id: "f1", isCatalogOrderCustomerDraft: true },
  };
  // No linked customer is passed, so a new record takes the form's own id, "f1". With the father
  // in the list, the shared phone finds him instead.
  const buyer = describeBuyerCustomer(cart, "2026-03-01");
  expect(buyer?.customer).toMatchObject({ id, ...sold });
  expect(buyer?.customer).not.toHaveProperty("isCatalogOrderCustomerDraft");
  // For a known customer the key itself must be missing, since `added` is what makes the sale
  // write a customer record.
  if (added) expect(buyer?.added).toMatchObject(added);
  else expect(buyer).not.toHaveProperty("added");
  // The cashier has said that it is for nobody in particular.
  expect(describeBuyerCustomer({ ...cart, customer: { id: "general" } }, "2026-03-01")).toBeNull();
});

// Against Luis Ruiz with 3001, one agreement is enough: the same name with a new number, or the
// same number with a new name. If both differ, the id alone no longer counts.
test.each([
  { who: "somebody who moved to another number", buyer: { name: "Luis Ruiz", phone: "3002" }, isFather: true },
  { who: "who gave only another name", buyer: { name: "Eva Ruiz", phone: "300 1" }, isFather: true },
  { who: "the daughter, with a number of her own", buyer: { name: "Eva Ruiz", phone: "3002" }, isFather: false },
])("of one family's phone the store knows $who: the father is $isFather", ({ buyer, isFather }) => {
  // Each order claims the father's id, so the cases differ in name and phone alone.
  const sent = { ...order, customerSnapshot: { ...buyer, id: "father" } };
  const cart = {
    sale: { loadedCatalogOrder: sent, loadedSavedCartId: "" },
    shell: createTestShell({ data: { activeCustomers: [father] } }),
    customer: { id: "father", isCatalogOrderCustomerDraft: true },
  };
  const { customer, added } = describeBuyerCustomer(cart, "2026-03-01") ?? {};
  // The courier asks for whom the order names, and calls its number.
  expect(customer?.name).toBe(buyer.name);
  expect(customer?.phone).toBe(buyer.phone.replace(" ", ""));
  expect(customer?.id === father.id).toBe(isFather);
  // The daughter becomes a new customer. The id she came with belongs to an active customer, so a
  // fresh one is generated and his record is left alone.
  expect(added === undefined).toBe(isFather);
});
