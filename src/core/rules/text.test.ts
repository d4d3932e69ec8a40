/*
 * Checks the text helpers together with the search built on them, mostly through tables of input
 * and expected result.
 */
import { expect, test } from "vitest";
import { matchesSearchQuery, normalizeSearchText } from "./search";
import {
  capitalizeWords,
  getMonthKey,
  isPhoneCutShort,
  isValidEmail,
  nameOrDefault,
  sanitizeMultilineText,
  toText,
  toValidDate,
} from "./text";

test.each([
  { email: "ana.torres@tienda.com.co", isValid: true },
  { email: " ANA@TIENDA.CO ", isValid: true },
  { email: "ana@tienda.c", isValid: false },
  { email: "ana@tienda.com.c", isValid: false },
  { email: "NO APLICA", isValid: false },
  { email: "notiene@gmail.com", isValid: false },
])("«$email» is an address: $isValid", ({ email, isValid }) => {
  expect(isValidEmail(email)).toBe(isValid);
});

// Fewer than seven digits are too few. Beyond that only nine digits beginning with 3, with or
// without 57, count as cut short, so the seven of "310 2030" pass.
test.each([
  { phone: "300 123 4567", isCutShort: false },
  { phone: "300 123 456", isCutShort: true },
  { phone: "601 234 5678", isCutShort: false },
  { phone: "310 2030", isCutShort: false },
  { phone: "310 203", isCutShort: true },
  { phone: "+57 300 123 4567", isCutShort: false },
  { phone: "+57 300 123 456", isCutShort: true },
])("«$phone» lacks digits: $isCutShort", ({ phone, isCutShort }) => {
  expect(isPhoneCutShort(phone)).toBe(isCutShort);
});

test("texts, names and dates never fail", () => {
  for (const value of [null, undefined, Object.create(null)]) expect(toText(value)).toBe("");
  expect(nameOrDefault("   ")).toBe("Sin nombre");
  for (const nothing of ["", null, 0, "no es fecha"]) expect(toValidDate(nothing).getTime()).toBe(0);
  // The date is built and read in local time. In UTC this hour would already be January for zones
  // to the west.
  expect(getMonthKey(new Date(2025, 11, 31, 23))).toBe("2025-12");
});

// A unit keeps its form only right after a number: "3 m" stays, "talla m" doesn't. Words begin
// after a blank, not after a hyphen.
test.each([
  { typed: "ana-maría lópez", capitalized: "Ana-maría López" },
  { typed: "agua 600 ml", capitalized: "Agua 600 ml" },
  { typed: "leche 1 L x 6 un", capitalized: "Leche 1 L X 6 un" },
  { typed: "cinta 3 m ancha", capitalized: "Cinta 3 m Ancha" },
  { typed: "talla m", capitalized: "Talla M" },
  { typed: "pan 5 granos", capitalized: "Pan 5 Granos" },
])("«$typed» becomes «$capitalized»", ({ typed, capitalized }) => {
  expect(capitalizeWords(typed)).toBe(capitalized);
});

test("a text is searched without accents, signs and case", () => {
  expect(normalizeSearchText("Calle 10 #20-30")).toBe("calle 10 20 30");
  expect(normalizeSearchText(" Ñandú\t Café ")).toBe("nandu cafe");
});

// "x 4" is found word by word, since neither "x 4" nor "x4" occurs in the text. "juan díaz" fails
// because all words must be found.
test.each([
  { text: "", query: "", matches: true },
  { text: "", query: "ana", matches: false },
  { text: "Pérez, Juan", query: "juan perez", matches: true },
  { text: "Juan Pérez", query: "juanperez", matches: true },
  { text: "12 34 56", query: "123456", matches: true },
  { text: ["Café", null, "de origen"], query: "cafe origen", matches: true },
  { text: "Juan Pérez", query: "juan díaz", matches: false },
  { text: "camisa 4 x", query: "x 4", matches: true },
  { text: "a b", query: "x", matches: false },
])("«$query» finds «$text»: $matches", ({ text, query, matches }) => {
  expect(matchesSearchQuery(text, query)).toBe(matches);
});

test("a message keeps its lines, and loses what can't be seen", () => {
  // Tab and null character form one run and become one blank. The four line breaks shrink to two.
  expect(sanitizeMultilineText(" Hola,\r\n\r\n\n\n quiero\t\u00002  panes \r")).toBe("Hola,\n\nquiero 2 panes");
  expect(sanitizeMultilineText("a".repeat(600))).toHaveLength(500);
  // Each cake takes two characters after the six of "Torta ". A cut at 7 would leave half of one,
  // which is dropped; 8 fits it whole.
  expect([6, 7, 8].map((length) => sanitizeMultilineText("Torta 🎂🎂", length))).toEqual([
    "Torta ",
    "Torta ",
    "Torta 🎂",
  ]);
});
