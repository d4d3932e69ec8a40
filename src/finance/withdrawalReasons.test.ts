import { beforeEach, expect, test } from "vitest";
import {
  getWithdrawalReason,
  normalizeWithdrawalReasons,
  readCapitalWithdrawalReasons,
  saveCapitalWithdrawalReasons,
} from "./withdrawalReasons";

beforeEach(() => localStorage.clear());

test("a reason is kept once, as it was written last, and the thirty newest stay", () => {
  expect(normalizeWithdrawalReasons([" ARRIENDO ", "Luz", "", "arriendo", "luz"])).toEqual(["ARRIENDO", "Luz"]);
  const many = Array.from({ length: 31 }, (_, index) => `Motivo ${index}`);
  expect(normalizeWithdrawalReasons(many)).toEqual(many.slice(0, 30));
});

test("each store has reasons of its own, and a damaged list is an empty one", () => {
  saveCapitalWithdrawalReasons(" norte ", ["Arriendo"]);
  localStorage.setItem("quorvi-finance-capital-withdrawal-reasons:default", "{");
  expect(["norte", "sur", ""].map(readCapitalWithdrawalReasons)).toEqual([["Arriendo"], [], []]);
});

test.each([
  { record: { note: " ", reason: "Luz ", motive: "Agua" }, reason: "Luz" },
  { record: {}, reason: "Sin motivo" },
])("$record was taken out for «$reason»", ({ record, reason }) => {
  expect(getWithdrawalReason(record)).toBe(reason);
});
