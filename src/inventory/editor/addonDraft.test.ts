/*
 * Checks the way of an extra from typed strings to the stored record and back into a draft.
 */
import { expect, test } from "vitest";
import type { ProductAddon } from "../../goods/model/productRecord";
import { type AddonDraft, applyAddonDraft, changeAddonType, emptyAddonDraft, openAddonDraft } from "./addonDraft";

// The profit follows from the other two amounts: 2000 - 800 = 1200. For the custom type, the typed
// name and amounts are dropped.
test.each<{ typed: Partial<AddonDraft>; addon: Partial<ProductAddon> }>([
  {
    typed: { name: "queso extra", cost: "800", price: "2000" },
    addon: { name: "Queso Extra", type: "fixed", capital: 800, cost: 800, profit: 1_200, price: 2_000 },
  },
  {
    typed: { name: "Dedicatoria", cost: "800", price: "2000", type: "custom" },
    addon: { name: "Personalizado", type: "custom", capital: 0, cost: 0, profit: 0, price: 0 },
  },
])("an extra of $typed becomes $addon", ({ typed, addon }) => {
  const addons = applyAddonDraft([], { ...emptyAddonDraft, ...typed });
  expect(addons).toMatchObject([{ id: expect.stringMatching(/^[0-9a-z]{9}$/), ...addon }]);
});

test("an old extra is edited with what it costs and sells for, and stays the one that carts know", () => {
  // This record has neither id nor price: its name serves as the key, and its price is 100 + 400 =
  // 500.
  const old = { name: "Salsa", capital: 100, profit: 400 };
  const draft = openAddonDraft(old);
  expect(draft).toMatchObject({ key: "Salsa", cost: "100", price: "500" });
  // The id stays "Salsa" after the renaming, so the old entry is replaced and the list still has
  // one.
  expect(applyAddonDraft([old], { ...draft, name: "Salsa roja" })).toMatchObject([
    { id: "Salsa", name: "Salsa Roja", capital: 100, price: 500 },
  ]);
  // Later spreads win, so going back to "fixed" also clears the name that "custom" had set.
  expect({ ...draft, ...changeAddonType("custom"), ...changeAddonType("fixed") }).toMatchObject({
    name: "",
    cost: "",
    price: "",
  });
});
