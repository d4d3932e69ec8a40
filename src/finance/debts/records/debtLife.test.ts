/*
 * Checks the debt calculations against each other rather than against fixed results: each seeded
 * random loan lives through fifteen days of payments, edits, undone payments and changed
 * increases. After every step the record must add up, and a replay of its own movements must give
 * it back unchanged. The clock is faked and moved on by a day before each step, because a replay
 * orders the movements by their time. A second test uses fixed numbers for a store that begins to
 * count cents while a loan is running.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getCurrencySettings, switchCurrency } from "../../../core/rules/money";
import { withoutDust } from "../../../core/rules/recordAmounts";
import { SeededChoice } from "../../../core/runtime/testing/seededChoice";
import { sumAmounts } from "./debtAmounts";
import { applyBalanceAdjustments, applyDebtPayment, replayDebtPayments } from "./debtPayments";
import type { FinanceDebtRecord } from "./debtRecord";
import { getUpcomingInstallments } from "./debtSchedules";
import { getDebtTotalDue } from "./interestSummary";
import { getInstallmentDue, getInstallmentRest } from "./loanSchedule";
import { normalizeFinanceDebt } from "./normalizeFinanceDebt";
import { stripPaymentSplit } from "./paymentSplit";

const STORE = "la-esquina";
const DAY_MS = 86_400_000;
const OVERPAY_MODES = ["capital_term", "capital_payment", "chain"] as const;
/**
 * A step that stands several times is drawn more often: payments fill four of the eight places.
 */
const STEPS = ["pay", "pay", "pay", "pay", "edit", "undo", "increase", "decrease"] as const;

// Only the date is faked, so timers run as usual. January 31 has no counterpart in February, which
// puts monthly due dates to the test.
beforeEach(() => vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-01-31T12:00:00") }));
afterEach(() => {
  vi.useRealTimers();
  switchCurrency(undefined);
});

const IN_CENTS = { ...getCurrencySettings(), decimalsEnabled: true, decimalPlaces: 2 };

/**
 * Seeds 1 to 16 run in the store's usual currency settings, seeds 17 to 24 with two decimals.
 */
const LOANS = Array.from({ length: 24 }, (_, position) => ({ seed: position + 1, isInCents: position >= 16 }));

test.each(LOANS)(
  "loan $seed: what was paid and is owed is what was lent and what it bore, whatever happens",
  ({ seed, isInCents }) => {
    if (isInCents) switchCurrency(IN_CENTS);
    const chance = new SeededChoice(seed);
    let debt = lend(chance);
    let wasLowered = false;
    expectToAddUp(debt, wasLowered);
    for (let day = 0; day < 15; day++) {
      vi.setSystemTime(Date.now() + DAY_MS);
      const step = chance.of(STEPS);
      // Stays true from the first decrease on, since money that was paid for an increase remains
      // paid after the increase is gone.
      wasLowered ||= step === "decrease";
      debt = live(debt, step, chance);
      expectToAddUp(debt, wasLowered);
      // The record is rebuilt from its agreed plan here, so a step that left something in the
      // balance or schedule which its movements don't explain fails.
      expectSameDebt(replayDebtPayments(debt, debt.payments, STORE), debt);
    }
  },
);

// In whole amounts, the payment of 96 is 20 of interest on 1,015 and 76 of capital, which leaves
// 939. Taking 100.50 off the capital leaves 838.50. The replay runs after the switch to cents and
// must keep those whole amounts, although a new loan would now get installments of 95.98.
test("what was agreed on in whole amounts stays so, once the store counts cents", () => {
  const loan = { id: "loan", mode: "credit", principal: 1_015, totalInstallments: 12, annualRate: 2 };
  const begun = normalizeFinanceDebt(loan, STORE);
  const paid = applyDebtPayment(begun, { amount: 96 }, STORE);
  expect(begun.installmentAmount).toBe(96);
  switchCurrency(IN_CENTS);
  expect(normalizeFinanceDebt(loan, STORE).installmentAmount).toBe(95.98);
  vi.setSystemTime(Date.now() + DAY_MS);
  const later = applyDebtPayment(paid, { amount: 100.5, kind: "capital", overpayMode: "capital_payment" }, STORE);
  expect(replayDebtPayments(later, later.payments, STORE)).toMatchObject({
    paidInstallments: 1,
    currentBalance: 838.5,
  });
});

/**
 * The draws are taken from the seed in the order of the fields, so adding or moving one changes
 * the loan that a seed stands for. Simple debts bear a rate only now and then.
 */
function lend(chance: SeededChoice): FinanceDebtRecord {
  const mode = chance.of(["simple", "credit"]);
  const totalInstallments = 1 + chance.number(72);
  const loan = {
    id: "loan",
    mode,
    totalInstallments,
    installmentsEnabled: chance.number(4) > 0,
    principal: 1_000 + drawAmount(chance, 5_000_000),
    paidInstallments: chance.of([0, 0, chance.number(totalInstallments)]),
    annualRate: mode === "credit" || chance.number(5) === 0 ? chance.number(60) / 10 : 0,
    rateType: chance.of(["effective_monthly", "effective_annual", "nominal_annual"]),
    insuranceMode: chance.of(["fixed", "balance_percent"]),
    monthlyInsurance: chance.of([0, 0, 5_000]),
    insuranceRate: chance.of([0, 0.5]),
  };
  return normalizeFinanceDebt(loan, STORE);
}

/** Some stores count cents. */
const drawAmount = (chance: SeededChoice, most: number): number =>
  1 + chance.number(Math.ceil(most)) + chance.of([0, 0.45]);

/**
 * Steps that find nothing to work on leave the debt as it is: a payment when nothing is owed, an
 * edit when nothing was paid. Undoing and decreasing still replay the record, even with an empty
 * list.
 */
function live(debt: FinanceDebtRecord, step: (typeof STEPS)[number], chance: SeededChoice): FinanceDebtRecord {
  switch (step) {
    case "pay":
      return debt.currentBalance ? pay(debt, chance) : debt;
    case "edit":
      return editNewestPayment(debt, chance);
    case "undo":
      return replayDebtPayments(debt, dropOne(debt.payments, chance), STORE);
    case "increase":
      return increase(debt, drawAmount(chance, 500_000));
    case "decrease":
      return applyBalanceAdjustments(debt, dropOne(debt.balanceAdjustments, chance), STORE);
  }
}

/** Makes a random payment, and checks that undoing it at once leaves no trace. */
function pay(debt: FinanceDebtRecord, chance: SeededChoice): FinanceDebtRecord {
  const upcoming = getUpcomingInstallments(debt);
  const next = upcoming[0];
  // Covers one exact installment, a small part, anything up to about a tenth more than is due, and
  // exactly everything. A debt without upcoming installments has its balance paid instead of an
  // installment.
  const amount = chance.of([
    next ? getInstallmentDue(next) : debt.currentBalance,
    drawAmount(chance, debt.currentBalance / 4),
    drawAmount(chance, getDebtTotalDue(debt) * 1.1),
    getDebtTotalDue(debt),
  ]);
  // Mostly leaves the choice of installment to the payment itself; otherwise any upcoming one may
  // be paid, even out of turn.
  const installment = chance.number(4) || !next ? null : chance.of(upcoming);
  const kind = chance.of(["installment", "installment", "partial", "capital"] as const);
  const paid = applyDebtPayment(debt, { amount, installment, kind, overpayMode: chance.of(OVERPAY_MODES) }, STORE);
  // Larger amounts may be cut to what is owed, so the booked amount is compared only up to the
  // balance.
  if (amount <= debt.currentBalance) expect(paid.payments[0]?.amount).toBe(amount);
  expectSameDebt(replayDebtPayments(paid, debt.payments, STORE), debt);
  return paid;
}

/**
 * The old split is taken off, so that the replay divides the new amount afresh. The id and the
 * time stay, which keeps the payment in its place among the movements.
 */
function editNewestPayment(debt: FinanceDebtRecord, chance: SeededChoice): FinanceDebtRecord {
  const [newest, ...others] = debt.payments;
  if (!newest) return debt;
  const amount = drawAmount(chance, getDebtTotalDue(debt) + newest.amount);
  const edited = { ...stripPaymentSplit(newest), amount, mode: chance.of(OVERPAY_MODES) };
  return replayDebtPayments(debt, [edited, ...others], STORE);
}

/**
 * The balances of zero are placeholders that the replay fills in. The new increase goes first,
 * because the lists begin with the newest movement.
 */
function increase(debt: FinanceDebtRecord, amount: number): FinanceDebtRecord {
  const now = new Date().toISOString();
  const more = { id: `more-${now}`, amount, note: "", date: now, appliedAt: now, balanceBefore: 0, balanceAfter: 0 };
  return applyBalanceAdjustments(debt, [more, ...debt.balanceAdjustments], STORE);
}

/**
 * An empty list still draws a number, from a range of one, and comes back empty.
 */
function dropOne<Item>(items: readonly Item[], chance: SeededChoice): Item[] {
  const dropped = chance.number(items.length || 1);
  return items.filter((_, position) => position !== dropped);
}

/**
 * Payments and balance together must equal the amount lent plus interest and insurance. For
 * example, 94,560 paid and 925,440 owed make 1,020,000: 1,000,000 lent and 20,000 of interest.
 */
function expectToAddUp(debt: FinanceDebtRecord, wasLowered: boolean): void {
  const { payments, balanceAdjustments, initialBalance, currentBalance, installmentSchedule } = debt;
  const lent = initialBalance + sumAmounts(balanceAdjustments, ({ amount }) => amount);
  const paid = sumAmounts(payments, ({ amount }) => amount);
  const borne = sumAmounts(payments, ({ interest = 0, insurance = 0 }) => interest + insurance);
  const paidTooMuch = withoutDust(paid + currentBalance - lent - borne);
  // Taking back an increase that was already paid leaves too much paid and nothing owed.
  if (currentBalance || !wasLowered) expect(paidTooMuch).toBeCloseTo(0);
  else expect(paidTooMuch).toBeGreaterThanOrEqual(0);

  if (!debt.installmentsEnabled) return;
  const upcoming = getUpcomingInstallments(debt);
  // The schedule has to agree with the balance exactly: the capital left in its upcoming rows is
  // the balance, and no two rows share an index.
  expect(sumAmounts(upcoming, (row) => getInstallmentRest(row).capital)).toBe(currentBalance);
  expect(sumAmounts(upcoming, getInstallmentDue)).toBe(getDebtTotalDue(debt));
  expect(new Set(installmentSchedule.map(({ index }) => index)).size).toBe(installmentSchedule.length);
}

/**
 * The time of the last update is blanked, because every recalculation stamps it anew.
 */
function expectSameDebt(debt: FinanceDebtRecord, other: FinanceDebtRecord): void {
  expect({ ...debt, updatedAt: "" }).toEqual({ ...other, updatedAt: "" });
}
