import { toFields } from "../../core/rules/cloudValues";
import { firstText, toLowerText } from "../../core/rules/text";
import type { OutboxOperation } from "../outboxTypes";
import { getReversalReference, isReversalOperation } from "./reversalQueue";

/** What people call each kind of record. Those with a number are told by it. */
const PREFIXES: Record<string, string> = {
  sale: "Venta #",
  order: "Pedido #",
  restaurant_order: "Operación restaurante #",
  layaway: "Fiado #",
  customer: "Cliente ",
  product: "Producto ",
  supplier: "Proveedor ",
  supplier_purchase: "Compra proveedor ",
  supplier_payable: "Deuda proveedor ",
  supplier_payment: "Pago proveedor ",
  finance: "Movimiento ",
  internal_chat: "Chat ",
  support_chat: "Chat ",
};

const SUBJECTS = [
  ...["sale", "order", "layaway", "appliedLayaway", "customer", "product", "record", "entity"],
  ...["category", "supplier", "finance"],
];

/** How a change that waits on the device is told to people. */
export function getOutboxOperationTitle(operation: OutboxOperation): string {
  if (isReversalOperation(operation)) {
    const reference = getReversalReference(operation);
    return reference ? `Reverso #${reference}` : "Reverso";
  }
  const payload = toFields(operation.payload);
  const { orderNumber, invoiceNumber, name, note, walletName } = toFields(
    SUBJECTS.map((key) => payload[key]).find(Boolean),
  );
  const label = firstText(
    ...[orderNumber, invoiceNumber, name, payload.orderNumber, payload.title],
    // Money has no name or number: it is told by what it was for, or by its account.
    ...[note, walletName],
    ...[operation.entityId, operation.clientMutationId],
  );
  const entityType = toLowerText(firstText(operation.entityType, payload.entityType));
  const prefix = PREFIXES[entityType] ?? "Operacion ";
  return label ? prefix + label : `${prefix.replace(/ #?$/, "")} local`;
}
