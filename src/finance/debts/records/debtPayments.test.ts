/*
 * Pins the results of paying, editing, undoing and increasing a debt with worked numbers, mostly
 * on one credit of 1,000,000 at 2 percent a month. The helpers move a faked clock by an hour
 * before each new movement, so that a replay finds them in the order in which they were made. Each
 * test opens a record through the same normalization that the calculations end with, and then
 * compares balances, splits and the amounts still due.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { applyBalanceAdjustments, applyDebtPayment, replayDebtPayments } from "./debtPayments";
import type { DebtPayment, FinanceDebtRecord } from "./debtRecord";
import { getUpcomingInstallments } from "./debtSchedules";
import { getDebtTotalDue } from "./interestSummary";
import { getInstallmentDue } from "./loanSchedule";
import { normalizeFinanceDebt } from "./normalizeFinanceDebt";
import { stripPaymentSplit } from "./paymentSplit";

const STORE = "la-esquina";
const HOUR_MS = 3_600_000;

// Fakes the date alone and sets it afresh for each test, so the hours that one test adds don't
// carry over into the next.
beforeEach(() => vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-01-31T12:00:00") }));
afterEach(() => vi.useRealTimers());

/** Twelve installments of 94,560. */
const LOAN = { id: "loan", mode: "credit", principal: 1_000_000, annualRate: 2, totalInstallments: 12 };
const open = (debt: object) => normalizeFinanceDebt(debt, STORE);

/**
 * Without the added hour, a payment and an increase could carry the same time, and their order in
 * a replay would no longer follow from it.
 */
function pay(debt: FinanceDebtRecord, payment: Parameters<typeof applyDebtPayment>[1]): FinanceDebtRecord {
  vi.setSystemTime(Date.now() + HOUR_MS);
  return applyDebtPayment(debt, payment, STORE);
}

function increase(debt: FinanceDebtRecord, amount: number): FinanceDebtRecord {
  vi.setSystemTime(Date.now() + HOUR_MS);
  const now = new Date().toISOString();
  const more = { id: `more-${now}`, amount, note: "", date: now, appliedAt: now, balanceBefore: 0, balanceAfter: 0 };
  return applyBalanceAdjustments(debt, [more, ...debt.balanceAdjustments], STORE);
}

/**
 * Throws when there is no payment, so that a test can't pass without having edited anything. The
 * stored split is removed before the change, because the replay would otherwise keep the division
 * of the old amount.
 */
function editNewest(debt: FinanceDebtRecord, change: Partial<DebtPayment>): FinanceDebtRecord {
  const [newest, ...others] = debt.payments;
  if (!newest) throw new Error("Nothing was paid.");
  return replayDebtPayments(debt, [{ ...stripPaymentSplit(newest), ...change }, ...others], STORE);
}

/**
 * Lists what is left to pay of each upcoming installment, so a partly paid one shows only its
 * rest.
 */
const listDue = (debt: FinanceDebtRecord) => getUpcomingInstallments(debt).map(getInstallmentDue);

// The split is capital, then interest, and due holds the first and the last upcoming installment.
// Interest is covered before capital: of 30,000, 20,000 is interest and 10,000 capital. One and a
// half installments pay 18,509 of interest in the second one, so its half of 47,280 lowers the
// capital by only 28,771. The last installment is 94,555 because it takes up the rounding of the
// others.
test.each([
  { given: "the installment", payment: { amount: 94_560 }, split: [74_560, 20_000], next: 2, due: [94_560, 94_555] },
  {
    given: "a part of it",
    payment: { amount: 30_000, kind: "partial" },
    split: [10_000, 20_000],
    next: 1,
    due: [64_560, 94_555],
  },
  { given: "two", payment: { amount: 189_120 }, split: [150_611, 38_509], next: 3, due: [94_560, 94_555] },
  {
    given: "one and a half",
    payment: { amount: 141_840 },
    split: [103_331, 38_509],
    next: 2,
    due: [47_280, 94_555],
  },
  {
    given: "100,000 more for a shorter term",
    payment: { amount: 194_560, overpayMode: "capital_term" },
    split: [174_560, 20_000],
    next: 2,
    due: [94_560, 65_363],
  },
  {
    given: "100,000 more for smaller installments",
    payment: { amount: 194_560, overpayMode: "capital_payment" },
    split: [174_560, 20_000],
    next: 2,
    due: [84_342, 84_340],
  },
  {
    given: "200,000 off the capital",
    payment: { amount: 200_000, kind: "capital", overpayMode: "capital_payment" },
    split: [200_000, 0],
    next: 1,
    due: [75_648, 75_643],
  },
  {
    given: "all as capital, and more",
    payment: { amount: 2_000_000, kind: "capital" },
    split: [1_000_000, 0],
    next: undefined,
    due: [undefined, undefined],
  },
  {
    given: "all in installments, and more",
    payment: { amount: 2_000_000 },
    split: [1_000_000, 134_715],
    next: undefined,
    due: [undefined, undefined],
  },
] as const)("paying $given", ({ payment, split, next, due }) => {
  const debt = pay(open(LOAN), payment);
  expect([debt.payments[0]?.capital, debt.payments[0]?.interest]).toEqual(split);
  // Only the capital part lowers the balance, and overpaying stops at zero: 2,000,000 offered in
  // installments books 1,000,000 of capital and 134,715 of interest.
  expect(debt.currentBalance).toBe(1_000_000 - split[0]);
  expect(getUpcomingInstallments(debt)[0]?.index).toBe(next);
  expect([listDue(debt)[0], listDue(debt).at(-1)]).toEqual(due);
});

// The newest payment comes first in the list. It finds 64,560 left of the installment and no
// interest, since the first half already covered the 20,000.
test("an installment paid in two halves bears its interest once", () => {
  const half = pay(open(LOAN), { amount: 30_000 });
  const debt = pay(half, { amount: 64_560 });
  expect(debt.payments.map(({ scheduledAmount, interest }) => [scheduledAmount, interest])).toEqual([
    [64_560, 0],
    [94_560, 20_000],
  ]);
  expect(debt.installmentSchedule[0]).toMatchObject({ status: "paid", amount: 94_560 });
  expect(debt.currentBalance).toBe(925_440);
});

// The payments leave 990,000, then 790,000, then 725,440. Two percent of the last is 14,509, the
// interest of the second installment, while the two payments before it bear none.
test("interest that was paid isn't asked for again after a payment of capital", () => {
  const begun = pay(open(LOAN), { amount: 30_000, kind: "partial" });
  const lowered = pay(begun, { amount: 200_000, kind: "capital", overpayMode: "capital_payment" });
  const debt = pay(lowered, { amount: 64_560 });
  // The second installment bears interest again, of what is owed by then.
  const next = pay(debt, { amount: listDue(debt)[0] ?? 0 });
  expect(next.payments.map(({ interest }) => interest)).toEqual([14_509, 0, 0, 20_000]);
});

// The note follows from the direction, from whether there are installments and from whether the
// money goes to the capital. These debts have no rate, so the whole payment is capital.
test.each([
  { direction: "debt", installmentsEnabled: false, kind: "installment", note: "Abono libre" },
  { direction: "charge", installmentsEnabled: false, kind: "installment", note: "Abono libre recibido" },
  { direction: "debt", installmentsEnabled: true, kind: "installment", note: "Pago de cuota" },
  { direction: "charge", installmentsEnabled: true, kind: "capital", note: "Cobro recibido con abono a capital" },
] as const)("a payment is called «$note»", ({ kind, note, ...debt }) => {
  const [payment] = pay(open({ ...debt, principal: 500_000 }), { amount: 100_000, kind }).payments;
  expect(payment).toMatchObject({ note, capital: 100_000, interest: 0 });
});

// The partial payment reaches into the second installment: 94,560 settles the first with 74,560 of
// capital, and of the other 25,440, 18,509 is interest and 6,931 capital. That leaves 918,509.
test.each([
  { payment: "free", debt: { principal: 500_000, installmentsEnabled: false }, kind: "installment", owed: 380_000 },
  { payment: "capital", debt: LOAN, kind: "capital", owed: 880_000 },
  { payment: "partial", debt: LOAN, kind: "partial", owed: 918_509 },
] as const)("a $payment payment that was 80,000 and is 120,000", ({ debt, kind, owed }) => {
  const edited = editNewest(pay(open(debt), { amount: 80_000, kind }), { amount: 120_000 });
  expect(edited.currentBalance).toBe(owed);
  expect(edited.payments[0]).toMatchObject({ amount: 120_000, balanceAfter: owed });
});

// Paying off empties the schedule, so the twelve installments can't be read back from it; the
// replay has to rebuild them from what was agreed.
test("paid off with one payment, nothing is due; without it all twelve are", () => {
  const debt = open(LOAN);
  const paid = pay(debt, { amount: 1_000_000, kind: "capital" });
  expect([paid.installmentSchedule, paid.remainingInstallments, getDebtTotalDue(paid)]).toEqual([[], 0, 0]);
  expect(replayDebtPayments(paid, [], STORE).installmentSchedule).toEqual(debt.installmentSchedule);
});

// Five parts of 90,000 with two paid leave 270,000, and the increase makes it 370,000: four full
// parts and one of 10,000.
test("more is owed in equal parts: it takes longer, and undoing a payment changes no part", () => {
  let debt = open({ principal: 450_000, totalInstallments: 5 });
  debt = increase(pay(pay(debt, { amount: 90_000 }), { amount: 90_000 }), 100_000);
  expect([debt.principal, debt.currentBalance]).toEqual([550_000, 370_000]);
  expect(listDue(debt)).toEqual([90_000, 90_000, 90_000, 90_000, 10_000]);
  // Older records don't say how many installments there were at first.
  const { originalTotalInstallments, ...older } = debt;
  expect(open(older)).toEqual(debt);

  // The newest payment is dropped, which brings back 90,000 as one more full part and leaves the
  // small last one alone.
  debt = replayDebtPayments(debt, debt.payments.slice(1), STORE);
  expect(listDue(debt)).toEqual([90_000, 90_000, 90_000, 90_000, 90_000, 10_000]);

  // An empty list takes back the increase; the one payment that remains leaves 360,000 of the
  // 450,000.
  debt = applyBalanceAdjustments(debt, [], STORE);
  expect([debt.principal, debt.currentBalance]).toEqual([450_000, 360_000]);
  expect(listDue(debt)).toEqual([90_000, 90_000, 90_000, 90_000]);
});

// A credit keeps its term, unlike a debt in equal parts: 925,440 and 100,000 more are spread over
// the eleven installments left.
test("more is owed on a credit: each installment grows", () => {
  const debt = increase(pay(open(LOAN), { amount: 94_560 }), 100_000);
  expect([debt.currentBalance, listDue(debt).length, listDue(debt)[0]]).toEqual([1_025_440, 11, 104_778]);
});

// The principal is what is still owed when the record begins, so 900,000 falls on the nine unpaid
// installments. Undoing the payment mustn't reopen the three that were paid earlier.
test("what was paid before the record began stays paid when a payment is undone", () => {
  const debt = open({ mode: "credit", principal: 900_000, totalInstallments: 12, paidInstallments: 3 });
  const undone = replayDebtPayments(pay(debt, { amount: 100_000 }), [], STORE);
  expect(undone.installmentSchedule).toEqual(debt.installmentSchedule);
  expect(listDue(undone)).toEqual(Array(9).fill(100_000));
});

// The 180,000 paid earlier appears in no payment, only in the gap between principal and balance. A
// replay has to carry it over, or undoing would return to 450,000 instead of 270,000.
test("a record that came without its payments keeps what was paid of it", () => {
  const brought = open({ principal: 450_000, currentBalance: 270_000, totalInstallments: 5, paidInstallments: 2 });
  expect(increase(brought, 100_000)).toMatchObject({ principal: 550_000, currentBalance: 370_000 });
  expect(replayDebtPayments(pay(brought, { amount: 90_000 }), [], STORE).currentBalance).toBe(270_000);
});

// Without the increase, 130,000 was paid on 100,000, so 30,000 is too much although the balance
// stops at zero. The next 50,000 therefore adds only 20,000.
test("money for an increase that is taken back counts for the next one", () => {
  let debt = increase(open({ principal: 100_000, installmentsEnabled: false }), 50_000);
  debt = applyBalanceAdjustments(pay(debt, { amount: 130_000 }), [], STORE);
  expect(debt.currentBalance).toBe(0);
  expect(increase(debt, 50_000).currentBalance).toBe(20_000);
});

// The record's only row covers 75,000 of 300,000. Once it is paid, the remaining 225,000 must get
// a row of its own, numbered after it, or it would be owed without ever being due.
test("what the last installment of an older record leaves is due a month later", () => {
  const [row] = open({ principal: 75_000, totalInstallments: 1 }).installmentSchedule;
  const debt = pay(open({ principal: 300_000, installmentSchedule: [row] }), { amount: 75_000 });
  expect(getUpcomingInstallments(debt)).toMatchObject([{ index: 2, amount: 225_000 }]);
});
