import type { Fields } from "../../core/rules/cloudValues";
import { toLowerText, toText } from "../../core/rules/text";
import { hasOtherDocument } from "../customerEdit/sameCustomer";
import { getRecordTimeMs, hasRegisteredValue, isGeneralCustomer, type ListedCustomer } from "../customerList";
import { type HistoryRow, readHistoryCustomer } from "./customerHistory";

/** The positions of rows by a text that they share. */
type Places = Map<string, number[]>;

/**
 * Finds the purchases of any customer, after reading them once for all. A purchase belongs to whoever has its
 * customer's id, document or phone. The name alone counts only if the purchase has nothing else. Relatives with the
 * same phone keep their own purchases.
 */
export function createPurchaseIndex(rows: readonly HistoryRow[]) {
  const byId: Places = new Map();
  const byDocument: Places = new Map();
  const byPhone: Places = new Map();
  const byName: Places = new Map();
  const ofEverybody: number[] = [];
  rows.forEach(({ record }, place) => {
    const customer = readHistoryCustomer(record);
    if (isGeneralCustomer(customer)) ofEverybody.push(place);
    const document = hasRegisteredValue(customer.document) ? customer.document : "";
    const phone = hasRegisteredValue(customer.phone) ? customer.phone : "";
    add(byId, customer.id, place);
    add(byDocument, document, place);
    add(byPhone, phone, place);
    if (!customer.id && !document && !phone) add(byName, toNameKey(customer.name), place);
  });

  function findPlaces(customer: ListedCustomer): Set<number> {
    const { id, name, document, phone, __crmMergedCustomerIds: ids = [id] } = customer;
    const places = new Set(ids.flatMap((known) => byId.get(known) ?? []));
    const isOwn = (place: number) => places.has(place) || !isRelatives(rows[place]?.record, customer);
    const others = isGeneralCustomer(customer)
      ? [ofEverybody]
      : [
          hasRegisteredValue(document) && byDocument.get(toText(document).trim()),
          hasRegisteredValue(phone) && byPhone.get(toText(phone).trim())?.filter(isOwn),
          byName.get(toNameKey(name)),
        ];
    for (const found of others) for (const place of found || []) places.add(place);
    return places;
  }

  return {
    count: (customer: ListedCustomer): number => findPlaces(customer).size,
    /** Newest first. */
    find: (customer: ListedCustomer, limit = Number.POSITIVE_INFINITY): HistoryRow[] =>
      [...findPlaces(customer)]
        .flatMap((place) => {
          const row = rows[place];
          return row ? [{ row, place, timeMs: getRecordTimeMs(row.record) }] : [];
        })
        .sort((a, b) => b.timeMs - a.timeMs || a.place - b.place)
        .slice(0, limit)
        .map(({ row }) => row),
  };
}

/** True when a purchase with the same phone names another person. */
function isRelatives(purchase: Fields = {}, customer: ListedCustomer): boolean {
  const buyer = readHistoryCustomer(purchase);
  const hasOtherName = buyer.name !== "" && toNameKey(buyer.name) !== toNameKey(customer.name);
  return hasOtherDocument(buyer, customer) || (buyer.id !== "" && buyer.id !== customer.id && hasOtherName);
}

export type PurchaseIndex = ReturnType<typeof createPurchaseIndex>;

function add(places: Places, text: string, place: number): void {
  if (!text) return;
  const known = places.get(text);
  if (known) known.push(place);
  else places.set(text, [place]);
}

const toNameKey = (name: unknown) => toLowerText(name).trim();
