import { expect, test } from "vitest";
import type { FinanceRecord } from "../records/financeRecord";
import { listOpenPayouts, sumPayouts } from "./payouts";

const payOut = (id: string, amount: number): FinanceRecord => ({ id, note: id, amount, drawerPurpose: "purchase" });
const change = (amount: number): FinanceRecord => ({ id: "change", amount, drawerPurpose: "purchase_change" });
const buy = (drawerPayoutId: string, amount: number): FinanceRecord => {
  return { id: `bought ${drawerPayoutId}`, amount, drawerPayoutId, drawerPaidAmount: amount };
};
const [chicken, ice] = [payOut("chicken", 30_000), payOut("ice", 9_000)];

test.each<{ when: string; finances: FinanceRecord[]; open: object; sum: number }>([
  { when: "its change has come back", finances: [chicken, change(2_600)], open: { chicken: 27_400 }, sum: 27_400 },
  {
    when: "the change of one of two has come back",
    finances: [chicken, ice, change(2_600)],
    open: { chicken: 30_000, ice: 9_000 },
    sum: 36_400,
  },
  {
    when: "its purchase was cheaper by what has come back",
    finances: [chicken, ice, change(2_600), buy("chicken", 27_400)],
    open: { ice: 9_000 },
    sum: 9_000,
  },
  {
    when: "a part of it was spent elsewhere, and change has come back",
    finances: [chicken, buy("chicken", 20_000), change(2_600)],
    open: { chicken: 7_400 },
    sum: 7_400,
  },
  { when: "all of it has come back", finances: [ice, change(9_000)], open: {}, sum: 0 },
  { when: "more has come back than was handed out", finances: [ice, change(10_000)], open: { ice: 9_000 }, sum: 9_000 },
])("money for a purchase waits for it: $when", ({ finances, open, sum }) => {
  expect(Object.fromEntries(listOpenPayouts(finances).map(({ id, amount }) => [id, amount]))).toEqual(open);
  expect(sumPayouts(finances)).toBe(sum);
});
