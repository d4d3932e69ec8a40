/*
 * Checks the preview against worked amounts for credits, equal parts, free payments and insurance.
 */
import { expect, test } from "vitest";
import { emptyDebtForm } from "../records/debtForms";
import { previewDebt } from "./previewDebt";

/**
 * `as const` keeps "credit" as a literal, which the mode of the form needs.
 */
const credit = { mode: "credit", principal: "1000000", annualRate: "2", totalInstallments: "12" } as const;

// With insurance, 120,000 over 12 months is 10,000 plus 1,000 each, so 11,000 and 132,000 in all.
// In three parts, 100,000 starts with 33,334, and the other two share the remaining 66,666.
test.each([
  {
    what: "a loan with interest",
    typed: credit,
    preview: { installmentAmount: 94_560, pendingCount: 12, interest: 134_715, total: 1_134_715 },
  },
  {
    what: "a sum in three parts, whatever is typed for each",
    typed: { principal: "100000", remainingInstallments: "3", installmentAmount: "50000" },
    preview: { installmentAmount: 33_334, pendingCount: 3, interest: 0, total: 100_000 },
  },
  {
    what: "a loan that is partly paid already",
    typed: { ...credit, principal: "900000", annualRate: "", paidInstallments: "3" },
    preview: { installmentAmount: 100_000, pendingCount: 9, total: 900_000 },
  },
  {
    what: "a sum that each pays as they can",
    typed: { principal: "100000", installmentsEnabled: false },
    preview: { installmentAmount: 0, pendingCount: 0, interest: null, insurance: 0, total: 0 },
  },
  {
    what: "insurance on top",
    typed: { ...credit, annualRate: "", principal: "120000", monthlyInsurance: "1000" },
    preview: { installmentAmount: 11_000, insurance: 12_000, total: 132_000 },
  },
])("the form shows what it comes to: $what", ({ typed, preview }) => {
  // The due date is fixed so that the result doesn't depend on the day of the run. `toMatchObject`
  // compares just the fields that a case names.
  expect(previewDebt({ ...emptyDebtForm, ...typed, nextDueDate: "2026-04-30" })).toMatchObject(preview);
});
