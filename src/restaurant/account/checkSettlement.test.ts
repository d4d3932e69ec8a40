import { expect, test } from "vitest";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import { buildRestaurantCheckSettlement, type CheckPayment } from "./checkSettlement";

const order = readRestaurantOrder({
  id: "o1",
  orderNumber: "R-42",
  tableLabel: "Mesa 5",
  account: { checks: [{ id: 7, guestName: "Ana", balanceDue: 50_000 }] },
});

function settle(parts: Record<string, number>, payment: Partial<CheckPayment> = {}) {
  const breakdown = Object.entries(parts).map(([method, amount]) => ({ method, amount, reference: " 123 " }));
  const typed = { checkId: "7", tipAccepted: false, tipAmount: 5_000, settleViaPos: true, breakdown, ...payment };
  return buildRestaurantCheckSettlement({ order, payment: typed, nonce: "n1" });
}

test.each<[Record<string, number>, boolean, string, Record<string, string>]>([
  [{ cash: 30_000, card: 25_000 }, true, "Mixto", { Efectivo: "30000", Tarjeta: "25000" }],
  [{ transfer: 50_000 }, false, "Transferencia", { Transferencia: "50000" }],
  [{ cash: 20_000, al_recibir: 30_000, card: 0 }, false, "Efectivo", { Efectivo: "50000" }],
  [{ gateway: 20_000.004, transfer: 30_000 }, false, "Transferencia", { Transferencia: "50000" }],
])("%j is paid as the till names it", (parts, tipAccepted, paymentMethod, posBreakdown) => {
  const settlement = settle(parts, { tipAccepted });
  expect(settlement).toMatchObject({ paymentMethod, total: tipAccepted ? 55_000 : 50_000, checkLabel: "Ana" });
  expect(Object.fromEntries(settlement.posBreakdown.map((row) => [row.method, row.baseAmount]))).toEqual(posBreakdown);
  expect(settlement.backendPayload).toMatchObject({ checkId: "7", tipAmount: tipAccepted ? 5_000 : 0 });
  expect(settlement.cart[0]).toMatchObject({ name: "Ana · Mesa 5", price: settlement.total, quantity: 1, cost: 0 });
});

test("a check that has gone, and a payment that leaves something open, aren't taken to the till", () => {
  expect(() => settle({ cash: 50_000 }, { checkId: "8" })).toThrow("ya no existe");
  expect(() => settle({ cash: 50_000 }, { tipAccepted: true })).toThrow("deben cubrir exactamente");
});
