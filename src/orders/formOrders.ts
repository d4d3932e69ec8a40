import { type Fields, toFields } from "../core/rules/cloudValues";
import { firstText, toLowerText, toText } from "../core/rules/text";
import type { CustomerRecord } from "../customers/customerRecord";
import { isCustomOrderUnderway } from "../sales/customOrders/customOrderState";
import { isPublicFormRecord } from "../sales/inbox/catalogInbox";
import { type FormAnswerRow, getOrderFormAnswers } from "../sales/records/formAnswers";
import { findOrderDeliveryAddress } from "../sales/records/orderAgreement";
import { getOrderCustomerName } from "../sales/records/orderCustomer";

/** The buyer answered the store's form. */
export function isPublicFormOrder(order: Fields): boolean {
  return (
    isPublicFormRecord(order) ||
    order.sourceType === "public_customer_form" ||
    Boolean(order.formAnswers || order.publicFormSnapshot)
  );
}

/**
 * Who the buyer is and what they answered. The form also asks for a phone that the order has already, so each value
 * appears once.
 */
export function getOrderFormContactRows(order: Fields): FormAnswerRow[] {
  const snapshot = toFields(order.customerSnapshot);
  const contact = [
    { id: "name", label: "Nombre", value: getOrderCustomerName(order) },
    { id: "phone", label: "Teléfono", value: firstText(order.customerPhone, snapshot.phone) },
    { id: "document", label: "Documento", value: firstText(order.customerDocument, snapshot.document) },
    { id: "email", label: "Correo", value: firstText(order.customerEmail, snapshot.email) },
    { id: "address", label: "Dirección", value: firstText(order.customerAddress, snapshot.address) },
    { id: "city", label: "Ciudad", value: firstText(order.customerCity, snapshot.city) },
  ].filter(({ value }) => value !== "");
  const taken = new Set([""]);
  return [...contact, ...getOrderFormAnswers(order)].filter(({ id }) => {
    const key = toLowerText(id);
    return !taken.has(key) && taken.add(key);
  });
}

/** The same rows as a text, for a chat. */
export function buildFormAnswersText(order: Fields): string {
  const number = toText(order.orderNumber).trim();
  const title = `Respuesta de formulario${number && ` #${number}`}`;
  return [title, ...getOrderFormContactRows(order).map(({ label, value }) => `${label}: ${value}`)].join("\n");
}

/** Whom to call about an order that is being made, and where to bring it. */
export interface CustomOrderContact<Order extends Fields = Fields> {
  id: string;
  orderNumber: string;
  name: string;
  phone: string;
  address: string;
  order: Order;
}

export function listOpenCustomOrderContacts<Order extends Fields>(
  orders: readonly Order[],
  customers: readonly CustomerRecord[],
): CustomOrderContact<Order>[] {
  const customersById = new Map(customers.map((customer) => [customer.id, customer]));
  return orders.filter(isCustomOrderUnderway).map((order) => {
    const customer = toFields(customersById.get(toText(order.customerId).trim()));
    const snapshot = toFields(order.customerSnapshot);
    const buyer = { ...customer, ...snapshot };
    return {
      id: toText(order.id),
      orderNumber: toText(order.orderNumber),
      name: firstText(getOrderCustomerName(order), customer.name) || "Cliente",
      phone: firstText(order.customerPhone, snapshot.phone, customer.phone),
      // The snapshot of somebody who had no address then has an empty one.
      address: findOrderDeliveryAddress({ ...order, customerSnapshot: buyer }) || firstText(customer.address),
      order,
    };
  });
}
