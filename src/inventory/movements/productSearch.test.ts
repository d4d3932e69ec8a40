/*
 * Checks the tolerant product search against one coffee, with queries that hit its name, barcode,
 * category and attribute.
 */
import { expect, test } from "vitest";
import { matchesMovementProductSearch } from "./productSearch";

const coffee = {
  name: "Café molido",
  barcode: "770-12",
  tags: ["Despensa"],
  categories: [{ name: "Bebidas" }],
  attributes: [{ name: "Tueste", value: "Medio" }],
};

// "mlido" lacks one letter of "molido" and passes; "mlid" lacks two. "cfe" lacks just one, but
// words under four letters aren't forgiven.
test.each([
  { query: "", isFound: true },
  { query: "cafe", isFound: true },
  { query: "cafr", isFound: true },
  { query: "molidoo caf", isFound: true },
  { query: "mlido", isFound: true },
  { query: "77012", isFound: true },
  { query: "bebidas tueste", isFound: true },
  { query: "cfe", isFound: false },
  { query: "mlid", isFound: false },
  { query: "cafe verde", isFound: false },
])("«$query» finds the coffee: $isFound", ({ query, isFound }) => {
  expect(matchesMovementProductSearch(coffee, query)).toBe(isFound);
});
