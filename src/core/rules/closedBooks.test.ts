/*
 * Checks which orders still bring in money once a store has closed its books. Each row of the
 * table joins a way of paying with times on either side of `closedAt`, and the one order goes
 * through `dropClosedOrderMoney`, which gives back a list with it or an empty one. A last test
 * covers a store without a closing time.
 */
import { expect, test } from "vitest";
import { dropClosedOrderMoney } from "./closedBooks";

const closedAt = "2026-01-02T12:00:00.000Z";
const [before, after] = ["2025-12-20T10:00:00.000Z", "2026-01-05T10:00:00.000Z"];
const cash = { paymentMethod: "Efectivo" };
const atTheDoor = { paymentMethod: "Contra entrega" };
/**
 * Void, yet `collectedByCarrier` lets it count without asking `isOrderPaid`, so `deliveredAt`
 * alone decides between its two rows.
 */
const cameBack = { ...atTheDoor, createdAt: before, status: "canceled", collectedByCarrier: true };
const credit = { paymentMethod: "Fiado", layawayRemainingBalance: 0 };
/**
 * With `after`, the close lies between payment and reopening, so the order stays out even when it
 * is paid again. With `before`, both precede the close and a later payment is new money.
 */
const reopen = (reopenedAt: string) => {
  return { ...credit, createdAt: before, creditReopenings: [{ paidAt: before, reopenedAt }] };
};
const reopened = reopen(after);
/**
 * `wasClosed` settles this one: its reopening precedes `closedAt`, so comparing the times alone
 * would let it count again.
 */
const reopenedYearsAgo = { ...credit, createdAt: before, creditReopenings: [{ wasClosed: true, reopenedAt: before }] };

test.each([
  ["paid before the books were closed", { ...cash, createdAt: before }, false],
  ["paid afterwards", { ...cash, createdAt: after }, true],
  ["paid before, and handed over afterwards", { ...cash, createdAt: before, deliveredAt: after }, false],
  ["entered afterwards for a day of the closed year", { ...cash, date: before, enteredAt: after }, true],
  ["collected at the door before", { ...atTheDoor, createdAt: before, deliveredAt: before }, false],
  ["collected at the door afterwards", { ...atTheDoor, createdAt: before, deliveredAt: after }, true],
  ["collected before, that came back afterwards", { ...cameBack, deliveredAt: before }, false],
  ["collected afterwards, that came back", { ...cameBack, deliveredAt: after }, true],
  ["still to be collected", { ...atTheDoor, createdAt: before }, true],
  ["paid in full afterwards", { ...cash, createdAt: before, madeToOrderDownPayment: { balancePaidAt: after } }, true],
  ["paid in part", { ...cash, createdAt: before, paymentStatus: "partial" }, true],
  ["on credit, paid off before", { ...credit, createdAt: before, paidAt: before }, false],
  ["on credit, paid off afterwards", { ...credit, createdAt: before, paidAt: after }, true],
  ["on credit, paid off before, reopened and paid again", { ...reopened, paidAt: after }, false],
  ["on credit, paid off before and reopened", { ...reopened, layawayRemainingBalance: 1_000 }, false],
  ["on credit, reopened after an earlier close", { ...reopenedYearsAgo, layawayRemainingBalance: 1_000 }, false],
  ["on credit, reopened after an earlier close and paid again", { ...reopenedYearsAgo, paidAt: after }, false],
  ["on credit, reopened before and paid off afterwards", { ...reopen(before), paidAt: after }, true],
  ["on credit, still open", { ...credit, createdAt: before, layawayRemainingBalance: 1_000 }, true],
])("an order %s: counts %#", (_what, order, counts) => {
  expect(dropClosedOrderMoney([order], closedAt)).toEqual(counts ? [order] : []);
});

// `toBe` asks for the very same array, where `toEqual` would also accept a filtered copy.
test("a store that has never closed its books keeps its list", () => {
  const orders = [{ ...cash, createdAt: before }];
  expect(dropClosedOrderMoney(orders, "")).toBe(orders);
});
