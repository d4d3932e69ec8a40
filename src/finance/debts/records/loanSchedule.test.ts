/*
 * Checks the schedules that buildLoanSchedule draws, the conversion of rates, the clamping of due
 * dates and the reading of stored schedules. The loans share one base plan and differ in the terms
 * that each case overrides.
 */
import { expect, test } from "vitest";
import { toMonthlyInterestRate } from "./loanInterest";
import { addMonthsClamped, buildLoanSchedule, normalizeInstallmentSchedule } from "./loanSchedule";

/**
 * The date has no time zone, so it is read as local noon, and the day checks with getDate hold in
 * any zone.
 */
const LOAN = { principal: 1_000_000, annualRate: 2, totalInstallments: 12, firstDueDate: "2026-01-31T12:00:00" };

// The keys of `rows` are positions in the schedule, and the highest one also fixes its length. In
// the case with 600,000 kept, the first month pays 20,000 interest and 580,000 capital; the second
// owes 420,000 plus 8,400, so two rows are enough.
test.each([
  {
    loan: "in twelve installments at 2 %",
    plan: LOAN,
    rows: {
      0: { amount: 94_560, interest: 20_000, capital: 74_560, balanceAfter: 925_440 },
      1: { amount: 94_560, interest: 18_509, capital: 76_051, balanceAfter: 849_389 },
      11: { amount: 94_555, interest: 1_854, capital: 92_701, balanceAfter: 0 },
    },
  },
  {
    loan: "with insurance on the balance",
    plan: { ...LOAN, totalInstallments: 6, insuranceMode: "balance_percent", insuranceRate: 0.5 },
    rows: { 0: { amount: 181_550, interest: 20_000, insurance: 5_000, capital: 156_550 }, 5: { balanceAfter: 0 } },
  },
  {
    loan: "with a fixed insurance",
    plan: { ...LOAN, totalInstallments: 6, monthlyInsurance: 10_000 },
    rows: {
      0: { amount: 188_526, interest: 20_000, insurance: 10_000, capital: 158_526 },
      5: { amount: 188_524, balanceAfter: 0 },
    },
  },
  {
    loan: "in three parts without interest",
    plan: { ...LOAN, annualRate: 0, totalInstallments: 3 },
    rows: { 0: { amount: 333_334 }, 1: { amount: 333_334 }, 2: { amount: 333_332, balanceAfter: 0 } },
  },
  {
    loan: "over six years, in the five that a schedule has",
    plan: { ...LOAN, annualRate: 0, totalInstallments: 72 },
    rows: { 0: { amount: 16_667 }, 59: { balanceAfter: 0 } },
  },
  {
    loan: "in installments that don't even pay the interest",
    plan: { ...LOAN, installmentAmount: 15_000, keepInstallmentAmount: true },
    rows: { 11: { amount: 15_000, capital: 0, balanceAfter: 1_000_000 } },
  },
  {
    loan: "in larger installments, and so in fewer",
    plan: { ...LOAN, installmentAmount: 600_000, keepInstallmentAmount: true },
    rows: { 1: { amount: 428_400, balanceAfter: 0 } },
  },
  { loan: "in no installments", plan: { ...LOAN, totalInstallments: 0 }, rows: {} },
])("a million $loan", ({ plan, rows }) => {
  const schedule = buildLoanSchedule(plan);
  // An empty `rows` gives -1 + 1, so no installments are expected.
  expect(schedule).toHaveLength(Math.max(-1, ...Object.keys(rows).map(Number)) + 1);
  for (const [position, row] of Object.entries(rows)) expect(schedule[Number(position)]).toMatchObject(row);
});

// The two monthly types take the percentage as it is, the nominal annual one divides it by 12, and
// the effective annual one takes the twelfth root.
test.each([
  { rateType: "effective_monthly", monthly: 0.24 },
  { rateType: "nominal_monthly", monthly: 0.24 },
  { rateType: "nominal_annual", monthly: 0.02 },
  { rateType: "effective_annual", monthly: 0.018_087_6 },
])("24 % $rateType is $monthly a month", ({ rateType, monthly }) => {
  expect(toMonthlyInterestRate("24", rateType)).toBeCloseTo(monthly, 7);
});

test("installments of the 31st fall on the last day of shorter months", () => {
  // March has to return to the 31st after February's 28th, which shows that each date is counted
  // from the first and not from the one before.
  const days = buildLoanSchedule({ ...LOAN, totalInstallments: 4 }).map(({ dueDate }) => new Date(dueDate).getDate());
  expect(days).toEqual([31, 28, 31, 30]);
  expect(addMonthsClamped("2024-01-31T12:00:00", 1).getDate()).toBe(29);
});

test("a schedule from elsewhere is put in order", () => {
  // The null is dropped before positions are counted, the row of 0 only afterwards. The row of 400
  // is therefore third and gets index 3, which sorts it before index 7.
  const rows = [{ index: 7, amount: "500", status: "late" }, null, { amount: 0 }, { amount: 400, status: "paid" }];
  expect(normalizeInstallmentSchedule(rows)).toMatchObject([
    { index: 3, amount: 400, status: "paid" },
    { index: 7, id: "installment-7", amount: 500, capital: 500, status: "pending", paidAt: "" },
  ]);
  expect(normalizeInstallmentSchedule("none")).toEqual([]);
});
