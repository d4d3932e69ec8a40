import { type Fields, toFields } from "../core/rules/cloudValues";
import { generateShortId } from "../core/rules/codes";
import { capitalizeWords, digitsOnly, firstText, toLowerText, toText } from "../core/rules/text";
import type { CustomerForm } from "./customerEdit/customerForm";
import { hasRegisteredValue } from "./customerList";
import type { CustomerRecord } from "./customerRecord";

/** Somebody who ordered in the public catalog, or answered the customers' form, and may be no customer of the store yet. */
interface Buyer extends CustomerForm {
  id: string;
  publicFormId: string;
}

/** What a record of the inbox says of its buyer, as the store writes it. */
export function getCatalogOrderBuyer(order: Fields): Buyer {
  const answers = readAnswers(order);
  return {
    id: firstText(order.linkedCustomerId, answers.id, order.customerId, order.publicFormId),
    publicFormId: firstText(order.publicFormId, answers.publicFormId, order.customerId, answers.id),
    name: getCatalogOrderBuyerName(order) || "Cliente",
    ...writeContact((field) => answers[field] || order[field]),
  };
}

/** As the buyer gave it; empty without one. */
export function getCatalogOrderBuyerName(order: Fields): string {
  const { name } = readAnswers(order);
  return capitalizeWords(firstText(name, order.customerName, toFields(order.customer).name)).trim();
}

const readAnswers = ({ customerSnapshot, formAnswers }: Fields) => toFields(customerSnapshot || formAnswers);

function writeContact(read: (field: string) => unknown): Omit<Buyer, "id" | "publicFormId" | "name"> {
  return {
    phone: digitsOnly(read("phone")),
    document: digitsOnly(read("document")),
    email: toLowerText(read("email")).trim(),
    address: toText(read("address")),
    neighborhood: capitalizeWords(read("neighborhood")),
    city: capitalizeWords(read("city")),
    department: capitalizeWords(read("department")),
  };
}

const IDENTIFYING_FIELDS = ["id", "publicFormId", "name", "phone", "document", "email", "address"];

/** Who buys, as it travels with a cart: what the sale screen knows counts before what the buyer wrote. Null for nobody. */
export function buildCatalogOrderCustomerSnapshot(
  customer: unknown,
  order: Fields | null | undefined,
  storeId: string,
): CustomerRecord | null {
  const merged: Fields = {
    ...(order && { ...getCatalogOrderBuyer(order), ...toFields(order.customerSnapshot) }),
    ...toFields(customer),
  };
  if (!IDENTIFYING_FIELDS.some((field) => toText(merged[field]).trim())) return null;
  return {
    id: firstText(merged.id, merged.customerId, merged.publicFormId) || generateShortId(),
    storeId: firstText(merged.storeId, storeId),
    publicFormId: firstText(merged.publicFormId, order?.publicFormId),
    name: capitalizeWords(merged.name).trim() || "Cliente",
    ...writeContact((field) => merged[field] || (field === "address" ? merged.shippingAddress : "")),
    source: firstText(order?.source, merged.source).slice(0, 80),
  };
}

/** By what a store may know a buyer. A family can share its phone: what tells people apart best comes first. */
export function listBuyerMarks(order: Fields) {
  const buyer = getCatalogOrderBuyer(order);
  const fields = ["id", "publicFormId", "document", "phone", "email"] as const;
  // A phone or document that wasn't given is "0" for everybody.
  return fields.map((field) => ({ field, value: buyer[field] })).filter(({ value }) => hasRegisteredValue(value));
}

/** The store's customer that a buyer is already. */
export function findMatchingStoreCustomer(
  order: Fields,
  customers: readonly CustomerRecord[],
): CustomerRecord | undefined {
  for (const { field, value } of listBuyerMarks(order)) {
    const customer = customers.find((known) => toLowerText(known[field]).trim() === toLowerText(value));
    if (customer) return customer;
  }
  return undefined;
}
