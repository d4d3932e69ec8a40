/*
 * Checks the rows under a product's name: their order, their prices and how repeated mentions of
 * an extra are merged.
 */
import { expect, test } from "vitest";
import { buildCartLineSelectionRows } from "./lineSelections";

/**
 * The bar keeps an empty value visible in the comparison.
 */
const list = (line: Parameters<typeof buildCartLineSelectionRows>[0]) =>
  buildCartLineSelectionRows(line).map(({ label, value }) => `${label}|${value}`.replaceAll("\u00a0", ""));

// The print has no price of its own, so capital and profit are added: 4,000 and 6,000 give 10,000.
test("the variant comes first, then each extra with its price", () => {
  const line = {
    variantId: "m",
    variantName: "Talla M",
    addonsSelected: [
      { id: "bag", name: "Bolsa", price: 0 },
      { id: "print", name: "Estampado", capital: 4_000, profit: 6_000 },
    ],
  };
  expect(list(line)).toEqual(["Variante: Talla M|", "Opcional: Bolsa|Incluido", "Opcional: Estampado|+$10.000 c/u"]);
});

// The card's second mention has the same id and fills in the missing description and price. The
// ribbon shares its name but not its id, so it stays apart.
test("an extra that a line names in several places is one, and two made to order stay two", () => {
  const line = {
    addonsSelected: [
      { name: "Queso", price: 3_000 },
      { id: "card", name: "Personalizado" },
      { id: "ribbon", name: "Personalizado", price: 2_000, customDescription: "Lazo azul" },
    ],
    addonNames: [" queso", "Salsa"],
    customOptions: [{ id: "card", name: "Personalizado", description: "Para Ana", cost: 0, price: 1_500 }],
  };
  expect(list(line)).toEqual([
    "Opcional: Queso|+$3.000 c/u",
    "Opcional: Personalizado - Para Ana|+$1.500 c/u",
    "Opcional: Personalizado - Lazo azul|+$2.000 c/u",
    "Opcional: Salsa|Incluido",
  ]);
});
