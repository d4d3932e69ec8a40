/*
 * Checks the portfolio totals, contact groups, filters, interest figures and display helpers
 * against four shared debts: a loan with interest, one in three installments, one paid off and one
 * without installments. They are normalized once, and both payment scenarios start from the same
 * unpaid loan, so changing an amount here shifts the expected numbers in several tests.
 */
import { expect, test } from "vitest";
import { amountTextSizeClass, debtReminderNotificationId } from "./debtDisplay";
import { applyDebtPayment } from "./debtPayments";
import { filterDebts, groupDebtsByContact, searchDebtContacts, summarizeDebts } from "./debtSummaries";
import { getDebtInterestSummary } from "./interestSummary";
import { normalizeFinanceDebt } from "./normalizeFinanceDebt";

const STORE = "la-esquina";
const ana = { contactId: "ana", contactName: "Ana" };
const [loan, shelf, paid, open] = [
  {
    name: "Banco",
    mode: "credit",
    principal: 1_000_000,
    annualRate: 2,
    totalInstallments: 12,
    nextDueDate: "2026-03-05",
  },
  { ...ana, name: "Vitrina", principal: 300_000, totalInstallments: 3, nextDueDate: "2026-02-10", contactPhone: "300" },
  { ...ana, name: "Nevera", principal: 50_000, currentBalance: 0, contactPhone: "301" },
  { name: "Préstamo de Luz", principal: 20_000, installmentsEnabled: false, contactId: "luz" },
].map((debt) => normalizeFinanceDebt(debt, STORE)) as [Debt, Debt, Debt, Debt];
type Debt = ReturnType<typeof normalizeFinanceDebt>;

test("the portfolio adds up what is still owed and names the next payment", () => {
  // The total is 1,000,000 + 300,000 + 20,000. The monthly figure is 94,560 for the loan plus
  // 100,000 for Vitrina; the debt without installments adds nothing to it.
  expect(summarizeDebts([loan, shelf, paid, open])).toMatchObject({
    activeDebts: [loan, shelf, open],
    paidDebts: [paid],
    totalDebt: 1_320_000,
    monthlyAverage: 194_560,
    remainingMonths: 12,
    nextPayment: { debt: shelf, index: 1, sequenceIndex: 1, amount: 100_000 },
  });
  expect(summarizeDebts([])).toEqual({
    activeDebts: [],
    paidDebts: [],
    totalDebt: 0,
    monthlyAverage: 0,
    remainingMonths: 0,
    nextPayment: null,
  });
});

test("people are found by their names and by those of their debts", () => {
  const contacts = groupDebtsByContact([loan, shelf, paid, open]);
  // The loan has no contact and so appears under nobody. Ana's phone is 301 because Nevera comes
  // after Vitrina in the list.
  expect(contacts).toMatchObject([
    { name: "Ana", phone: "301", activeRecords: [shelf], completedRecords: [paid], monthlyInstallment: 100_000 },
    { name: "Contacto sin nombre", totalBalance: 20_000, monthlyInstallment: 0 },
  ]);
  expect(searchDebtContacts(contacts, " PRÉSTAMO ")).toEqual([contacts[1]]);
  expect(searchDebtContacts(contacts, "")).toEqual(contacts);
  expect(filterDebts([loan, shelf, paid], { type: "simple", contactId: "ana" })).toEqual([shelf, paid]);
  expect(filterDebts([loan, shelf])).toEqual([loan, shelf]);
});

test("who pays ahead saves interest, and a begun installment counts its interest once", () => {
  const original = { applicable: true, originalInterest: 134_715 };
  // Interest is paid first, so all 5,000 go to it: 134,715 - 5,000 leaves 129,715 pending, and
  // nothing is saved.
  const begun = applyDebtPayment(loan, { amount: 5_000 }, STORE);
  expect(getDebtInterestSummary(begun)).toEqual({
    ...original,
    paidInterest: 5_000,
    pendingInterest: 129_715,
    estimatedInterest: 134_715,
    savedInterest: 0,
  });
  // The installment asks for 94,560, of which 20,000 is interest. The other 100,000 lower the
  // capital too, leaving 825,440 to bear interest: 134,715 - (20,000 + 90,963) = 23,752 saved.
  const ahead = applyDebtPayment(loan, { amount: 194_560, overpayMode: "capital_term" }, STORE);
  expect(getDebtInterestSummary(ahead)).toEqual({
    ...original,
    paidInterest: 20_000,
    pendingInterest: 90_963,
    estimatedInterest: 110_963,
    savedInterest: 23_752,
  });
  expect(getDebtInterestSummary(open)).toMatchObject({ applicable: false, originalInterest: 0 });
});

test("long amounts shrink, and a reminder is found again", () => {
  const sizes = [1_000, 100_000_000, 100_000_000_000, 100_000_000_000_000].map((amount) =>
    amountTextSizeClass(amount, "text-amount"),
  );
  expect(sizes).toEqual(["text-amount", "text-title", "text-input", "text-body"]);
  // An id and an index give the same number as both joined by a colon.
  expect(debtReminderNotificationId("a", 1)).toBe(debtReminderNotificationId("a:1"));
});
