/*
 * Checks which items are reported as running out and in what order, with a threshold of 5
 * throughout. The first two tests share one inventory; the last builds a kitchen with recipes.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildInventoryAlerts } from "./inventoryAlerts";

/**
 * The stocks lie around the threshold: 6 is enough, while 5 is already short.
 */
const inventory: InventoryProduct[] = [
  { id: "enough", name: "Arroz", stock: 6 },
  { id: "few", name: "Panela", stock: 5 },
  { id: "none", name: "Sal", stock: 0 },
  { id: "made", name: "Torta", stock: 0, madeToOrder: true },
  { id: "made-few", name: "Pan", stock: 2, madeToOrder: true },
  { id: "built", name: "Canasta", madeToOrder: true, componentStockEnabled: true, componentGroupIds: ["parts"] },
  { id: "parts", name: "Partes", inventoryItemType: "component_group", componentItems: [{ id: "bow", stock: 1 }] },
];

test("tells of products and components that run out, the scarcest first, but not of what is made when asked", () => {
  const alerts = buildInventoryAlerts({ inventory, restaurant: undefined }, 5).map(({ name, effectiveStock }) => [
    name,
    effectiveStock,
  ]);
  // Canasta and Sal tie at 0, so the name decides. Torta is left out because it is made to order
  // and has none, but Pan is listed because it still has 2. Canasta is made to order too, yet its
  // stock comes from components, so it counts.
  expect(alerts).toEqual([
    ["Canasta", 0],
    ["Sal", 0],
    ["Componente", 1],
    ["Pan", 2],
    ["Panela", 5],
  ]);
});

test("a product that was stored without a name is told of like any other", () => {
  // The stock of 5 ties with Panela, so sorting has to compare the missing name.
  const nameless = { id: "old", stock: 5 } as InventoryProduct;
  expect(buildInventoryAlerts({ inventory: [...inventory, nameless], restaurant: undefined }, 5)).toMatchObject(
    expect.arrayContaining([expect.objectContaining({ id: "old" })]),
  );
});

test("a dish runs out with the ingredients of its recipe, and a combo with those of its dishes", () => {
  const egg = { groupId: "pantry", componentId: "egg" };
  const describe = (productId: string, quantity: number) => ({
    productId,
    recipe: { enabled: true, ingredients: [{ ...egg, quantity }] },
  });
  const profiles = [
    describe("flan", 10),
    describe("arepa", 1),
    { productId: "lunch", comboItems: [{ productId: "arepa" }] },
  ];
  const dishes: InventoryProduct[] = [
    { id: "flan", name: "Flan", stock: 25, madeToOrder: true },
    { id: "arepa", name: "Arepa", stock: 0 },
    { id: "lunch", name: "Menú del día", stock: 0 },
    { id: "pantry", name: "Despensa", componentGroup: true, componentItems: [{ id: "egg", stock: 25 }] },
  ];
  const kitchen = { inventory: dishes, restaurant: { productGastronomyProfiles: profiles } };
  // With 25 eggs, Flan needs 10 each, which makes 2 whole ones. Arepa needs 1, so 25 are possible,
  // and lunch follows it. Their own stock of 0 would have put both on the list.
  expect(buildInventoryAlerts(kitchen, 5).map(({ name, effectiveStock }) => [name, effectiveStock])).toEqual([
    ["Flan", 2],
  ]);
});
