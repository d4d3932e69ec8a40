import { expect, test } from "vitest";
import { createDefaultGastronomyProfile } from "../../../goods/menu/gastronomyProfile";
import type { SupplierPurchaseRecord } from "../../../suppliers/purchases";
import { addRecipeLine, createRecipeLine, indexPurchaseCosts } from "./ingredients";

const buy = (purchaseDate: string, unitCost: number): SupplierPurchaseRecord => ({
  id: purchaseDate,
  supplierId: "plaza",
  supplierNameSnapshot: "Plaza",
  purchaseDate,
  items: [
    { productId: "pantry", componentId: "beef", quantity: 5, unitCost },
    { productId: "pantry", componentId: "egg", quantity: 30, unitCost: 0 },
  ],
});

test("a new ingredient costs what was paid for it last, and is measured as in the last recipe that had it", () => {
  const usual = createDefaultGastronomyProfile("stew");
  const measured = { quantity: 3, conversionFactor: 0.001, unit: "g" };
  const ingredients = ["beef", "egg"].map((componentId) => {
    return { id: componentId, groupId: "pantry", componentId, ...measured, unitCost: 700 };
  });
  const restaurant = { productGastronomyProfiles: [{ ...usual, recipe: { ...usual.recipe, ingredients } }] };
  const takenBack = { ...buy("2026-03-05", 320_000), status: "cancelled" };
  const costs = indexPurchaseCosts([buy("2026-03-02", 32_000), takenBack, buy("2026-02-27", 28_000)]);
  const create = (componentId: string) =>
    createRecipeLine("new", { groupId: "pantry", componentId }, { restaurant, costs });
  expect(create("beef")).toMatchObject({ quantity: 1, conversionFactor: 0.001, unit: "g", unitCost: 32_000 });
  expect(create("egg")).toMatchObject({ unit: "g", unitCost: 700 });
  expect(create("salt")).toMatchObject({ conversionFactor: 1, unit: "unidad", unitCost: 0 });
});

test("the first ingredient switches a recipe on, and no later one does so again", () => {
  const [first, second] = ["beef", "egg"].map((componentId) =>
    createRecipeLine(componentId, { groupId: "pantry", componentId }, { restaurant: {}, costs: new Map() }),
  ) as [ReturnType<typeof createRecipeLine>, ReturnType<typeof createRecipeLine>];
  const profile = createDefaultGastronomyProfile("stew");
  const begun = addRecipeLine(profile, first);
  expect(begun.enabled).toBe(true);
  const switchedOff = { ...profile, recipe: { ...begun, enabled: false } };
  expect(addRecipeLine(switchedOff, second)).toMatchObject({ enabled: false, ingredients: [first, second] });
});
