import { expect, test } from "vitest";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { getOrderEditTransaction } from "./editRoad";

const order: OrderListEntry = {
  id: "o1",
  storeId: "s1",
  sourceType: "order",
  status: "pending_delivery",
  orderNumber: "QV-7",
  paymentMethod: "Contra entrega",
  paymentStatus: "pending_delivery",
};
const sale = { id: "v1", storeId: "s1", paymentMethod: "Efectivo", orderNumber: "QV-8" };
const layaway = { id: "f1", storeId: "s1", status: "con_saldo", total: 30_000, remainingBalance: 10_000 };
const page = { activeStoreId: "s1", sales: [sale], layaways: [layaway] };

const guide = { shipping: { envios99: { guideNumber: "123456789" } } };
const advance = {
  customOrder: { enabled: true },
  madeToOrderDownPayment: { enabled: true, amount: 5_000, remainingAmount: 9_000 },
};
const delivered = { status: "delivered", paymentStatus: "paid", saleId: "v1" };

test.each<{ change: Partial<OrderListEntry>; opens: object }>([
  { change: {}, opens: { id: "o1" } },
  { change: delivered, opens: { id: "v1" } },
  { change: { ...delivered, id: "sale-v1", sourceType: "sale" }, opens: { id: "v1" } },
  {
    change: { ...advance, paymentMethod: "Efectivo", paymentStatus: "partial", status: "pending" },
    opens: { id: "o1" },
  },
  { change: { ...advance, status: "pending", shipping: { enabled: true, amount: 8_000 } }, opens: { id: "o1" } },
  { change: { layawayId: "f1" }, opens: { id: "f1", transactionKind: "layaway", sourceType: "layaway" } },
  { change: { paymentMethod: "Fiado" }, opens: { id: "o1", transactionKind: "layaway" } },
])("an administrator changes an order with $change in the cart, from $opens", ({ change, opens }) => {
  expect(getOrderEditTransaction({ ...order, ...change }, page)).toMatchObject({ transaction: opens, reason: "" });
});

test.each<{ change: Partial<OrderListEntry>; sales?: (typeof sale & { status?: string })[]; reason: RegExp }>([
  { change: { status: "Anulado" }, reason: /anulados o eliminados no se pueden editar/ },
  { change: { ...advance, shippedAt: "2026-05-09T15:00:00.000Z" }, reason: /ya salieron/ },
  { change: { ...advance, shipping: { envios99: { quoteId: "q" } } }, reason: /lleva una transportadora/ },
  { change: guide, reason: /ya tiene guia 99Envios/ },
  { change: delivered, sales: [{ ...sale, status: "canceled" }], reason: /vinculada esta anulada/ },
  { change: delivered, sales: [{ ...sale, paymentMethod: "Fiado" }], reason: /desde Cartera/ },
  { change: delivered, sales: [], reason: /^No se encontro la venta vinculada/ },
  { change: { paymentMethod: "Efectivo", paymentStatus: "pending" }, reason: /^Solo se editan pedidos contra entrega/ },
  { change: { layawayId: "f2", status: "paid" }, reason: /^Este fiado ya fue pagado por completo/ },
])("an administrator hears $reason", ({ change, sales = page.sales, reason }) => {
  const found = getOrderEditTransaction({ ...order, ...change }, { ...page, sales });
  expect(found).toEqual({ transaction: null, reason: expect.stringMatching(reason) });
});
