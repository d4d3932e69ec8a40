import { type Fields, toFields } from "../core/rules/cloudValues";
import { generateShortId } from "../core/rules/codes";
import { normalizeSearchText } from "../core/rules/search";
import { capitalizeWords, digitsOnly, firstText, toLowerText, toText } from "../core/rules/text";
import type { CustomerForm } from "./customerEdit/customerForm";
import { hasOtherDocument } from "./customerEdit/sameCustomer";
import { hasRegisteredValue } from "./customerList";
import type { CustomerRecord } from "./customerRecord";

/** Somebody who ordered in the public catalog, or answered the customers' form, and may be no customer of the store yet. */
interface Buyer extends CustomerForm {
  id: string;
  publicFormId: string;
}

/** Whoever told no name. */
const NAMELESS = "Cliente";

/** What a record of the inbox says of its buyer, as the store writes it. */
export function getCatalogOrderBuyer(order: Fields): Buyer {
  const answers = readAnswers(order);
  return {
    id: firstText(order.linkedCustomerId, answers.id, order.customerId, order.publicFormId),
    publicFormId: firstText(order.publicFormId, answers.publicFormId, order.customerId, answers.id),
    name: getCatalogOrderBuyerName(order) || NAMELESS,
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
    name: capitalizeWords(merged.name).trim() || NAMELESS,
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
  const buyer = getCatalogOrderBuyer(order);
  for (const { field, value } of listBuyerMarks(order)) {
    const isShared = field === "phone" || field === "email";
    const customer = customers.find(
      (known) =>
        toLowerText(known[field]).trim() === toLowerText(value) && !(isShared && hasOtherDocument(known, buyer)),
    );
    if (customer) return customer;
  }
  return undefined;
}

/**
 * The same for an order that was sent from the buyer's own device. A family orders from one phone: who gives another name and
 * another number is somebody else.
 */
export function findBuyingCustomer(
  buyer: CustomerRecord,
  customers: readonly CustomerRecord[],
): CustomerRecord | undefined {
  const others = customers.filter((customer) => !sharesOnlyDevice(customer, buyer));
  return findMatchingStoreCustomer({ customerSnapshot: buyer }, others);
}

function sharesOnlyDevice(customer: CustomerRecord, buyer: CustomerRecord): boolean {
  const isSameDevice = customer.id === buyer.id || (buyer.publicFormId && customer.publicFormId === buyer.publicFormId);
  if (!isSameDevice || !hasRegisteredValue(customer.phone)) return false;
  const isSameDocument = hasRegisteredValue(buyer.document) && buyer.document === digitsOnly(customer.document);
  const isSamePhone = digitsOnly(customer.phone) === digitsOnly(buyer.phone);
  return toLowerText(customer.name) !== toLowerText(buyer.name) && !isSamePhone && !isSameDocument;
}

/**
 * A customer as an order names them: for whom it is, where they want it this time, and how the courier reaches them. The store may
 * know another address and telephone, and who pays with their own document may send it to their mother.
 */
export function addressToRecipient(customer: CustomerRecord, buyer: CustomerRecord): CustomerRecord {
  const { name, phone, document, email, address, neighborhood, city, department } = buyer;
  return {
    ...customer,
    ...(isOtherName(name, customer.name) ? { name } : {}),
    ...(hasRegisteredValue(phone) ? { phone } : {}),
    ...(hasRegisteredValue(document) ? { document } : {}),
    ...(email ? { email } : {}),
    ...(address ? { address, neighborhood, city, department } : {}),
  };
}

/** Who writes "Luz" is still the "Luz Mora" that the store knows. */
function isOtherName(name: unknown, known: unknown): boolean {
  if (name === NAMELESS) return false;
  const knownWords = normalizeSearchText(known).split(" ");
  const words = normalizeSearchText(name).split(" ");
  return !words.every((word) => knownWords.includes(word));
}
