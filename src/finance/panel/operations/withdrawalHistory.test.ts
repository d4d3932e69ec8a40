/*
 * Lists five records as withdrawals of capital, then filters them and derives the reasons offered
 * for tapping. The records differ in day, reason, amount and person, so that each filter can be
 * checked by the ids it leaves, newest first.
 */
import { expect, test } from "vitest";
import {
  filterWithdrawals,
  listReasonChips,
  listReasonSuggestions,
  listWithdrawals,
  NO_WITHDRAWAL_FILTERS,
} from "./withdrawalHistory";

/**
 * Months count from 0, so 2 is March. Eight in the evening is already the next day in UTC for
 * zones such as Colombia's, so the day filter must go by local time.
 */
const taken = (id: string, day: number, fields: object) => ({
  id,
  type: "capital",
  amount: 1_000,
  date: new Date(2026, 2, day, 20).toISOString(),
  ...fields,
});
/**
 * The last two drop out: an expense without a balance type isn't capital here, and income isn't a
 * withdrawal.
 */
const withdrawals = listWithdrawals(
  [
    taken("rent", 1, { note: "Arriendo", amount: 350_000, profileName: "Ana" }),
    taken("light", 2, { note: "Luz", amount: 82_500 }),
    taken("rent2", 3, { note: "ARRIENDO" }),
    taken("profit", 3, { type: "expense" }),
    taken("income", 3, { financeDirection: "income" }),
  ],
  "capital",
);

test.each([
  { filters: {}, found: ["rent2", "light", "rent"] },
  { filters: { day: "2026-03-02" }, found: ["light"] },
  { filters: { reason: "arriendo" }, found: ["rent2", "rent"] },
  { filters: { search: "82.5" }, found: ["light"] },
  { filters: { search: "ana" }, found: ["rent"] },
  { filters: { search: "arr", day: "2026-03-01", reason: "Arriendo" }, found: ["rent"] },
])("$filters finds $found", ({ filters, found }) => {
  const rows = filterWithdrawals(withdrawals, { ...NO_WITHDRAWAL_FILTERS, ...filters });
  expect(rows.map(({ record }) => record.id)).toEqual(found);
});

test("reasons to tap are few, and those that the search finds", () => {
  const saved = ["arriendo", "Bolsas", "Agua", "Nómina", "Mercado", "Gas", "Pan"];
  // "ARRIENDO" comes from a withdrawal and wins over the saved "arriendo". Nómina and Pan fall
  // outside the six.
  expect(listReasonChips(withdrawals, saved, "")).toEqual(["Agua", "ARRIENDO", "Bolsas", "Gas", "Luz", "Mercado"]);
  expect(listReasonChips(withdrawals, saved, "nomina")).toEqual(["Nómina"]);
  expect(listReasonSuggestions(saved, "")).toEqual(saved.slice(0, 5));
  // Gas and Pan match as well, but five have already been found.
  expect(listReasonSuggestions(saved, "a")).toEqual(["arriendo", "Bolsas", "Agua", "Nómina", "Mercado"]);
});
