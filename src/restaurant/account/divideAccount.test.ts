import { expect, test } from "vitest";
import { sum } from "../../core/rules/rounding";
import {
  type AccountDivision,
  countBalances,
  divideAccount,
  divideAmount,
  findGuestCheck,
  type OrderedDish,
  readProportion,
  undivided,
} from "./divideAccount";

const dish = (id: string, amount: number, guestName = "", seatLabel = guestName): OrderedDish => ({
  id,
  name: id,
  quantity: 1,
  amount,
  guestName,
  seatLabel,
});
const dishes = [dish("soup", 12_000, "Ana"), dish("fish", 38_000, "Leo"), dish("wine", 50_000)];
const targets = ["Ana", "Leo", "Eva"].map((guestName, place) => ({
  id: `check-${place + 1}`,
  guestName,
  proportion: place + 1,
  amount: [20_000, 30_000, 50_000][place] ?? 0,
}));

test.each<[string, Partial<AccountDivision>, Record<string, number>]>([
  ["nobody divides it", { strategy: "shared" }, { "Cuenta común": 100_000 }],
  ["three equal parts", { strategy: "equal" }, { Ana: 33_333, Leo: 33_334, Eva: 33_333 }],
  ["one, two and three parts", { strategy: "proportion" }, { Ana: 16_667, Leo: 33_333, Eva: 50_000 }],
  ["by amounts", { strategy: "amount" }, { Ana: 20_000, Leo: 30_000, Eva: 50_000 }],
  ["everybody their own, and the wine for all", { strategy: "person" }, { Ana: 28_667, Leo: 54_666, Eva: 16_667 }],
  ["by seats", { strategy: "seat" }, { Ana: 12_000, Leo: 38_000, "Sin asiento": 50_000 }],
  [
    "by dishes, and one that came later",
    { strategy: "item", lineChecks: { soup: "check-3", fish: "check-3" } },
    { Ana: 0, Leo: 0, Eva: 50_000, "Por repartir": 50_000 },
  ],
])("%s", (_, division, subtotals) => {
  const checks = divideAccount(dishes, { ...undivided, targets, ...division }, 0);
  expect(Object.fromEntries(checks.map(({ label, subtotal }) => [label, subtotal]))).toEqual(subtotals);
});

test("a guest's check keeps their dishes when its name is corrected, and takes those that they order afterwards", () => {
  const guests = [
    { id: "table-check", guestName: "Cuenta común", proportion: 0, amount: 0 },
    { id: "guest-Aan", guestName: "Ana", proportion: 1, amount: 0 },
    { id: "guest-Leo", guestName: "Leo", proportion: 1, amount: 0 },
  ];
  const ordered = [
    dish("soup", 12_000, "Aan"),
    dish("cake", 9_000, "aan"),
    dish("fish", 38_000, "Leo"),
    { ...dish("nachos", 15_801), isForAll: true },
  ];
  const checks = divideAccount(ordered, { ...undivided, strategy: "person", targets: guests }, 0);
  // Nobody sits at the table's own check, so it takes no part of the nachos.
  expect(checks.map(({ subtotal }) => subtotal)).toEqual([0, 28_901, 45_900]);
  const halves = divideAccount(ordered, { ...undivided, strategy: "equal", targets: guests }, 0);
  expect(halves.map(({ subtotal }) => subtotal)).toEqual([0, 37_401, 37_400]);
  expect(findGuestCheck(guests, "AAN")).toBe(findGuestCheck(guests, "Ana"));
  const alone = divideAccount(ordered, { ...undivided, strategy: "person", targets: guests.slice(0, 1) }, 0);
  expect(alone.map(({ label, subtotal }) => `${label} ${subtotal}`)).toEqual(["Cuenta común 74801"]);
});

test("dishes without a seat pay no part of what all share once the account is divided by persons", () => {
  const bySeat = divideAccount(dishes, { ...undivided, strategy: "seat" }, 0);
  const kept = bySeat.map((check) => ({ ...check, proportion: readProportion(check, 0), amount: 0 }));
  const divide = (some: typeof kept) =>
    divideAccount(dishes, { ...undivided, strategy: "person", targets: some }, 0).map(({ subtotal }) => subtotal);
  expect(divide(kept)).toEqual([37_000, 63_000, 0]);
  const named = kept.map((check) => ({ ...check, guestName: check.guestName || "Eva" }));
  expect(divide(named.map((check) => ({ ...check, proportion: readProportion(check, 0) })))[2]).toBe(16_667);
});

test("amounts that no longer fit follow the account, down to nothing", () => {
  const divide = (some: OrderedDish[]) =>
    divideAccount(some, { ...undivided, targets, strategy: "amount" }, 0).map(({ subtotal }) => subtotal);
  expect(divide([...dishes, dish("coffee", 7_000)])).toEqual([20_000, 30_000, 50_000, 7_000]);
  expect(divide(dishes.slice(2))).toEqual([10_000, 15_000, 25_000]);
  expect(divide([])).toEqual([0, 0, 0]);
});

test("what is divided adds up, with cents and without", () => {
  for (const decimals of [0, 2]) {
    for (let total = 1; total < 400; total += 7) {
      const parts = divideAmount(total, [1, 1, 1, 0.5, 7], decimals);
      expect(sum(parts)).toBeCloseTo(total, 8);
      expect(parts.every((part) => part >= 0)).toBe(true);
    }
  }
});

test("a dish that is taken off after one has paid lowers what the others owe, and what is left is given back", () => {
  const checks = (due: number) => [
    { due, paid: 50_000 },
    { due, paid: 0 },
  ];
  expect(countBalances(checks(30_000), 0)).toEqual({ balances: [0, 10_000], overpaid: 0 });
  expect(countBalances(checks(20_000), 0)).toEqual({ balances: [0, 0], overpaid: 10_000 });
});

test("whoever has paid what was left of theirs owes nothing again when others order with what had been paid too much", () => {
  const paidRest = { due: 20_000, paid: 10_000, state: "paid" } as const;
  const newcomer = { due: 10_000, paid: 0 };
  const paidTooMuch = { due: 10_000, paid: 20_000, state: "paid" } as const;
  expect(countBalances([newcomer, paidTooMuch, paidRest], 0)).toEqual({ balances: [10_000, 0, 0], overpaid: 0 });
  const orderedAgain = { due: 20_000, paid: 20_000, state: "reopened" } as const;
  expect(countBalances([newcomer, orderedAgain, paidRest], 0).balances).toEqual([10_000, 10_000, 0]);
});
