/*
 * Checks that saving an extra makes its cost, profit and price agree, whichever of them it came
 * with.
 */
import { expect, test } from "vitest";
import { normalizeProductAddons } from "./productAddons";

// A price decides the profit, even a price of 0: 0 - 500 = -500. Without one, the price is 3,000 +
// 1,000 = 4,000.
test.each([
  {
    addon: { name: "queso extra", capital: 1_000, price: 2_500 },
    saved: { name: "Queso Extra", cost: 1_000, profit: 1_500 },
  },
  { addon: { name: "Salsa", cost: 500, price: 0 }, saved: { capital: 500, price: 0, profit: -500 } },
  { addon: { name: "Bordado", capital: 3_000, profit: 1_000 }, saved: { price: 4_000, profit: 1_000 } },
  {
    addon: { name: "Grabado", type: "custom" as const, price: 9_000, capital: 2_000 },
    saved: { name: "Personalizado", capital: 0, cost: 0, profit: 0, price: 0 },
  },
])("the extra $addon.name is saved with its price", ({ addon, saved }) => {
  // The extra with a blank name must be dropped, as the list has to have one member.
  expect(normalizeProductAddons([addon, { name: " " }])).toMatchObject([saved]);
});
