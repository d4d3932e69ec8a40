/*
 * Compares a form with its record: balance 0 against 5 is a change, while the empty notes and
 * opening match fields that the record lacks.
 */
import { expect, test } from "vitest";
import { pickChangedFields } from "./changedFields";

test("of a form only what somebody has changed is left, and an older record's missing fields count as empty", () => {
  const shown = { name: "Nequi", color: "#1d4ed8", productIds: ["a"], balance: 5 };
  const form = { name: "Nequi de Ana", color: "#1d4ed8", productIds: ["a"], balance: 0, notes: "", opening: 0 };
  expect(pickChangedFields(form, shown)).toEqual({ name: "Nequi de Ana", balance: 0 });
});
