/*
 * Checks which designs survive on a device after repeated, large and widely spaced saves. The
 * tests use different stores because nothing empties the database between them.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { forgetStoreDesigns, getPremiumBuilderHistoryKey, keepDesign, readKeptDesigns } from "./keptDesigns";

const key = getPremiumBuilderHistoryKey("S1");
const makeDesign = (day: number, text = "") => ({
  id: `d${day}`,
  createdAt: `2026-03-${10 + day}T12:00:00.000Z`,
  text,
});

test("the device keeps the last designs of a store, however large, until the store leaves it", async () => {
  const large = makeDesign(9, "x".repeat(900_000));
  // The key of `s10` begins with the key of `s1`, so this design shows that listing and deleting
  // one store's designs doesn't touch the other's.
  await keepDesign(getPremiumBuilderHistoryKey("s10"), makeDesign(1));
  for (let day = 0; day <= 9; day++) await keepDesign(key, day === 9 ? large : makeDesign(day));
  await keepDesign(key, makeDesign(5, "otra vez"));
  const kept = (await readKeptDesigns(key)) as (typeof large)[];
  // The newest eight are d9 to d2. d1 and d0 stay as the last designs of two earlier days, of
  // which three are allowed.
  expect(kept.map(({ id }) => id)).toEqual(["d9", "d8", "d7", "d6", "d5", "d4", "d3", "d2", "d1", "d0"]);
  expect(kept[0]).toEqual(large);
  expect(kept[4]?.text).toBe("otra vez");

  await forgetStoreDesigns("S1");
  expect(await readKeptDesigns(key)).toEqual([]);
  expect(await readKeptDesigns(getPremiumBuilderHistoryKey("s10"))).toHaveLength(1);
});

test("an afternoon of saves leaves the last design of each of the three days before", async () => {
  const afternoon = getPremiumBuilderHistoryKey("S2");
  // The hour is local, as are the days that `toDateString` tells apart.
  const save = (day: number, hour: number) =>
    keepDesign(afternoon, { id: `d${day}-${hour}`, createdAt: new Date(2026, 2, day, hour).toISOString() });
  for (const day of [2, 3, 5, 9]) for (const hour of [10, 15]) await save(day, hour);
  for (let hour = 8; hour < 20; hour++) await save(12, hour);
  const kept = (await readKeptDesigns(afternoon)) as { id: string }[];
  // Hours 8 to 11 go because day 12 is already represented. Day 2 would be a fourth earlier day.
  expect(kept.map(({ id }) => id)).toEqual([
    ...["d12-19", "d12-18", "d12-17", "d12-16", "d12-15", "d12-14", "d12-13", "d12-12"],
    ...["d9-15", "d5-15", "d3-15"],
  ]);
});
