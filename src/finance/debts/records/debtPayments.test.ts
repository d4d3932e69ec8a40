import { expect, test } from "vitest";
import { applyBalanceAdjustments, applyDebtPayment } from "./debtPayments";
import { normalizeFinanceDebt } from "./normalizeFinanceDebt";

const STORE = "la-esquina";
const loan = normalizeFinanceDebt(
  { id: "loan", mode: "credit", principal: 1_000_000, annualRate: 2, totalInstallments: 12 },
  STORE,
);

test.each([
  {
    given: "the installment",
    payment: { amount: 94_560 },
    split: [74_560, 20_000],
    paid: 1,
    rows: [94_560, 11, 94_555],
  },
  {
    given: "a part",
    payment: { amount: 30_000, kind: "partial" },
    split: [10_000, 20_000],
    paid: 0,
    rows: [94_560, 12, 94_555],
  },
  { given: "two", payment: { amount: 189_120 }, split: [150_611, 38_509], paid: 2, rows: [94_560, 10, 94_555] },
  {
    given: "one and a half",
    payment: { amount: 141_840 },
    split: [74_560 + 47_280 - 18_509, 38_509],
    paid: 1,
    rows: [94_560, 11, 94_555],
  },
  {
    given: "100,000 more, for a shorter term",
    payment: { amount: 194_560, overpayMode: "capital_term" },
    split: [174_560, 20_000],
    paid: 1,
    rows: [94_560, 10, 65_363],
  },
  {
    given: "100,000 more, for smaller installments",
    payment: { amount: 194_560, overpayMode: "capital_payment" },
    split: [174_560, 20_000],
    paid: 1,
    rows: [84_342, 11, 84_340],
  },
] as const)("paying $given", ({ payment, split, paid, rows }) => {
  const after = applyDebtPayment(loan, payment, STORE);
  const [booked] = after.payments;
  expect([booked?.capital, booked?.interest]).toEqual(split);
  expect(after.currentBalance).toBe(1_000_000 - split[0]);
  expect(after.paidInstallments).toBe(paid);
  const pending = after.installmentSchedule.filter((row) => row.status === "pending");
  expect([pending[0]?.amount, pending.length, pending.at(-1)?.amount]).toEqual(rows);
});

test("more is owed on a debt in equal parts: it takes longer", () => {
  let debt = normalizeFinanceDebt({ principal: 450_000, totalInstallments: 5 }, STORE);
  debt = applyDebtPayment(debt, { amount: 180_000 }, STORE);
  const adjustment = { id: "more", amount: 100_000, note: "", date: "", appliedAt: new Date().toISOString() };
  debt = applyBalanceAdjustments(debt, [{ ...adjustment, balanceBefore: 0, balanceAfter: 0 }], STORE);
  expect([debt.principal, debt.currentBalance]).toEqual([550_000, 370_000]);
  expect(debt.installmentSchedule.map((row) => row.amount)).toEqual([
    ...[90_000, 90_000, 90_000, 90_000, 90_000],
    ...[90_000, 10_000],
  ]);
});
