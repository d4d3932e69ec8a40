import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { firstText } from "../../../core/rules/text";
import { buildWhatsAppChatLink } from "../../../core/rules/whatsApp";
import type { CustomerRecord } from "../../../customers/customerRecord";

/** From an order to the chat with its customer; empty without a number. */
export type GetChatLink = (order: Fields) => string;

/** Each card of a list asks, at every letter that is typed above it: nobody looks through all customers for that. */
export function createChatLinks(customers: readonly CustomerRecord[]): GetChatLink {
  const customersById = new Map(customers.map((customer) => [customer.id, customer]));
  return (order) => {
    const customer = customersById.get(firstText(order.customerId, toFields(order.customerSnapshot).id));
    return buildWhatsAppChatLink(order, customer && [customer]);
  };
}
