import { expect, test } from "vitest";
import { createTargetId, readTypedPayment, suggestTip } from "./accountAmounts";

const cash = (amount: string) => ({ method: "cash", amount, reference: "" });
const card = (amount: string) => ({ ...cash(amount), method: "card" });

test.each([
  ["all of it in cash", [cash("50000")], 0, "", { canSettle: true, canRecord: true, change: 0 }],
  ["a part", [cash("20000")], 0, "", { canSettle: false, canRecord: true }],
  ["more than is due", [cash("30000"), card("20001")], 0, "", { canSettle: false, canRecord: false }],
  ["the balance without the tip", [card("50000")], 5_000, "", { canSettle: false, canRecord: true, dueNow: 55_000 }],
  ["too few notes", [cash("50000")], 0, "40000", { canSettle: false, canRecord: false, change: -10_000 }],
  ["cents", [cash("20000.5"), card("29999.5")], 0, "21000", { canSettle: true, change: 999.5 }],
] as const)("%s", (_, rows, tip, cashReceived, outcome) => {
  expect(readTypedPayment({ balanceDue: 50_000, rows, tip, cashReceived })).toMatchObject(outcome);
});

test("a tip is paid in coins that exist, and is a tenth at most", () => {
  expect([10, 15, -1].map((percent) => suggestTip(33_333, percent))).toEqual([3_333, 3_333, 0]);
  expect([1_000, 5_000].map((given) => suggestTip(33_333, 10, given))).toEqual([2_333, 0]);
});

test("another check gets a number that none has", () => {
  expect(createTargetId([{ id: "check-2" }])).toBe("check-3");
});
