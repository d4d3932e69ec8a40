import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { applyInventoryPlan, buildInventoryPlan } from "../../goods/stock/inventoryPlan";
import { blankProductForm } from "./productForm";
import { getConsumption, selectComponentGroups, setConsumption } from "./recipe";
import { buildCreation } from "./saveProduct";
import { applyVariantDraft, buildVariantDraft } from "./variantDraft";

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

test("what the editor says of a dish, a sale takes from the supplies, and its cancellation gives back", () => {
  const bakery: InventoryProduct = {
    id: "pan",
    name: "Panadería",
    inventoryItemType: "component_group",
    stock: 12,
    componentItems: [
      { id: "harina", name: "Harina", stock: 2 },
      { id: "huevo", name: "Huevo", stock: 10 },
    ],
  };
  const store = {
    storeId: "s1",
    restaurantMode: true,
    madeToOrderSalesEnabled: false,
    wholesaleSalesEnabled: false,
    inventory: [bakery],
    catalogCategories: [],
    suppliers: [],
  };
  const dish = {
    ...blankProductForm,
    name: "Torta",
    price: "9000",
    ...selectComponentGroups(blankProductForm, ["pan"]),
  };
  const componentRequirements = setConsumption([flour], { groupId: "pan", componentId: "huevo" }, 1);
  const plain = buildCreation({ ...dish, componentRequirements }, store).product;
  const large = { ...buildVariantDraft(dish), name: "Grande", componentRequirements: [{ ...flour, quantity: 0.75 }] };
  const sized = buildCreation({ ...dish, name: "Pan", ...applyVariantDraft(dish, large) }, store).product;

  const sold = [
    { productId: plain.id, quantity: 3 },
    { productId: sized.id, variantId: sized.variants?.[0]?.id, quantity: 1 },
  ];
  const before = [plain, sized, bakery];
  const after = applyInventoryPlan(before, buildInventoryPlan({ itemsToSell: sold, activeInventory: before }));
  expect(after[2]).toMatchObject({ stock: 7.5, componentItems: [{ stock: 0.5 }, { stock: 7 }] });
  const undone = applyInventoryPlan(after, buildInventoryPlan({ itemsToRestore: sold, activeInventory: after }));
  expect(undone[2]).toMatchObject(bakery);
});
