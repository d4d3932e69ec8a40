import { toCompactKey, toFields } from "../../src/core/rules/cloudValues";
import { normalizeWhatsAppNumber } from "../../src/core/rules/whatsApp";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import type { Wanted } from "../rowFields";

/** What a buyer may write to find their order again, in the form in which it is compared. */
export interface SearchKeys {
  number: string;
  document: string;
  phone: string;
}

/** They are kept with the order, as `searchKeys`. */
export function getSearchKeys(order: PlainRecord): SearchKeys {
  const { document, phone } = toFields(order.customerSnapshot);
  return {
    number: toCompactKey(getBuyersNumber(order)),
    document: toCompactKey(document),
    phone: normalizeWhatsAppNumber(phone),
  };
}

/** Nobody knows yet which of them it is. */
export function readQuery(query: string): SearchKeys {
  return { number: toCompactKey(query), document: toCompactKey(query), phone: normalizeWhatsAppNumber(query) };
}

/** Sold at a till, it has another number in the store. */
export const getBuyersNumber = (order: PlainRecord) =>
  readText(order, "buyerOrderNumber") || readText(order, "orderNumber");

/** Each leads to some of the orders, and to a few others. */
export function listSearches(wanted: SearchKeys): Wanted[] {
  const kept = Object.entries(wanted).map(([name, key]): [string, string] => [`searchKeys.${name}`, key]);
  return [...kept, ...listOlderForms(wanted)].flatMap(([field, value]) => (value ? [{ [field]: value }] : []));
}

/** Orders without keys have what the buyer's page wrote: "CAT-260305-AB1D", and digits alone. */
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
