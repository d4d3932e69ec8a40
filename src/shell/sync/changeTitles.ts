import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { OutboxEntityType, OutboxOperation } from "../../local-first/outboxTypes";

/** How a change that waits on the device is told to people. */
const NAMES: Partial<Record<OutboxEntityType, string>> = {
  sale: "Venta #",
  order: "Pedido #",
  restaurant_order: "Operación restaurante #",
  layaway: "Fiado #",
  customer: "Cliente ",
  product: "Producto ",
  category: "Categoria ",
  settings: "Configuracion ",
  supplier: "Proveedor ",
  supplier_purchase: "Compra proveedor ",
  supplier_payable: "Deuda proveedor ",
  supplier_payment: "Pago proveedor ",
  finance: "Movimiento ",
};

const SUBJECTS = [
  "sale",
  "order",
  "layaway",
  "appliedLayaway",
  "customer",
  "product",
  "category",
  "supplier",
  "record",
  "entity",
];

export function getOutboxOperationTitle({ entityType, entityId, clientMutationId, payload }: OutboxOperation): string {
  if (payload.type === "reversal") {
    const { orderNumber, invoiceNumber, saleNumber } = toFields(payload.originalRecord);
    return `Reverso #${firstText(orderNumber, invoiceNumber, saleNumber, payload.orderNumber, entityId)}`;
  }
  const subject = toFields(SUBJECTS.map((name) => payload[name]).find(Boolean));
  const { orderNumber, invoiceNumber, name } = subject;
  const label = firstText(orderNumber, invoiceNumber, name, payload.orderNumber, payload.title, entityId);
  return `${NAMES[entityType] ?? "Operacion "}${label || clientMutationId}`;
}
