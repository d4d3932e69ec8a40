import { expect, test } from "vitest";
import { getLastWorkMethod } from "./saleWallets";

const advance = { enabled: true, amount: 30_000, createdAt: "2026-03-05" };
const later = (payment: object) => ({ ...advance, payments: [{ amount: 10_000, date: "2026-03-06", ...payment }] });
test.each([
  { order: {}, method: "Efectivo" },
  { order: { paymentMethod: "Tarjeta", madeToOrderDownPayment: advance }, method: "Tarjeta" },
  {
    // The carrier collects the rest, and the advance came into an account.
    order: { paymentMethod: "Contra entrega", financeWalletId: "nequi", madeToOrderDownPayment: advance },
    method: "Transferencia",
  },
  { order: { madeToOrderDownPayment: later({ paymentMethod: "Tarjeta" }) }, method: "Tarjeta" },
  {
    order: { paymentMethod: "Tarjeta", madeToOrderDownPayment: later({ paymentMethod: "Efectivo" }) },
    method: "Efectivo",
  },
])("the next part of $order is proposed in $method", ({ order, method }) => {
  expect(getLastWorkMethod(order)).toBe(method);
});
