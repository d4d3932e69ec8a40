/*
 * Checks the copies made for the cloud and for fingerprints, and the readers of typed numbers, ids
 * and keys. Both kinds of copy take the same recursive path and differ in how they write dates and
 * records, so the cases about dropped values and loops touch code that fingerprints need too. The
 * readers are tested apart, with inputs at the edges of their patterns.
 */
import { expect, test } from "vitest";
import {
  buildSaleFingerprint,
  isValidDocumentId,
  listDocumentIds,
  parseLocaleNumber,
  parseNonNegative,
  sanitizeForCloudWrite,
  toCompactKey,
} from "./cloudValues";

const noon = new Date("2026-03-05T12:00:00Z");

/**
 * Its prototype isn't that of a plain record, so the copy is made from what `toJSON` returns. That
 * result is cleaned as well, which is why `accuracy` disappears.
 */
class Position {
  toJSON() {
    return { latitude: 4.6, accuracy: Number.NaN };
  }
}

// The cake takes two code units, so `slice(0, 7)` keeps the six of "Torta " and half a cake.
// `JSON.parse` makes `__proto__` a field of its own, where a literal would set the prototype.
test.each([
  { what: "missing values and numbers that are none", value: { a: 1, b: undefined, c: Number.NaN }, kept: { a: 1 } },
  {
    what: "halves of characters",
    value: { note: "Torta 🎂".slice(0, 7), sign: "🎂" },
    kept: { note: "Torta ", sign: "🎂" },
  },
  { what: "gaps in lists", value: [1, undefined, null, () => 2, 3n], kept: [1, null] },
  { what: "invalid dates", value: { day: noon, other: new Date("x") }, kept: { day: noon } },
  { what: "the clock of the cloud's timestamps", value: { day: { toDate: () => noon } }, kept: { day: noon } },
  {
    what: "objects without a JSON form",
    value: { map: new Map([[1, 2]]), at: new Position() },
    kept: { at: { latitude: 4.6 } },
  },
  {
    what: "fields that change the object",
    value: JSON.parse('{"a":{"__proto__":{"b":1},"constructor":2}}'),
    kept: { a: {} },
  },
])("the cloud is spared $what", ({ value, kept }) => {
  const written = sanitizeForCloudWrite<unknown>(value);
  expect(written).toEqual(kept);
  // Unlike `toEqual`, this also compares the order of the fields.
  expect(JSON.stringify(written)).toBe(JSON.stringify(kept));
});

// `address` leaves the ancestors once it is copied, so `to` gets it again. `order` is still among
// them inside `parent`: there the field is left out and the list ends up empty.
test("a record in two places is written twice, one that contains itself only once", () => {
  const address = { city: "Cali" };
  const order: Record<string, unknown> = { from: address, to: address };
  order.parent = { order, copies: [order] };
  expect(sanitizeForCloudWrite(order)).toEqual({ from: address, to: address, parent: { copies: [] } });
});

test("a sale keeps its fingerprint until its content changes", () => {
  const item = { id: "p1", quantity: 2, soldAt: noon };
  const sale = { saleId: "s1", items: [item], total: 5_000, paymentMethod: "Efectivo" };
  const fingerprint = buildSaleFingerprint(sale);
  // Differs in form alone: another order of fields, the date as text, an undefined note. Below,
  // `total` is a text that `Number` reads as 5000, and `updatedAt` isn't part of the content.
  const sameItem = { soldAt: noon.toISOString(), quantity: 2, id: "p1", note: undefined };
  const sameSale = { updatedAt: "later", paymentMethod: "Efectivo", total: "5000", items: [sameItem], saleId: "s1" };
  expect(buildSaleFingerprint(sameSale)).toBe(fingerprint);
  expect(buildSaleFingerprint({ ...sale, total: 5_001 })).not.toBe(fingerprint);
  // `total` is absent because "x" becomes NaN, which the copy drops, while a missing `subtotal`
  // becomes 0.
  expect(buildSaleFingerprint({ total: "x" })).toBe(
    '{"cardSurchargeAmount":0,"cardSurchargePercent":0,"customerId":"","customerName":"","customerSnapshot":null,' +
      '"discountAmount":0,"discountPercent":0,"items":[],"paymentMethod":"","saleId":"","shipping":null,"subtotal":0}',
  );
});

// The later mark is the decimal one unless only groups of three follow: "1.234,56" loses its dot
// and becomes 1234.56, while "12.500" has no comma and is grouped. "5-3" keeps its dash and fails
// as a number.
test.each([
  ["$ 12.500", 12_500],
  ["1.234.567", 1_234_567],
  ["1,5", 1.5],
  ["12.50", 12.5],
  ["1.234,56", 1_234.56],
  ["1,234.56", 1_234.56],
  ["0.500", 500],
  ["-3,25", -3.25],
  [2.5, 2.5],
  ["5-3", 7],
  ["-", 7],
  [",", 7],
  ["sin dato", 7],
  [undefined, 7],
  [Number.POSITIVE_INFINITY, 7],
])("%s is read as %d, where 7 stands for nothing", (typed, number) => {
  expect(parseLocaleNumber(typed, 7)).toBe(number);
});

test("stock is never below nothing, and ids and keys are read without what surrounds them", () => {
  expect(parseNonNegative("-2")).toBe(0);
  expect([" a1 ", "a/b", "  ", undefined].map(isValidDocumentId)).toEqual([true, false, false, false]);
  // Trimming comes before duplicates are dropped, so " a1 " and "a1" are one id. Of the dotted
  // ones ".a" stays, since it isn't dots alone.
  expect(listDocumentIds([" a1 ", "a1", "..", ".", "a/b", ".a", null])).toEqual(["a1", ".a"]);
  expect(toCompactKey("Café Olé-2")).toBe(toCompactKey("cafe ole 2"));
});
