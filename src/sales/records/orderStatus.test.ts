import { expect, test } from "vitest";
import { isCustomOrderFinished, isOrderDispatched, isRealShippingQuote, orderHasShipping } from "./orderStatus";

test.each([
  { order: { status: "Entregado" }, isDispatched: true },
  { order: { status: "shipped" }, isDispatched: false },
  { order: { shipping: { sentAt: "2026-03-05" } }, isDispatched: true },
  { order: { shipping: { logisticsStatus: "in_transit" } }, isDispatched: true },
  {
    order: { shipping: { logisticsStatus: "sent", envios99: { quoteId: "q1", status: "quoted" } } },
    isDispatched: false,
  },
])("$order has left the store: $isDispatched", ({ order, isDispatched }) => {
  expect(isOrderDispatched(order)).toBe(isDispatched);
});

test.each([
  { customOrder: undefined, isFinished: true },
  { customOrder: { enabled: true, statusId: "production" }, isFinished: false },
  { customOrder: { enabled: true, statusId: "production", completedAt: "2026-03-05" }, isFinished: true },
  { customOrder: { enabled: true, statusLabel: "Terminado" }, isFinished: true },
  { customOrder: { enabled: true, statusId: "listo", statuses: [{ id: "Listo", final: true }] }, isFinished: true },
])("nothing is left to make of $customOrder: $isFinished", ({ customOrder, isFinished }) => {
  expect(isCustomOrderFinished({ customOrder })).toBe(isFinished);
});

test.each([
  { order: { paymentMethod: "Contra entrega" }, isSent: true },
  { order: { shipping: { enabled: "true" } }, isSent: true },
  { order: { shippingTotal: 5_000 }, isSent: true },
  { order: { shipping: { quoteSnapshot: { carrierName: "Mensajeros" } } }, isSent: true },
  { order: { envios99: { guideNumber: "123" } }, isSent: true },
  { order: { shipping: { enabled: false, amount: 0 }, paymentMethod: "Efectivo" }, isSent: false },
])("$order is sent: $isSent", ({ order, isSent }) => {
  expect(orderHasShipping(order)).toBe(isSent);
});

const quote = { provider: "99envios", quoteId: "q1" };

test.each([
  { ...quote, isReal: false },
  { ...quote, dryRun: false, isReal: true },
  { ...quote, realRequest: true, isReal: true },
  { ...quote, mode: "Real-Backend", isReal: true },
  { ...quote, mode: "Real-Backend", dryRun: true, isReal: false },
  { ...quote, mode: "dry-run", realRequest: true, isReal: false },
  { ...quote, mode: "Manual", dryRun: false, isReal: false },
  { provider: "99envios", dryRun: false, isReal: false },
])("a carrier really offered %o", ({ isReal, ...offered }) => {
  expect(isRealShippingQuote(offered)).toBe(isReal);
});
