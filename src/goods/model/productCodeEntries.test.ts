/*
 * Checks that saving an edited list of codes gives a new time only to entries whose code, quantity
 * or active state changed.
 */
import { expect, test } from "vitest";
import { normalizeProductCodeEntries } from "./productCodeEntries";

const savedAt = "2026-03-05T12:00:00.000Z";
const before = "2026-01-01T00:00:00.000Z";
const three = { code: "A", quantity: 3, active: true, createdAt: before, updatedAt: before };
const four = { ...three, code: "B", quantity: 4 };
const hidden = { ...three, code: "C", quantity: 9, active: false };

test("only the codes that were touched get a new time", () => {
  // The hidden code is a copy, so it has to be recognised by its values and not by identity. The
  // blank code is dropped.
  const edited = [
    three,
    { ...four, quantity: 5 },
    { ...hidden },
    { code: " D ", quantity: 1 },
    { code: " ", quantity: 1 },
  ];
  const saved = normalizeProductCodeEntries(edited, [three, four, hidden], savedAt);
  expect(saved).toEqual([
    three,
    { ...four, quantity: 5, updatedAt: savedAt },
    hidden,
    { code: "D", quantity: 1, active: true, createdAt: savedAt, updatedAt: savedAt },
  ]);
  const old = [{ barcode: "E", stock: 2 }] as never;
  // Compared as text because an untouched entry must keep even its old field names and their
  // order, with nothing added.
  expect(JSON.stringify(normalizeProductCodeEntries(old, old, savedAt))).toBe(JSON.stringify(old));
});
