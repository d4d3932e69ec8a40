import { expect, test } from "vitest";
import { buildLoanSchedule } from "./loanSchedule";

const LOAN = { principal: 1_000_000, annualRate: 2, totalInstallments: 12, firstDueDate: "2026-01-31T12:00:00" };

const describe = (schedule: ReturnType<typeof buildLoanSchedule>) =>
  schedule.map(({ amount, interest, insurance, capital }) => [amount, interest, insurance, capital]);

test.each([
  {
    loan: "twelve installments at 2 %",
    plan: LOAN,
    rows: {
      0: [94_560, 20_000, 0, 74_560],
      1: [94_560, 18_509, 0, 76_051],
      11: [94_555, 1_854, 0, 92_701],
    },
  },
  {
    loan: "with insurance on the balance",
    plan: { ...LOAN, totalInstallments: 6, insuranceMode: "balance_percent", insuranceRate: 0.5 },
    rows: { 0: [181_550, 20_000, 5_000, 156_550] },
  },
  {
    loan: "with a fixed insurance",
    plan: { ...LOAN, totalInstallments: 6, monthlyInsurance: 10_000 },
    rows: { 0: [188_526, 20_000, 10_000, 158_526], 5: [188_524] },
  },
  {
    loan: "in three parts without interest",
    plan: { ...LOAN, annualRate: 0, totalInstallments: 3 },
    rows: { 0: [333_334, 0, 0, 333_334], 1: [333_334, 0, 0, 333_334], 2: [333_332, 0, 0, 333_332] },
  },
])("a million $loan", ({ plan, rows }) => {
  const schedule = buildLoanSchedule(plan);
  expect(schedule).toHaveLength(plan.totalInstallments);
  expect(schedule.at(-1)?.balanceAfter).toBe(0);
  for (const [position, row] of Object.entries(rows)) {
    expect(describe(schedule)[Number(position)]?.slice(0, row.length)).toEqual(row);
  }
});
