import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { firstText } from "../../../core/rules/text";
import { buildWhatsAppChatLink } from "../../../core/rules/whatsApp";
import type { CustomerRecord } from "../../../customers/customerRecord";

/** The address of the chat with an order's customer; empty without a number. */
export type GetChatLink = (order: Fields) => string;

/** Finds the customers' numbers with an index: each card of the list asks at every letter that is typed above it. */
export function createChatLinks(customers: readonly CustomerRecord[]): GetChatLink {
  const customersById = new Map(customers.map((customer) => [customer.id, customer]));
  return (order) => {
    const customer = customersById.get(firstText(order.customerId, toFields(order.customerSnapshot).id));
    return buildWhatsAppChatLink(order, customer && [customer]);
  };
}
