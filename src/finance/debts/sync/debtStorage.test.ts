/*
 * Checks that a debt list outlives damage and lack of room, that stores stay apart, and that
 * unreadable filters fall back to the defaults. Storage is emptied before each test, but the
 * module's cache in debtStorage isn't; that does no harm, because the cache counts only while key
 * and text still match.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { listStoredKeys } from "../../../core/runtime/deviceStorage";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import {
  readDebtFilters,
  readDebtSection,
  readLocalDebts,
  saveDebtFilters,
  saveDebtSection,
  writeLocalDebts,
} from "./debtStorage";

const KEY = "quorvi-finance-debts:s1";
const debts = ["rent", "loan", "van"].map((id) => normalizeFinanceDebt({ id, principal: 90_000 }, "s1"));
beforeEach(() => localStorage.clear());

// In the first case an empty list is saved before the key disappears, so the copy must still hold
// the three debts and not the empty list.
test.each([
  ["emptied by accident and then lost", () => writeLocalDebts("s1", []) && localStorage.removeItem(KEY)],
  ["cut off", () => localStorage.setItem(KEY, '[{"id":"rent"')],
  ["something else", () => localStorage.setItem(KEY, '{"id":"rent"}')],
])("a list that is %s comes back from its copy", (_, damage) => {
  writeLocalDebts("s1", debts);
  damage();
  expect(readLocalDebts("s1")).toEqual(debts);
  // Reading must also have put the list back in its own place, not just returned it from the copy.
  expect(JSON.parse(localStorage.getItem(KEY) ?? "")).toHaveLength(3);
});

test("a long list gets its copy's room, and a change that still doesn't fit leaves no trace", () => {
  limitStorage(5_000_000);
  const writeLong = (length: number, name: string) =>
    writeLocalDebts("s1", [normalizeFinanceDebt({ id: "gym", name, revisionId: "x".repeat(length) }, "s1")]);
  const readNames = () => readLocalDebts("s1").map(({ name }) => name);
  expect(writeLong(900_000, "2026")).toBe(true);
  // With a copy of the first list beside it, this would need at least 900,000 + 4,300,000 =
  // 5,200,000 characters, over the limit of 5,000,000. It fits only if the copy gives way.
  expect(writeLong(4_300_000, "2028")).toBe(true);
  expect(writeLong(4_400_000, "2029")).toBe(true);
  // Too long even alone, so the write must fail and leave "2029" readable.
  expect(writeLong(5_100_000, "2030")).toBe(false);
  expect(readNames()).toEqual(["2029"]);

  // Earlier versions left a list for which there was no room in the copy alone.
  const text = localStorage.getItem(KEY) ?? "";
  localStorage.removeItem(KEY);
  localStorage.setItem(`${KEY}:recovery`, text);
  // Now the copy holds the only list, so a write that makes room by dropping it must not lose it
  // when it fails.
  expect(writeLong(5_100_000, "2030")).toBe(false);
  expect(readNames()).toEqual(["2029"]);
});

/** Refuses what doesn't fit, as browsers do. */
function limitStorage(mostCharacters: number): void {
  // Taken before the spy is installed; otherwise the mock would call itself.
  const write = localStorage.setItem.bind(localStorage);
  const spy = vi.spyOn(localStorage, "setItem").mockImplementation((key, value) => {
    const others = listStoredKeys().filter((other) => other !== key);
    // The key being written is left out of the others and counted with its new value, since a
    // write replaces the old one. Only values count, not the keys' names.
    const length = others.reduce((sum, other) => sum + (localStorage.getItem(other) ?? "").length, value.length);
    if (length > mostCharacters) throw new DOMException("No room", "QuotaExceededError");
    write(key, value);
  });
  onTestFinished(() => spy.mockRestore());
}

test("a store without an id has a place too, and none sees another's debts", () => {
  writeLocalDebts(" ", debts.slice(1));
  expect(localStorage.getItem("quorvi-finance-debts:default")).toContain("loan");
  expect([readLocalDebts("s1"), readLocalDebts("")]).toMatchObject([[], [{ id: "loan" }, { id: "van" }]]);
});

test("each section keeps its filters, and what can't be read counts as none", () => {
  saveDebtSection("s1", "charges");
  // 130 letters after a space come back as 120 letters, which shows that the space is trimmed
  // before the cut.
  saveDebtFilters("s1", "debts", { type: "credit", contactId: ` ${"c".repeat(130)}` });
  // Every plain object inherits `toString`, so a lookup that also accepted inherited names would
  // take it for a filter.
  localStorage.setItem("quorvi-finance-debts-filters:s1:charges", '{"type":"toString"}');
  expect([readDebtSection("s1"), readDebtSection("s2")]).toEqual(["charges", "debts"]);
  expect(readDebtFilters("s1", "debts")).toEqual({ type: "credit", contactId: "c".repeat(120) });
  expect(readDebtFilters("s1", "charges")).toEqual({ type: "all", contactId: "" });
});
