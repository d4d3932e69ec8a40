/*
 * Checks the names, codes and fingerprints that identify stores, orders and payloads. Several
 * expected texts are written out in full, so a change of form fails here even if the functions
 * still agree with each other.
 */
import { afterEach, expect, test, vi } from "vitest";
import { buildPublicCatalogId, generateOrderCode, generateShortId, slugifyStoreName } from "./codes";
import { buildCustomerFormUrl } from "./customerFormUrl";
import { fingerprintPayload, stableStringify } from "./fingerprint";

// Without this the fixed clock and the fixed `Math.random` would carry over into later tests.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

// In the last row 49 letters and the dash fill the 50 characters, so "sur" is cut and the dash
// stays.
test.each([
  { name: "Café & Té", slug: "cafe-te" },
  { name: "¡¡¡", slug: "tienda" },
  { name: "a".repeat(60), slug: "a".repeat(50) },
  { name: `${"a".repeat(49)} sur`, slug: `${"a".repeat(49)}-` },
])("«$name» becomes «$slug»", ({ name, slug }) => {
  expect(slugifyStoreName(name)).toBe(slug);
});

test("a store's form has a host that exists, also when its name was cut", () => {
  expect(buildPublicCatalogId("u1", "s1", "Mi Tienda")).toBe("mi-tienda-u1_s1");
  const store = "a".repeat(49);
  // A label of a host name can't end with a dash, so the address is expected without the one that
  // the slug keeps.
  expect(buildCustomerFormUrl(`${store} sur`)).toBe(`https://${store}.quorvi.localhost/cliente/${store}`);
});

test("an order's code carries the day in UTC and always four characters", () => {
  vi.useFakeTimers();
  vi.setSystemTime(new Date("2026-03-05T23:30:00-05:00"));
  expect(generateOrderCode()).toMatch(/^QV-260306-[0-9A-Z]{4}$/);
  // 0.5 * 36 is 18, which is "i" in base 36. The spy works because `Math.random` is looked up at
  // each draw.
  vi.spyOn(Math, "random").mockReturnValue(0.5);
  expect(generateOrderCode("CAT")).toBe("CAT-260306-IIII");
  expect(generateShortId()).toBe("i".repeat(9));
});

test("a fingerprint depends on the members and not on their order", () => {
  expect(fingerprintPayload({})).toBe("payload:0hcr1lo0tnlaw7:2");
  expect(fingerprintPayload(undefined)).toBe("payload:0hcr1lo0tnlaw7:2");
  expect(fingerprintPayload({ a: 1 })).toBe("payload:0un57ng0ot9fp6:7");
  expect(fingerprintPayload({ b: 2, a: 1 }, "sale")).toBe(fingerprintPayload({ a: 1, b: 2 }, "sale"));
  expect(stableStringify({ z: { b: 1, a: 2 }, a: undefined, 7: null })).toBe('{"7":null,"z":{"b":1,"a":2}}');
  // A list is written as a record with its indexes as names, and a bare number as one without
  // members.
  expect(stableStringify(["x"])).toBe('{"0":"x"}');
  expect(stableStringify(5)).toBe("{}");
});
