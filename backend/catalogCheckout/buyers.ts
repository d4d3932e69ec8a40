import { isValidDocumentId, toCompactKey, toFields } from "../../src/core/rules/cloudValues";
import { asArray, isWholePhone, sanitizePlainText } from "../../src/core/rules/text";
import type { PlainRecord } from "../firestore/values";
import type { OpenShop } from "./openShop";
import { refuseOrder } from "./refusals";

const FIELDS = ["name", "phone", "document", "email", "address", "neighborhood", "city", "department"] as const;
const LONGEST_TEXT = 500;
const MOST_ANSWERS = 40;

export type Buyer = PlainRecord & Record<(typeof FIELDS)[number], string>;

/** Reads what a page says about its buyer, as far as a store may keep it. */
export function readBuyer(shop: OpenShop, customer: unknown, deliveryMode: "pickup" | "shipping"): Buyer {
  const sent = toFields(customer);
  const id = findOwnId(shop, sanitizePlainText(sent.id, 120));
  const buyer = { ...(id && { id }), ...readPerson(sent) };
  if (!buyer.name || !isWholePhone(buyer.phone)) {
    throw refuseOrder("buyer", "Escribe tu nombre y tu teléfono para crear el pedido.");
  }
  if (deliveryMode === "shipping" && !buyer.address) {
    throw refuseOrder("delivery", "Escribe la dirección de entrega para crear el pedido.");
  }
  return buyer;
}

/**
 * Returns the id that the page has for its buyer, if it is theirs. That is the id of the buyer's form, which their
 * customer record gets with the first sale. Any other id could belong to somebody else in another store of the account:
 * a buyer who sends one gets a new id.
 */
function findOwnId({ root, account, place }: OpenShop, id: string): string {
  if (!isValidDocumentId(id)) return "";
  const customer = account.get("customers", id);
  if (customer) return customer.storeId === place.storeId ? id : "";
  return findForm({ root, place }, id) ? id : "";
}

/**
 * Sends an order to the address for which a restaurant has quoted the price, whatever else the guest wrote. The
 * neighborhood and the city that the guest wrote belong to that other address, so they are dropped.
 */
export function sendTo<Customer extends PlainRecord>(customer: Customer, address: string | undefined): Customer {
  if (!address || toCompactKey(customer.address) === toCompactKey(address)) return customer;
  return { ...customer, address, neighborhood: "", city: "", department: "" };
}

function readPerson(record: PlainRecord): Buyer {
  const texts = FIELDS.map((field) => [field, sanitizePlainText(record[field], LONGEST_TEXT)]);
  return { ...Object.fromEntries(texts), answers: readAnswers(record.answers) } as Buyer;
}

function readAnswers(answers: unknown): PlainRecord[] {
  const read = (text: unknown) => sanitizePlainText(text, LONGEST_TEXT);
  return asArray(answers)
    .slice(0, MOST_ANSWERS)
    .map(toFields)
    .map(({ id, label, type, value }) => ({
      id: read(id),
      label: read(label),
      type: read(type),
      value: Array.isArray(value) ? value.slice(0, MOST_ANSWERS).map(read) : read(value),
    }));
}

/** Returns the buyer who filled in this form before going on to the chat with the store. */
export function findBuyer(shop: OpenShop, formId: string): Buyer {
  const form = findForm(shop, formId);
  if (form) return { id: formId, ...readPerson(form) };
  throw refuseOrder("buyer", "No encontramos tus datos. Confírmalos de nuevo para crear el pedido.");
}

function findForm({ root, place }: Pick<OpenShop, "root" | "place">, formId: string): PlainRecord | undefined {
  const form = isValidDocumentId(formId) ? root.get("public_customer_forms", formId) : undefined;
  return form?.ownerUid === place.ownerUid && form.storeId === place.storeId ? form : undefined;
}
