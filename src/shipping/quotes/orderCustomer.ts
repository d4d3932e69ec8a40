import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { hasRegisteredValue } from "../../customers/customerList";
import type { CustomerRecord } from "../../customers/customerRecord";
import { isSameDaneCity } from "../places/municipalities";
import type { ShippingOrder } from "./shippingOrder";
import { clipText } from "./values";

function getCustomerShippingAddress(customer: unknown): string {
  const { shippingAddress, address, neighborhood, barrio } = toFields(customer);
  return [firstText(shippingAddress, address), firstText(neighborhood, barrio)]
    .map((part) => clipText(part, 90))
    .filter(Boolean)
    .join(", ");
}

/**
 * Returns the recipient's telephone number. Returns an empty text when the record holds "0" because the customer gave
 * none, since a carrier would take that for a number.
 */
export function getRecipientPhone(order: ShippingOrder, customer: unknown = order.customerSnapshot): string {
  return findRegistered(toFields(customer).phone, order.customerPhone);
}

export function getRecipientDocument(order: ShippingOrder): string {
  return findRegistered(toFields(order.customerSnapshot).document, order.customerDocument);
}

const findRegistered = (...values: unknown[]) => clipText(values.find(hasRegisteredValue), 40);

export function getDestinationAddress(form: unknown, order: ShippingOrder): string {
  const typed = toFields(form).destinoAddress;
  return clipText(firstText(typed, getOrderDestinationAddress(order), order.customerAddress), 180);
}

/** Returns the destination that the order itself names. */
export function getOrderDestinationAddress(order: ShippingOrder): string {
  const { address, destinationAddress } = toFields(order.shipping);
  return firstText(getCustomerShippingAddress(order.customerSnapshot), address, destinationAddress);
}

/** Returns the ids by which the order may name its customer, the likeliest first. */
export function listOrderCustomerIds({ customerId, customerSnapshot }: ShippingOrder): string[] {
  const ids = [customerId, toFields(customerSnapshot).id].map((id) => clipText(id, 160));
  return [...new Set(ids)].filter(Boolean);
}

/**
 * Returns the order with its customer's current data, so that a corrected address counts. When the customer has moved
 * to another city, the quoted destination is removed, because its price doesn't apply to the new city.
 */
export function applyCurrentCustomerToOrder<Order extends ShippingOrder>(
  order: Order,
  customers: readonly CustomerRecord[],
): Order {
  const snapshot = toFields(order.customerSnapshot);
  const current = listOrderCustomerIds(order)
    .map((wanted) => customers.find(({ id }) => clipText(id, 160) === wanted))
    .find((customer) => customer !== undefined);
  if (!current) return order;
  const place = hasOwnPlace(order, snapshot) ? snapshot : current;
  const isElsewhere = hasMoved(snapshot.city, place.city);
  const customer = { ...snapshot, ...current, ...readPlace(isElsewhere ? place : { ...snapshot, ...place }) };
  return {
    ...order,
    customerId: clipText(customer.id, 160),
    customerName: clipText(customer.name, 160),
    customerPhone: clipText(customer.phone, 40),
    customerDocument: clipText(customer.document, 40),
    customerAddress: getCustomerShippingAddress(customer),
    customerSnapshot: customer,
    ...(isElsewhere && { shipping: redirect(toFields(order.shipping), place.city) }),
  };
}

/**
 * Returns true for orders from the catalog, where the buyer states the destination of each parcel, which may not be
 * their home.
 */
const hasOwnPlace = ({ source }: ShippingOrder, buyer: Fields) =>
  (toText(source).startsWith("catalog") || Boolean(buyer.isCatalogOrderCustomerDraft)) &&
  getCustomerShippingAddress(buyer) !== "";

const PLACE_FIELDS = [
  ...["shippingAddress", "address", "neighborhood", "barrio"],
  ...["city", "department", "state", "cityCode", "localityCode"],
];

const readPlace = (customer: Fields): Fields =>
  Object.fromEntries(PLACE_FIELDS.map((field) => [field, customer[field] ?? ""]));

export const hasMoved = (from: unknown, to: unknown) =>
  Boolean(from && to) && !isSameDaneCity(toText(from), toText(to));

/**
 * Moves the shipping to another city. A quote is kept if it was made for an address that somebody typed, or for the
 * city where the customer lives now.
 */
function redirect(shipping: Fields, city: unknown): Fields {
  const quote = toFields(shipping.envios99);
  const request = toFields(quote.quoteRequest);
  const isForPlace = request.destinoAddress || !hasMoved(toFields(request.destino).nombre, city);
  if (isForPlace) return { ...shipping, city };
  return { ...shipping, city, envios99: { ...quote, quoteRequest: { ...request, destino: null } } };
}
