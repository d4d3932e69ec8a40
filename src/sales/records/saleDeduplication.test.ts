/*
 * Pins which of two copies of a sale survives, wherever it stands in the list, and which records
 * count as copies at all.
 */
import { expect, test } from "vitest";
import { dedupeSalesByOrderNumber } from "./saleDeduplication";

const sale = { id: "b", storeId: "s1", orderNumber: "QV-1", createdAt: "2026-03-05T10:00:00Z" };
const later = new Date("2026-03-05T11:00:00Z");

test.each([
  { better: "changed later", other: { id: "a", editedAt: later.toISOString() } },
  { better: "changed later by the cloud's clock", other: { id: "a", updatedAt: { toDate: () => later } } },
  { better: "changed later on this device", other: { id: "a", localFirst: { updatedAtLocal: later.toISOString() } } },
  { better: "changed more often", other: { id: "a", editCount: 1 } },
  { better: "of a known customer", other: { id: "a", customerSnapshot: { id: "c1", name: "Marta" } } },
  { better: "with the later id", other: { id: "c" } },
])("of two copies of a sale the one $better stays", ({ other }) => {
  // Except in the last row the copy has the id "a", which loses to "b" on a full tie, so it can
  // win by its changed field alone. The number still matches in spite of its spaces and case.
  const copy = { ...sale, orderNumber: " qv-1 ", ...other };
  expect(dedupeSalesByOrderNumber([sale, copy])).toEqual([copy]);
  expect(dedupeSalesByOrderNumber([copy, sale])).toEqual([copy]);
});

test("other stores' numbers and sales without one are no copies, and a copy without an id never wins", () => {
  const kept = [sale, { ...sale, storeId: "s2" }, { id: "x" }, { id: "y" }];
  const nameless = { ...sale, id: "", editedAt: later.toISOString() };
  expect(dedupeSalesByOrderNumber([nameless, ...kept])).toEqual(kept);
  // A copy without a store counts as one of the fallback store s1; all else being equal, the id
  // "b" beats "a".
  expect(dedupeSalesByOrderNumber([sale, { ...sale, id: "a", storeId: "" }], "s1")).toEqual([sale]);
});
