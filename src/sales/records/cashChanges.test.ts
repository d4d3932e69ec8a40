import { expect, test } from "vitest";
import { isCashChangeTrue, noteCashChange } from "./cashChanges";

const cash = (total: number) => ({ total, paymentMethod: "Efectivo" });
const transfer = (total: number) => ({ total, paymentMethod: "Transferencia" });
/** Whoever pays by card pays 5 % more. */
const card = (price: number) => {
  const cardSurchargeAmount = price * 0.05;
  return { total: price + cardSurchargeAmount, paymentMethod: "Tarjeta", cardSurchargeAmount };
};
const mixed = (inCash: number, byCard: number) => {
  const { total, cardSurchargeAmount } = card(byCard);
  const shares = [
    { method: "Efectivo", amount: inCash },
    { method: "Tarjeta", amount: total, surchargeAmount: cardSurchargeAmount },
  ];
  return { total: inCash + total, paymentMethod: "Mixto", cardSurchargeAmount, paymentBreakdown: shares };
};

test.each([
  { what: "a transfer that was cash", before: transfer(50_000), after: cash(50_000), moved: 0 },
  { what: "cash that was a card", before: cash(50_000), after: card(50_000), moved: 0 },
  { what: "a card that was partly cash", before: card(50_000), after: mixed(20_000, 30_000), moved: 0 },
  { what: "other shares", before: mixed(20_000, 30_000), after: mixed(30_000, 20_000), moved: 0 },
  { what: "another price", before: cash(50_000), after: cash(45_000), moved: -5_000 },
  { what: "another price by card", before: card(50_000), after: card(45_000), moved: 0 },
  { what: "a transfer that was cash, and 10,000 more", before: transfer(50_000), after: cash(60_000), moved: 10_000 },
  { what: "a card that was cash, and 10,000 more", before: card(50_000), after: cash(60_000), moved: 10_000 },
  { what: "cash that was a transfer, and 5,000 less", before: cash(50_000), after: transfer(45_000), moved: -5_000 },
  { what: "a transfer that was cash, and 5,000 less", before: transfer(50_000), after: cash(45_000), moved: -5_000 },
  {
    what: "shares that were all cash, and 5,000 less",
    before: mixed(20_000, 30_000),
    after: cash(45_000),
    moved: -5_000,
  },
  {
    what: "what is left once the card got its part back",
    before: mixed(20_000, 30_000),
    after: cash(20_000),
    moved: 0,
  },
])("correcting $what moves $moved in the drawer", ({ before, after, moved }) => {
  const { cashChanges = [] } = noteCashChange(before, after, "2026-03-05T09:00:00Z", "t1");
  expect(isCashChangeTrue(before, { ...after, cashChanges })).toBe(true);
  expect(cashChanges).toEqual(moved ? [{ amount: moved, changedAt: "2026-03-05T09:00:00Z", shiftId: "t1" }] : []);
});
