/*
 * Checks which bank an account's name leads to in different countries, and that each country code
 * gets the right list.
 */
import { expect, test } from "vitest";
import { getBankPresets, matchBankPreset } from "./bankPresets";

// "BCI" is too short to be found inside a longer name, and "·" leaves nothing to compare.
test.each([
  { country: "CO", name: "Mi Banco Bogotá", bank: "Banco de Bogotá" },
  { country: " mx ", name: "santander", bank: "Santander México" },
  { country: "CL", name: "Mi BCI", bank: undefined },
  { country: "VE", name: "Provincial Ana", bank: "BBVA Provincial" },
  { country: "FR", name: "Wise euros", bank: "Wise" },
  { country: "CO", name: "·", bank: undefined },
])("in $country «$name» is $bank", ({ country, name, bank }) => {
  expect(matchBankPreset(name, country)?.name).toBe(bank);
});

test("every country has banks of its own, and the others have those that are everywhere", () => {
  const countries = ["CO", "MX", "AR", "CL", "PE", "EC", "BR", "US", "ES", "CA", "GB", "VE"];
  const lists = countries.map(getBankPresets);
  expect(lists.map((banks) => banks.length)).toEqual([8, 6, 6, 5, 6, 4, 6, 6, 6, 5, 6, 4]);
  // A plain object would inherit something called "constructor"; here it must count as an unknown
  // country.
  expect(getBankPresets("constructor")).toBe(getBankPresets(""));
});
