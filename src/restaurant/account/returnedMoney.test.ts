import { expect, test } from "vitest";
import { listKeptParts, listReturnedParts } from "./returnedMoney";

const part = (method: string, amount: number) => ({ method, amount, reference: "" });
const breakdown = [part("card", 100_000), part("cash", 27_500)];

test.each([
  { refundedAmount: 0, amount: 20_000, returned: [part("cash", 20_000)] },
  { refundedAmount: 0, amount: 30_000, returned: [part("cash", 27_500), part("card", 2_500)] },
  { refundedAmount: 27_500, amount: 10_000, returned: [part("card", 10_000)] },
  { refundedAmount: 0, amount: 0, returned: [] },
])("of card and cash, with $refundedAmount given back before, $amount goes back by $returned", (given) => {
  const { refundedAmount, amount, returned } = given;
  expect(listReturnedParts({ breakdown, refundedAmount }, amount)).toEqual(returned);
  const kept = listKeptParts({ breakdown, refundedAmount: refundedAmount + amount });
  expect(kept.reduce((sum, row) => sum + row.amount, 0)).toBe(127_500 - refundedAmount - amount);
});
