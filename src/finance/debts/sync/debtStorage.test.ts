import { beforeEach, expect, test } from "vitest";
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

test.each([
  ["emptied by accident and then lost", () => writeLocalDebts("s1", []) && localStorage.removeItem(KEY)],
  ["cut off", () => localStorage.setItem(KEY, '[{"id":"rent"')],
  ["something else", () => localStorage.setItem(KEY, '{"id":"rent"}')],
])("a list that is %s comes back from its copy", (_, damage) => {
  writeLocalDebts("s1", debts);
  damage();
  expect(readLocalDebts("s1")).toEqual(debts);
  expect(JSON.parse(localStorage.getItem(KEY) ?? "")).toHaveLength(3);
});

test("a store without an id has a place too, and none sees another's debts", () => {
  writeLocalDebts(" ", debts.slice(1));
  expect(localStorage.getItem("quorvi-finance-debts:default")).toContain("loan");
  expect([readLocalDebts("s1"), readLocalDebts("")]).toMatchObject([[], [{ id: "loan" }, { id: "van" }]]);
});

test("each section keeps its filters, and what can't be read counts as none", () => {
  saveDebtSection("s1", "charges");
  saveDebtFilters("s1", "debts", { type: "credit", contactId: ` ${"c".repeat(130)}` });
  localStorage.setItem("quorvi-finance-debts-filters:s1:charges", '{"type":"toString"}');
  expect([readDebtSection("s1"), readDebtSection("s2")]).toEqual(["charges", "debts"]);
  expect(readDebtFilters("s1", "debts")).toEqual({ type: "credit", contactId: "c".repeat(120) });
  expect(readDebtFilters("s1", "charges")).toEqual({ type: "all", contactId: "" });
});
