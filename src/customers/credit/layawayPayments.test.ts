import { expect, test } from "vitest";
import {
  addLayawayPayment,
  buildLinkedOrderPatch,
  findLayawayPayment,
  getLayawayPendingInstallmentCount,
  getLayawayRemainingBalance,
  removeLayawayPayment,
  shouldAskLayawayPaymentAllocation,
  splitInstallmentAmount,
} from "./layawayPayments";

const NOW = "2026-03-05T10:00:00.000Z";
const pay = (amount: number) => ({ clientMutationId: "new", amount, date: NOW });

test.each([
  { credit: { total: 100, paidAmount: 30 }, balance: 70 },
  { credit: { total: 100, paidAmount: 30, remainingBalance: "" }, balance: 70 },
  { credit: { total: 100, paidAmount: 30, remainingBalance: 0 }, balance: 0 },
  { credit: { total: 100, remainingBalance: -5 }, balance: 0 },
  { credit: { total: 4_000.3, paidAmount: 4_000.1 }, balance: 0.2 },
])("of $credit, $balance is owed", ({ credit, balance }) => {
  expect(getLayawayRemainingBalance(credit)).toBe(balance);
});

test.each([
  { amount: 30, paidAmount: 80, remainingBalance: 20, status: "con_saldo", paymentStatus: "partial", paidAt: "" },
  { amount: 50, paidAmount: 100, remainingBalance: 0, status: "paid", paymentStatus: "paid", paidAt: NOW },
])("$amount of the last 50 leave $remainingBalance", ({ amount, ...balance }) => {
  const credit = { total: 100, paidAmount: 50, remainingBalance: 50, payments: [{ amount: 50 }] };
  const payments = [{ amount: 50 }, pay(amount)];
  expect(addLayawayPayment(credit, pay(amount), NOW)).toMatchObject({ ...balance, payments });
});

test.each([
  {
    credit: { total: 100, paidAmount: 100, remainingBalance: 0 },
    balance: { remainingBalance: 30, paidAmount: 70, status: "con_saldo", paymentStatus: "partial", paidAt: "" },
  },
  {
    credit: { total: 30, paidAmount: 30, remainingBalance: 0 },
    balance: { remainingBalance: 30, paidAmount: 0, paymentStatus: "pending" },
  },
  { credit: { paidAmount: 50, remainingBalance: 5 }, balance: { remainingBalance: 35, paidAmount: 20 } },
])("a removed payment of 30 is owed again: $balance", ({ credit, balance }) => {
  const payments = [{ id: "first", amount: 30 }, { amount: 0 }];
  const paid = { ...credit, payments };
  expect(removeLayawayPayment(paid, 0, NOW)).toMatchObject({ ...balance, payments: [{ amount: 0 }] });
  expect(removeLayawayPayment(paid, 1, NOW)).toBeUndefined();
  expect(removeLayawayPayment(paid, findLayawayPayment(paid, "unknown"), NOW)).toBeUndefined();
});

test("a credit remembers what was taken back of a turn's money, and when", () => {
  const payments = [{ ...pay(30), shiftId: "t1" }, { ...pay(20), shiftId: "t2" }, pay(10)];
  const without = (credit: object, returnedAt: string) => removeLayawayPayment(credit, 0, NOW, returnedAt) ?? {};
  const once = without({ total: 100, payments }, "2026-03-06");
  const returned = [
    { ...payments[0], returnedAt: "2026-03-06" },
    { ...payments[1], returnedAt: NOW },
  ];
  expect(removeLayawayPayment(once, 0, NOW)).toMatchObject({ payments: [payments[2]], returnedPayments: returned });
  expect(without({ payments: [payments[2]] }, NOW)).not.toHaveProperty("returnedPayments");
});

test("equal payments without an id are told apart by their place", () => {
  const payments = [pay(10), { amount: 10, date: NOW }, { amount: 10, date: NOW }];
  expect(findLayawayPayment({ payments }, "new")).toBe(0);
  expect(findLayawayPayment({ payments }, `${NOW}|10||2`)).toBe(2);
});

test.each([
  { status: "delivered", amount: 10, next: "delivered" },
  { status: "paid", amount: 10, next: "con_saldo" },
  { status: "delivered", amount: 50, next: "paid" },
])("an order that is $status becomes $next when $amount of 50 are paid", ({ status, amount, next }) => {
  const balance = addLayawayPayment({ total: 50 }, pay(amount), NOW);
  const order = buildLinkedOrderPatch({ status }, balance);
  expect(order).toMatchObject({ status: next, layawayPaidAmount: amount, layawayRemainingBalance: 50 - amount });
});

test("an order whose credit is owed again keeps when it was paid off", () => {
  const balance = removeLayawayPayment({ total: 50, paidAmount: 50, payments: [pay(20)] }, 0, NOW);
  if (!balance) return expect.unreachable();
  const reopened = buildLinkedOrderPatch({ status: "paid", paidAt: "2025-12-10" }, balance);
  expect(reopened).toMatchObject({ paidAt: "", creditReopenings: [{ paidAt: "2025-12-10", reopenedAt: NOW }] });
  expect(buildLinkedOrderPatch(reopened, balance)).not.toHaveProperty("creditReopenings");
  const heardLate = { status: "paid", paidAt: "2025-12-10", enteredAt: "2026-01-03" };
  expect(buildLinkedOrderPatch(heardLate, balance)).toMatchObject({ creditReopenings: [{ paidAt: "2026-01-03" }] });
});

test("an order says when it was last paid, also after a payment was taken back", () => {
  const paidOn = (date: string) => ({ ...pay(20), date });
  const balance = addLayawayPayment({ total: 90, payments: [paidOn("2026-06-18")] }, paidOn("2026-07-02"), NOW);
  expect(buildLinkedOrderPatch({}, balance)).toMatchObject({ layawayLastPaidAt: "2026-07-02" });
  const before = removeLayawayPayment(balance, 1, NOW);
  expect(before && buildLinkedOrderPatch({}, before)).toMatchObject({ layawayLastPaidAt: "2026-06-18" });
});

test("an order notes when which account got each payment", () => {
  const transfer = {
    ...pay(20),
    date: "2026-07-02",
    paymentMethod: "Transferencia",
    financeWalletId: "nequi",
  } as const;
  // Payments that were taken by older versions don't say how: they were in cash.
  const balance = addLayawayPayment({ total: 90, payments: [{ amount: 10, date: "2026-06-18" }] }, transfer, NOW);
  const layawayTransfers = [
    { financeWalletId: "cash", amount: 10, date: "2026-06-18" },
    { financeWalletId: "nequi", amount: 20, date: "2026-07-02" },
  ];
  expect(buildLinkedOrderPatch({}, balance)).toMatchObject({ layawayTransfers });
  const byCard = { clientMutationId: "p2", amount: 30, date: "2026-07-03", paymentMethod: "Tarjeta" } as const;
  expect(buildLinkedOrderPatch({}, addLayawayPayment(balance, byCard, NOW)).layawayTransfers.at(-1)).toEqual({
    financeWalletId: "card",
    amount: 30,
    date: "2026-07-03",
  });
  const before = removeLayawayPayment(balance, 1, NOW);
  expect(before && buildLinkedOrderPatch({}, before)).toMatchObject({ layawayTransfers: [layawayTransfers[0]] });
});

const plan = { total: 300_000, installments: 6, installmentValue: 50_000 };
test.each([
  { credit: plan, amount: 150_000, isAsked: true },
  { credit: plan, amount: 150_001, isAsked: false },
  { credit: { ...plan, remainingBalance: 100_000 }, amount: 10_000, isAsked: false },
  { credit: { total: 300_000 }, amount: 10_000, isAsked: false },
])("of $credit, $amount asks for what it is meant: $isAsked", ({ credit, amount, isAsked }) => {
  expect(shouldAskLayawayPaymentAllocation(credit, amount)).toBe(isAsked);
});

test("an amount pays whole instalments and a part of the next", () => {
  expect(splitInstallmentAmount(plan, 120_000)).toEqual({ full: 2, partial: 20_000 });
  expect(splitInstallmentAmount({}, 120_000)).toEqual({ full: 0, partial: 120_000 });
  expect(getLayawayPendingInstallmentCount({ ...plan, remainingBalance: 130_000 })).toBe(3);
  // With cents, a whole number of instalments can look like slightly less or more.
  const inCents = { total: 60, installments: 5, installmentValue: 0.1 };
  expect(splitInstallmentAmount(inCents, 0.3)).toEqual({ full: 3, partial: 0 });
  expect(splitInstallmentAmount({ installmentValue: 12.1 }, 30.3)).toEqual({ full: 2, partial: 6.1 });
  expect(getLayawayPendingInstallmentCount({ ...inCents, installmentValue: 1.1, remainingBalance: 3.3 })).toBe(3);
});
