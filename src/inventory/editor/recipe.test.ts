import { expect, test } from "vitest";
import { blankProductForm } from "./productForm";
import { getConsumption, selectComponentGroups, setConsumption } from "./recipe";

const flour = { groupId: "pan", componentId: "harina", quantity: 0.25 };
const milk = { groupId: "lacteos", componentId: "leche", quantity: 1 };
const nameless = { componentId: "sal", quantity: 1 };

test("what a group was taken out of leaves every recipe, and a variant with its own units keeps them", () => {
  const form = {
    ...blankProductForm,
    componentStockEnabled: true,
    componentRequirements: [flour, milk, nameless],
    variants: [
      { name: "S", stock: 4, componentStockEnabled: false, componentRequirements: [flour] },
      { name: "M", stock: 4, componentRequirements: [flour, milk] },
    ],
  };
  expect(selectComponentGroups(form, ["pan", "pan", " "])).toEqual({
    componentStockEnabled: true,
    componentGroupIds: ["pan"],
    componentRequirements: [flour, nameless],
    variants: [
      { name: "S", stock: 4, componentStockEnabled: false, componentRequirements: [] },
      { name: "M", stock: 0, componentStockEnabled: true, componentRequirements: [flour] },
    ],
  });
  expect(selectComponentGroups(form, ["pan", "lacteos"]).componentRequirements).toEqual([flour, milk]);
  expect(selectComponentGroups(form, [])).toMatchObject({
    componentStockEnabled: false,
    componentRequirements: [],
    variants: [{ stock: 4 }, { stock: 4, componentStockEnabled: false, componentRequirements: [] }],
  });
});

test("a recipe holds each component once, and none of which nothing is taken", () => {
  const place = { groupId: "pan", componentId: "harina" };
  const changed = setConsumption([flour, milk], place, 0.5);
  expect(getConsumption(changed, place)).toBe(0.5);
  expect(setConsumption(changed, place, 0)).toEqual([milk]);
  expect(getConsumption([nameless], { groupId: "pan", componentId: "sal" })).toBe(1);
});
