/*
 * Checks the configurator's rules on one cake with two variants, a priced add-on and a custom one
 * whose price is typed. The first test follows the chosen keys and the typed options through
 * several toggles, and the second compares totals and whether an unpriced add-on is found.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { computeTotal, findUnpricedAddon, type ProductOptions, toggleConfiguratorAddon } from "./configuratorRules";

/**
 * This add-on has no price of its own: capital and profit make 1_500, which gives the total of
 * 51_500 below.
 */
const balloon = { id: "balloon", name: "Globo", capital: 1_000, profit: 500 };
/**
 * Without an id the name serves as the key, and the expected "Mensaje" shows that its blanks are
 * trimmed.
 */
const message = { name: " Mensaje ", type: "custom" } as const;
/**
 * The small one's empty price falls back to the cake's 50_000, while the large one has its own
 * 80_000.
 */
const cake: InventoryProduct = {
  id: "cake",
  name: "Torta",
  price: 50_000,
  variants: [
    { id: "s", name: "Pequeña", price: "" },
    { id: "l", name: "Grande", price: 80_000 },
  ],
  addons: [balloon, message],
};
const nothing: ProductOptions = { variantId: "s", addonIds: [], customOptions: {} };

test("one add-on replaces another, with what was typed for it, unless several are allowed", () => {
  const withMessage = { ...nothing, ...toggleConfiguratorAddon(cake, nothing, message) };
  expect(withMessage).toMatchObject({
    addonIds: ["Mensaje"],
    customOptions: { Mensaje: { description: "", cost: "0", price: "" } },
  });
  // The typed options must go together with the key, or they would stay behind for an add-on that
  // is no longer chosen.
  expect(toggleConfiguratorAddon(cake, withMessage, balloon)).toEqual({ addonIds: ["balloon"], customOptions: {} });
  const several = toggleConfiguratorAddon({ ...cake, allowMultipleAddons: true }, withMessage, balloon);
  expect(several).toEqual({ addonIds: ["Mensaje", "balloon"], customOptions: withMessage.customOptions });
  expect(toggleConfiguratorAddon(cake, withMessage, message)).toEqual({ addonIds: [], customOptions: {} });
});

test.each([
  { variantId: "s", addonIds: ["balloon"], total: 51_500 },
  { variantId: "l", addonIds: [], total: 80_000 },
  { variantId: "s", addonIds: ["Mensaje"], price: "5.000", total: 55_000 },
  { variantId: "s", addonIds: ["Mensaje"], price: "", total: 50_000, isRefused: true },
])("$variantId with $addonIds costs $total", ({ price, total, isRefused = false, ...options }) => {
  // The cost of 900 must not show up in any total. Where "Mensaje" isn't among the chosen keys,
  // its options must change nothing either.
  const chosen = { ...options, customOptions: { Mensaje: { cost: "900", price } } };
  expect(computeTotal(cake, chosen)).toBe(total);
  expect(findUnpricedAddon(cake, chosen) !== undefined).toBe(isRefused);
});
