import { describe, expect, test } from "vitest";
import { pendingOrderViews } from "../../orders/list/pendingOrderViews";
import { STATE_TONES } from "../../ui/controls/statusTones";
import {
  getOrderAccountingChipLabel,
  getOrderCarrierName,
  getOrderCashierLabel,
  getOrderDeliveryChipLabel,
  getOrderDeliveryState,
  getOrderHeaderStatusLabel,
  getOrderPaymentLabel,
} from "./orderLabels";

test.each([
  { order: { sourceType: "layaway", paymentMethod: "Efectivo" }, label: "Fiado" },
  { order: { paymentMethod: "pago contra entrega en efectivo" }, label: "Contra entrega" },
  { order: { paymentMethod: "transferencia bancaria" }, label: "Transferencia" },
  { order: { paymentMethod: "Nequi" }, label: "Nequi" },
  { order: { status: "pending_delivery" }, label: "Contra entrega" },
  { order: {}, label: "Sin método" },
])("$order is paid by $label", ({ order, label }) => {
  expect(getOrderPaymentLabel(order)).toBe(label);
});

const unsent = { status: "pending_shipping", paymentMethod: "Efectivo" };

test.each([
  {
    order: { status: "delivered", paymentMethod: "Contra entrega" },
    header: "Contra entrega",
    chip: "Entregado",
    tone: "success",
  },
  {
    order: { ...unsent, shipping: { enabled: true } },
    header: "Pendiente de envío",
    chip: "Pendiente",
    tone: "warning",
  },
  { order: unsent, header: "Pedido", chip: "Pendiente", tone: "warning" },
  { order: { status: "con_saldo" }, header: "Pedido", chip: "Pendiente", tone: "warning" },
  { order: { status: "stock_unavailable" }, header: "Sin stock", chip: "Sin stock", tone: "danger" },
  { order: { status: "repeated" }, header: "Pedido repetido", chip: "Pagado, por devolver", tone: "danger" },
  { order: { status: "shipped" }, header: "Enviado", chip: "Enviado", tone: "info" },
  { order: { status: "canceled" }, header: "Anulado", chip: "Anulado", tone: "danger" },
  { order: { status: "anulado" }, header: "Pedido", chip: "Anulado", tone: "danger" },
])("$order says «$header» and «$chip», as $tone", ({ order, header, chip, tone }) => {
  expect(getOrderHeaderStatusLabel(order)).toBe(header);
  expect(getOrderDeliveryChipLabel(order)).toBe(chip);
  expect(STATE_TONES[getOrderDeliveryState(order)]).toBe(tone);
});

test.each([
  { days: 6, says: ["Pendiente de entrega", "Pendiente"] },
  // A dress can hang there for a month, and its card still offers "Marcar como entregado".
  { days: 8, says: ["Pedido", "Pendiente"] },
])("paid work that nobody has marked as fetched reads $says after $days days", ({ days, says }) => {
  const completedAt = new Date(Date.now() - days * 86_400_000).toISOString();
  const work = { paymentStatus: "paid", customOrder: { enabled: true, isCompleted: true, completedAt } };
  expect([getOrderHeaderStatusLabel(work), getOrderDeliveryChipLabel(work)]).toEqual(says);
});

const advance = { enabled: true, remainingAmount: 20_000 };
const owed = { paymentMethod: "Fiado", status: "delivered", layawayRemainingBalance: 9_000 };

test.each([
  { order: { status: "canceled", sourceType: "sale" }, label: "Anulado" },
  { order: { status: "cancelada" }, label: "Anulado" },
  { order: { paymentMethod: "Efectivo", madeToOrderDownPayment: advance }, label: "Abono contabilizado" },
  {
    order: { paymentMethod: "Efectivo", madeToOrderDownPayment: { ...advance, amount: 0 } },
    label: "Pendiente contabilizar",
  },
  { order: { madeToOrderDownPayment: { ...advance, remainingAmount: 0 } }, label: "Pendiente contabilizar" },
  { order: { paymentStatus: "PAID" }, label: "Contabilizado" },
  { order: { ...owed, layawayPaidAmount: 0 }, label: "Pendiente contabilizar" },
  { order: { ...owed, layawayPaidAmount: 4_000 }, label: "Abono contabilizado" },
  { order: { ...owed, layawayRemainingBalance: 0 }, label: "Contabilizado" },
  { order: { paymentMethod: "Contra entrega", status: "pending_delivery" }, label: "Pendiente contabilizar" },
])("the money of $order is «$label»", ({ order, label }) => {
  expect(getOrderAccountingChipLabel(order)).toBe(label);
});

describe("names", () => {
  const profiles = [{ id: "p1", name: "Ana María" }];
  test.each([
    { order: { sellerId: "p1", profileNameSnapshot: "Ana" }, cashier: "Ana María" },
    { order: { profileId: "gone", sellerId: "p1", sellerName: "Luis" }, cashier: "Luis" },
    { order: {}, cashier: "Sin perfil registrado" },
  ])("of the cashier: $cashier", ({ order, cashier }) => {
    expect(getOrderCashierLabel(order, profiles)).toBe(cashier);
  });

  test("of the carrier", () => {
    const envios99 = { provider: "99envios", transportadora: { nombre: " Rápida " } };
    expect(getOrderCarrierName({ shipping: { envios99, carrierName: "Otra" } })).toBe("Rápida");
    expect(getOrderCarrierName({ shipping: { carrierName: "Otra" } })).toBe("Otra");
    expect(getOrderCarrierName({})).toBe("");
  });
});

test("one order can wait for its parcel and for its money", () => {
  const order = { status: "pending_delivery", paymentMethod: "Contra entrega" };
  expect(pendingOrderViews.map((view) => view.includes(order))).toEqual([true, true]);
  expect(pendingOrderViews.map((view) => view.includes({ ...order, shippedAt: "2026-03-05" }))).toEqual([false, true]);
});
