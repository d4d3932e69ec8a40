import { type Fields, toFields } from "../core/rules/cloudValues";
import { generateShortId } from "../core/rules/codes";
import { capitalizeWords, digitsOnly, firstText, toLowerText, toText } from "../core/rules/text";
import type { CustomerForm } from "./customerEdit/customerForm";
import { hasOtherDocument, isPartOfName, isSameName, readPhoneIdentity } from "./customerEdit/sameCustomer";
import { hasRegisteredValue } from "./customerList";
import type { CustomerRecord } from "./customerRecord";

/**
 * Somebody who ordered in the public catalog or filled in the customer form. They may not be a customer of the store
 * yet.
 */
interface Buyer extends CustomerForm {
  id: string;
  publicFormId: string;
}

/** Used when no name was given. */
const NAMELESS = "Cliente";

/** Reads the buyer from a record of the inbox, in the store's own formats. */
export function getCatalogOrderBuyer(order: Fields): Buyer {
  const answers = readAnswers(order);
  return {
    id: firstText(order.linkedCustomerId, answers.id, order.customerId, order.publicFormId),
    publicFormId: firstText(order.publicFormId, answers.publicFormId, order.customerId, answers.id),
    name: getCatalogOrderBuyerName(order) || NAMELESS,
    ...writeContact((field) => answers[field] || order[field]),
  };
}

/** The name that the buyer gave, or an empty text. */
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

/**
 * The buyer as a cart keeps them. What is known at the till takes precedence over what the buyer wrote. Null when
 * nothing is known.
 */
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

const FEWEST_DIGITS = 5;

/**
 * Whether a document stands for one person. Whoever keeps theirs to themselves types "1", "123456" or "999999", and so
 * does a cashier for neighbours without one.
 */
function isOwnDocument(document: unknown): boolean {
  const digits = digitsOnly(document);
  return digits.length >= FEWEST_DIGITS && !/^(\d)\1+$/.test(digits) && !"1234567890".startsWith(digits);
}

/** The values by which a store may know a buyer, most reliable first: families can share a phone. */
export function listBuyerMarks(order: Fields) {
  const buyer = getCatalogOrderBuyer(order);
  const fields = ["id", "publicFormId", "document", "phone", "email"] as const;
  // Missing phones and documents are stored as "0", which would match everybody.
  return fields
    .map((field) => ({ field, value: buyer[field] }))
    .filter(({ field, value }) => (field === "document" ? isOwnDocument(value) : hasRegisteredValue(value)));
}

/** Finds the store's customer who is this buyer. */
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
 * Finds the customer who sent an order from their own device. Families order from one phone: a different name with a
 * different number is another person.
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
  const isSameDocument = isOwnDocument(buyer.document) && buyer.document === digitsOnly(customer.document);
  const isSamePhone = digitsOnly(customer.phone) === digitsOnly(buyer.phone);
  return toLowerText(customer.name) !== toLowerText(buyer.name) && !isSamePhone && !isSameDocument;
}

/**
 * Returns the customer with this order's name, address and telephone, which can differ from those that the store knows:
 * somebody may pay with their own document and send the parcel to their mother.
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

/** "Luz" is the same person as the known "Luz Mora". */
const isOtherName = (name: unknown, known: unknown): boolean => name !== NAMELESS && !isPartOfName(name, known);

/**
 * Whether a form was filled in by another person than the one whom its device or its e-mail address stand for. Whoever corrects
 * what is known of them changes their name or their telephone, and not both.
 */
export function isSomebodyElse(
  known: Fields,
  { name, phone, document }: Fields | Pick<CustomerForm, "name" | "phone" | "document">,
): boolean {
  const isSameDocument = isOwnDocument(document) && digitsOnly(document) === digitsOnly(known.document);
  const havePhones = hasRegisteredValue(known.phone) && hasRegisteredValue(phone);
  return (
    havePhones &&
    readPhoneIdentity(known.phone) !== readPhoneIdentity(phone) &&
    !isSameName(known.name, name) &&
    !isSameDocument
  );
}

/**
 * Whether a form was surely filled in by a customer: its telephone is theirs, and so is its document or its name. Neighbours
 * may know the telephone, and families share it.
 */
export function isFilledInBy(customer: Fields, form: CustomerForm): boolean {
  const [name, document] = [toText(customer.name), digitsOnly(customer.document)];
  const isSamePhone = readPhoneIdentity(customer.phone) === readPhoneIdentity(form.phone);
  if (!hasRegisteredValue(form.phone) || !isSamePhone || hasOtherDocument(customer, form)) return false;
  return (
    (hasRegisteredValue(document) && document === form.document) ||
    (form.name !== "" && name !== "" && isSameName(name, form.name))
  );
}
