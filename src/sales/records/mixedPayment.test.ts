import { expect, test } from "vitest";
import { inCurrency } from "../../core/rules/money";
import { EUROS } from "../../core/rules/testing/currencies";
import { computeMixedPaymentAllocation, getPaymentMethodAmount, normalizePaymentBreakdown } from "./mixedPayment";

const cash = { method: "Efectivo", baseAmount: "60.000" };
const card = { method: "Tarjeta", baseAmount: "40.000" };

test("the card's share carries the surcharge", () => {
  const split = { allocations: [cash, card], baseTotal: 100_000, cardSurchargePercent: 5 };
  expect(computeMixedPaymentAllocation({ ...split, cardSurchargeEnabled: true })).toMatchObject({
    isValid: true,
    cardSurchargeAmount: 2_000,
    total: 102_000,
    breakdown: [{ amount: 60_000 }, { amount: 42_000, surchargePercent: 5 }],
  });
  expect(computeMixedPaymentAllocation(split)).toMatchObject({ isValid: true, total: 100_000 });
});

test.each([
  { allocations: [cash], baseTotal: 60_000, problem: "Agrega al menos dos métodos de pago." },
  {
    allocations: [cash, { method: " EFECTIVO ", baseAmount: "40.000" }],
    baseTotal: 100_000,
    problem: "Agrega al menos dos métodos de pago.",
  },
  {
    allocations: [cash, { method: "Tarjeta", baseAmount: "" }],
    baseTotal: 60_000,
    problem: "Ingresa un valor mayor a cero para cada método.",
  },
  { allocations: [cash, card], baseTotal: 101_500, problem: "Falta asignar 1500." },
  { allocations: [cash, card], baseTotal: 98_500, problem: "Los valores exceden el total por 1500." },
])("a split of $baseTotal can be refused: $problem", ({ allocations, baseTotal, problem }) => {
  const split = computeMixedPaymentAllocation({ allocations, baseTotal });
  expect(split).toMatchObject({ isValid: false, validationMessage: problem });
});

test.each([
  { cashPaid: "30.1", sum: { isValid: true, cardSurchargeAmount: 1.01, total: 51.31 } },
  { cashPaid: "30", sum: { isValid: false, validationMessage: "Falta asignar €\u00a00,10." } },
  { cashPaid: "31.15", sum: { isValid: false, validationMessage: "Los valores exceden el total por €\u00a01,05." } },
])("50,30 are shared out to the cent, $cashPaid of them in cash", ({ cashPaid, sum }) => {
  const allocations = [
    { method: "Efectivo", baseAmount: cashPaid },
    { method: "Tarjeta", baseAmount: "20.2" },
  ];
  const split = { allocations, baseTotal: 50.3, cardSurchargeEnabled: true, cardSurchargePercent: 5 };
  expect(inCurrency(EUROS, () => computeMixedPaymentAllocation(split))).toMatchObject(sum);
});

test("a total with decimals is rounded, not read as a typed text", () => {
  const total = computeMixedPaymentAllocation({ baseTotal: 13_333.333333333334 });
  expect(total.baseTotal).toBe(13_333);
});

test("a stored breakdown tells what was paid with each method", () => {
  const paymentBreakdown = [
    { paymentMethod: "tarjeta", amount: 10_500, surchargeAmount: 500 },
    { name: "Efectivo", amount: 0 },
    { method: "Bono", amount: 5_000 },
  ];
  expect(normalizePaymentBreakdown({ paymentBreakdown })).toEqual([
    { method: "Tarjeta", baseAmount: 10_000, surchargePercent: 0, surchargeAmount: 500, amount: 10_500 },
  ]);
  expect(getPaymentMethodAmount({ paymentBreakdown }, "Tarjeta")).toBe(10_500);
  expect(getPaymentMethodAmount({ paymentMethod: "Efectivo", total: 8_000 }, "Efectivo")).toBe(8_000);
  expect(getPaymentMethodAmount({ paymentMethod: "Efectivo", total: 8_000 }, "Tarjeta")).toBe(0);
});
