import { expect, test } from "vitest";
import { isFinanceEligibleSale, isOrderDelivered, isOrderPaid, isUndoneSale, isVoid } from "./orderState";

test.each([
  { record: { status: "canceled" }, isDone: "void" },
  { record: { status: " Anulada " }, isDone: "void" },
  { record: { status: "ELIMINADO" }, isDone: "void" },
  { record: { status: "reversed" }, isDone: "void" },
  { record: { orderStatus: "voided" }, isDone: "void" },
  { record: { paymentStatus: "cancelled" }, isDone: "void" },
  { record: { status: "pending", paymentStatus: "cancelled" }, isDone: "undone" },
  { record: { status: "refunded" }, isDone: "undone" },
  { record: { status: "completed", paymentStatus: "paid" }, isDone: "sold" },
  { record: {}, isDone: "sold" },
])("$record is $isDone", ({ record, isDone }) => {
  expect(isVoid(record) ? "void" : isUndoneSale(record) ? "undone" : "sold").toBe(isDone);
});

test.each([
  { status: "Entregado", isDelivered: true },
  { status: "order_delivered", isDelivered: true },
  { status: "completed", isDelivered: true },
  { status: "no entregado", isDelivered: false },
  { status: "not_delivered", isDelivered: false },
  { status: "un-delivered", isDelivered: false },
  { status: "undelivered", isDelivered: false },
  { status: "incomplete", isDelivered: false },
  { status: "en camino", isDelivered: false },
])("«$status» says delivered: $isDelivered", ({ status, isDelivered }) => {
  expect(isOrderDelivered({ shippingStatus: status })).toBe(isDelivered);
  expect(isOrderDelivered({ status: "no", customOrder: { statusId: status } })).toBe(isDelivered);
  expect(isFinanceEligibleSale({ paymentMethod: "Contra entrega", deliveryStatus: status })).toBe(isDelivered);
  expect(isOrderDelivered({ status, shipping: { deliveredAt: "2026-03-05" } })).toBe(true);
});

const partlyPaid = {
  paymentMethod: "Contra entrega",
  deliveredAt: "2026-03-05",
  customOrder: { enabled: true },
  madeToOrderDownPayment: { enabled: true, remainingAmount: 9 },
};
const askToCollect = (AplicaContrapago: boolean) => ({ envios99: { provider: "99envios", AplicaContrapago } });

test.each([
  { order: { paymentMethod: "Nequi" }, isPaid: true },
  { order: { paymentMethod: "Efectivo", paymentStatus: "pending_payment" }, isPaid: false },
  { order: { paymentMethod: "Efectivo", paymentStatus: "no pagado" }, isPaid: false },
  { order: { paymentMethod: "Transferencia", paymentStatus: "awaiting_manual_transfer" }, isPaid: false },
  { order: { paymentMethod: "Fiado", paymentStatus: "paid" }, isPaid: true },
  { order: { paymentMethod: "Fiado", paymentStatus: "partial", status: "delivered" }, isPaid: false },
  { order: { paymentMethod: "Fiado", layawayRemainingBalance: 0, status: "con_saldo" }, isPaid: true },
  // What older versions had left of 4,000.40 that were paid with the 4,000 on the screen.
  { order: { paymentMethod: "Fiado", layawayRemainingBalance: 0.4, paymentStatus: "partial" }, isPaid: true },
  { order: { paymentMethod: "Fiado", layawayRemainingBalance: 0.6, paymentStatus: "partial" }, isPaid: false },
  { order: { paymentMethod: "Fiado", layawayRemainingBalance: 500, paymentStatus: "paid" }, isPaid: false },
  { order: { paymentMethod: "Fiado", layawayRemainingBalance: 0, status: "anulado" }, isPaid: false },
  { order: { paymentStatus: "Pagado" }, isPaid: true },
  { order: { paymentStatus: "not_paid" }, isPaid: false },
  { order: { paymentStatus: "unpaid" }, isPaid: false },
  { order: { paymentStatus: "paid", status: "voided" }, isPaid: false },
  { order: { paymentStatus: "paid", status: "not cancelled" }, isPaid: true },
  { order: { paymentMethod: "Contra entrega", paymentStatus: "paid" }, isPaid: false },
  { order: { paymentMethod: "cash_on_delivery" }, isPaid: false },
  { order: { paymentMethod: "Contra entrega", deliveredAt: "2026-03-05" }, isPaid: true },
  { order: { ...partlyPaid, shipping: askToCollect(true) }, isPaid: true },
  { order: { ...partlyPaid, shipping: askToCollect(false) }, isPaid: false },
  { order: { ...partlyPaid, madeToOrderDownPayment: {}, shipping: askToCollect(false) }, isPaid: true },
  { order: {}, isPaid: false },
])("$order is paid: $isPaid", ({ order, isPaid }) => {
  expect(isOrderPaid(order)).toBe(isPaid);
});
