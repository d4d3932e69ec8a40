/*
 * Checks the order and labels of the country list, and how a stored country in its various shapes
 * becomes a code and a label.
 */
import { expect, test } from "vitest";
import {
  getStoreCountryLabel,
  getStoreCountryOptions,
  isColombiaStore,
  normalizeStoreCountryCode,
  storeCountryOptions,
} from "./storeCountry";

test("Colombia comes first, the rest by name, and what isn't listed last", () => {
  // The listed codes, with CO moved to the front, plus the entry XX.
  expect(storeCountryOptions).toHaveLength(250);
  expect(storeCountryOptions[0]).toEqual({ value: "CO", label: "Colombia" });
  expect(storeCountryOptions[1]?.label).toBe("Afganistán");
  expect(storeCountryOptions.at(-1)).toEqual({ value: "XX", label: "Otro país" });
  expect(getStoreCountryOptions("en").find(({ value }) => value === "DE")?.label).toBe("Germany");
  expect(getStoreCountryOptions("fr")).toEqual(storeCountryOptions);
});

// `countryCode` wins over `country`, and an empty record counts as Colombia. ZZ keeps its code and
// only borrows the label of XX.
test.each([
  [" co ", "CO", "Colombia"],
  [{}, "CO", "Colombia"],
  [{ country: { code: "mx" } }, "MX", "México"],
  [{ countryCode: "US", country: "MX" }, "US", "Estados Unidos"],
  ["ZZ", "ZZ", "Otro país"],
])("%j is the country %s, %s", (stored, code, label) => {
  expect(normalizeStoreCountryCode(stored)).toBe(code);
  expect(getStoreCountryLabel(stored)).toBe(label);
  expect(isColombiaStore(stored)).toBe(code === "CO");
});
