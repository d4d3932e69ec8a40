import { expect, test } from "vitest";
import { getCashOnDeliveryEditBlockReason, getOrderDialogEditBlockReason } from "./orderEditGuards";

const order = { sourceType: "order", paymentMethod: "Contra entrega", status: "pending_delivery" };

test.each([
  { change: { paymentStatus: "pending" }, reason: /^$/ },
  { change: { paymentStatus: "unpaid" }, reason: /^$/ },
  { change: { paymentStatus: "No pagado" }, reason: /^$/ },
  { change: { paymentStatus: "paid" }, reason: /conciliacion especial/ },
  { change: { status: "delivered" }, reason: /ya fue entregado/ },
  { change: { status: "Pending_delivery" }, reason: /ya fue entregado/ },
  { change: { saleId: "v1" }, reason: /sin venta asociada/ },
  { change: { paymentMethod: "Efectivo" }, reason: /sin venta asociada/ },
  { change: { paymentMethod: "Efectivo", paymentStatus: "pending_delivery" }, reason: /^$/ },
])("an order that is paid at the door, with $change, gives $reason", ({ change, reason }) => {
  expect(getCashOnDeliveryEditBlockReason({ ...order, ...change })).toMatch(reason);
});

test.each([
  { change: {}, reason: /^$/ },
  { change: { saleId: "v1" }, reason: /sin venta asociada/ },
  { change: { shipping: { envios99: { guideNumber: "123456789" } } }, reason: /ya tiene guia 99Envios/ },
  { change: { shipping: { envios99: { quoteId: "q", status: "guide_pending" } } }, reason: /se está generando/ },
  {
    change: { madeToOrderDownPayment: { enabled: true, amount: 5_000, remainingAmount: 9_000 } },
    reason: /ya salieron/,
  },
  {
    change: {
      customOrder: { enabled: true },
      madeToOrderDownPayment: { enabled: true, amount: 0, remainingAmount: 9_000 },
    },
    reason: /tiene un abono: pide a un administrador/,
  },
])("changed without the cart, an order with $change gives $reason", ({ change, reason }) => {
  expect(getOrderDialogEditBlockReason({ ...order, ...change })).toMatch(reason);
});
