/*
 * Checks how normalizeFinanceDebt reads incomplete, dated or odd sources, and where the payments
 * of a debt go in the finances. The cases cover names, limits of text, installments and the lists
 * of movements. The last test turns to the form and tells a change of contact from a change of the
 * debt itself.
 */
import { expect, test } from "vitest";
import { buildDebtFormSnapshot, emptyDebtForm, hasDebtContactChanged } from "./debtForms";
import { normalizeFinanceDebt, resolveFinanceApplication } from "./normalizeFinanceDebt";

const STORE = "la-esquina";
const read = (source: unknown) => normalizeFinanceDebt(source, STORE);

// Each source names only what its case needs, and `record` only the fields to compare. The last
// two differ in an important way: disabled installments clear every count, while a balance of 0
// clears just the pending ones and keeps the total and the agreed amount.
test.each([
  { source: {}, record: { mode: "simple", direction: "debt", name: "Credito sin nombre", storeId: STORE } },
  { source: { kind: "charge" }, record: { direction: "charge", name: "Cobro sin nombre" } },
  { source: { name: " ", title: "Vitrina" }, record: { name: "Vitrina" } },
  { source: { contact: { name: "Ana" }, clientName: "Luz" }, record: { contactName: "Ana" } },
  {
    source: { contactName: "x".repeat(200), contactDocument: "9".repeat(100) },
    record: { contactName: "x".repeat(160), contactDocument: "9".repeat(80) },
  },
  {
    source: { rateType: "weekly", insuranceMode: "none" },
    record: { rateType: "effective_monthly", insuranceMode: "fixed" },
  },
  {
    source: { mode: "credit", installmentsEnabled: false, principal: "900", termMonths: 3 },
    record: { installmentsEnabled: true, totalInstallments: 3, installmentAmount: 300 },
  },
  {
    source: { installmentsEnabled: false, principal: 900, totalInstallments: 3, installmentAmount: 300 },
    record: { installmentSchedule: [], totalInstallments: 0, remainingInstallments: 0, installmentAmount: 0 },
  },
  {
    source: { principal: 900, currentBalance: 0, totalInstallments: 3, installmentAmount: 300 },
    record: { installmentSchedule: [], totalInstallments: 3, remainingInstallments: 0, installmentAmount: 300 },
  },
])("$source is read as $record", ({ source, record }) => {
  const debt = read(source);
  expect(debt).toMatchObject(record);
  // Reading a result again must change nothing. This also covers the generated id and the dates
  // filled in with the present, which the second reading has to keep.
  expect(read(debt)).toEqual(debt);
});

test("what is owed is spread over the installments that are left, the first of them on the agreed day", () => {
  const nextDueDate = new Date("2026-05-31T12:00:00").toISOString();
  // 900,000 is the balance that is still owed, so it is divided by the 9 installments left, not by
  // 12. The three paid rows are dated backwards from the next due date.
  const debt = read({ principal: 900_000, totalInstallments: 12, paidInstallments: 3, nextDueDate });
  const rows = debt.installmentSchedule.map(
    ({ status, amount, dueDate }) => `${status} ${amount} ${dueDate.slice(0, 10)}`,
  );
  expect(rows).toHaveLength(12);
  expect(rows.slice(0, 5)).toEqual([
    "paid 100000 2026-02-28",
    "paid 100000 2026-03-31",
    "paid 100000 2026-04-30",
    "pending 100000 2026-05-31",
    "pending 100000 2026-06-30",
  ]);
  expect(debt).toMatchObject({ paidInstallments: 3, remainingInstallments: 9, currentBalance: 900_000 });
});

test("whoever states more paid installments than there are still has one left for what is owed", () => {
  // The 9 are cut to the total of 6. One pending installment then carries the whole 600.
  const debt = read({ principal: 600, totalInstallments: 6, paidInstallments: 9 });
  expect(debt).toMatchObject({ paidInstallments: 6, remainingInstallments: 1, installmentAmount: 600 });
});

test("of a file's lists only records remain", () => {
  // An empty array is no record either, so it is dropped from the adjustments. An unknown kind of
  // payment becomes "installment", and a negative adjustment 0.
  const debt = read({
    principal: 900,
    payments: [null, "x", { amount: "100", kind: "gift", capital: 100 }],
    balanceAdjustments: [[], { id: "more", amount: -5 }],
  });
  expect(debt.payments).toMatchObject([{ amount: 100, kind: "installment", mode: "installment", source: "none" }]);
  // A missing interest must not become 0, because summarizeDebtInterest treats a recorded 0 as
  // complete.
  expect(debt.payments[0]).not.toHaveProperty("interest");
  expect(debt.balanceAdjustments).toMatchObject([{ id: "more", amount: 0 }]);
  // No total is stated here that could cap the count, yet it stops at 600, the value of
  // LAST_INSTALLMENT_INDEX.
  expect(read({ principal: 900, paidInstallments: 1e12 }).paidInstallments).toBe(600);
});

// A stored application wins over the older flag. "toString" exists on every plain object by
// inheritance, so this case makes sure that only own keys count as options.
test.each([
  { record: { financeApplication: "ask", affectsFinance: true }, application: "ask" },
  { record: { affectsFinance: true, direction: "charge", mode: "credit" }, application: "capital" },
  { record: { affectsFinance: true, direction: "charge" }, application: "profit" },
  { record: { financeApplication: "toString" }, application: "ask" },
])("payments of $record go to $application", ({ record, application }) => {
  expect(resolveFinanceApplication(record)).toBe(application);
});

test("another contact begins nothing anew, another name does", () => {
  const form = { ...emptyDebtForm, name: "Vitrina", contactName: "Ana " };
  const snapshot = buildDebtFormSnapshot(form);
  // A trailing space in the name and another contact both leave the snapshot equal.
  expect(buildDebtFormSnapshot({ ...form, name: "Vitrina ", contactName: "Luz" })).toBe(snapshot);
  expect(buildDebtFormSnapshot({ ...form, name: "Vitrinas" })).not.toBe(snapshot);
  // "Ana " with a space is still the same contact, whereas an added phone is a change.
  expect(hasDebtContactChanged(read({ contactName: "Ana" }), form)).toBe(false);
  expect(hasDebtContactChanged(read({ contactName: "Ana" }), { ...form, contactPhone: "300" })).toBe(true);
});
