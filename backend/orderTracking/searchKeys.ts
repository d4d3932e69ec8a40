import { toCompactKey, toFields } from "../../src/core/rules/cloudValues";
import { normalizeWhatsAppNumber } from "../../src/core/rules/whatsApp";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import type { Wanted } from "../rowFields";

/** What a buyer may type to find their order again, in the form in which it is compared. */
export interface SearchKeys {
  number: string;
  document: string;
  phone: string;
}

/** Returns the search keys of an order, which are stored with it as `searchKeys`. */
export function getSearchKeys(order: PlainRecord): SearchKeys {
  const { document, phone } = toFields(order.customerSnapshot);
  return {
    number: toCompactKey(getBuyersNumber(order)),
    document: toCompactKey(document),
    phone: normalizeWhatsAppNumber(phone),
  };
}

/** Reads what a buyer has typed. It can be a number, a document or a phone number, so it is compared with all three. */
export function readQuery(query: string): SearchKeys {
  return { number: toCompactKey(query), document: toCompactKey(query), phone: normalizeWhatsAppNumber(query) };
}

/** Returns the order's number as the buyer knows it. An order that was sold at a till has another one in the store. */
export const getBuyersNumber = (order: PlainRecord) =>
  readText(order, "buyerOrderNumber") || readText(order, "orderNumber");

/** Lists the searches that find an order. Each finds a few other orders, too. */
export function listSearches(wanted: SearchKeys): Wanted[] {
  const kept = Object.entries(wanted).map(([name, key]): [string, string] => [`searchKeys.${name}`, key]);
  return [...kept, ...listOlderForms(wanted)].flatMap(([field, value]) => (value ? [{ [field]: value }] : []));
}

/**
 * Lists the searches for older orders, which have no keys. They contain what the buyer's page wrote: a number such as
 * "CAT-260305-AB1D", and only the digits of documents and phone numbers.
 */
function listOlderForms({ number, document, phone }: SearchKeys): [field: string, value: string][] {
  const orderCode = number.toUpperCase().replace(/^([A-Z]+)(\d{6})/, "$1-$2-");
  return [
    ["buyerOrderNumber", orderCode],
    ["orderNumber", orderCode],
    ["customerSnapshot.document", document],
    ["customerSnapshot.phone", phone],
    ["customerSnapshot.phone", phone.replace(/^57(?=3\d{9}$)/, "")],
  ];
}
