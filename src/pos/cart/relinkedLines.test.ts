import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getLineStockQuantity } from "../../goods/stock/productWeightPricing";
import { changeCartLineQuantity } from "./cartLines";
import { relinkLinesToInventory } from "./relinkedLines";

test("stored lines become rows of the cart over today's products", () => {
  const group: InventoryProduct = { id: "g1", name: "Frutas", componentItems: [{ id: "mango", stock: 5 }] };
  const juice: InventoryProduct = {
    id: "juice",
    name: "Jugo natural",
    price: 6_000,
    image: "new.png",
    componentStockEnabled: true,
    componentGroupIds: ["Frutas"],
    componentRequirements: [{ componentId: "mango", quantity: 2 }],
    variants: [
      { id: "s", name: "Pequeño", componentStockEnabled: false },
      { id: "l", name: "Grande" },
    ],
    addons: [{ name: "Leche" }],
  };
  const agreed = { id: "old-row", productId: "juice", name: "Jugo", quantity: 2, price: 5_000, cost: 1_000 };
  const manual = { id: "m1", name: "Arreglo", quantity: 1, price: 9_000, cost: 0, manual: true };
  const unknown = { id: "gone", name: "Pan", quantity: 1, price: 500, cost: 300 };
  const [large, small, ...others] = relinkLinesToInventory(
    [{ ...agreed, variantId: "l" }, { ...agreed, variantName: "pequeño" }, manual, unknown],
    [group, juice],
  );
  const { variants, addons } = juice;
  expect(large).toMatchObject({
    ...agreed,
    id: "juice",
    variantId: "l",
    image: "new.png",
    variants,
    addons,
    componentStockEnabled: true,
    componentGroupId: "g1",
    componentGroupIds: ["g1"],
    componentRequirements: [{ groupId: "g1", componentId: "mango", quantity: 2 }],
  });
  expect(small).toMatchObject({ componentStockEnabled: false, componentGroupIds: [], componentRequirements: [] });
  expect(others).toEqual([manual, unknown]);
});

test("what was sold by the piece takes pieces again, though its product is weighed by now", () => {
  const cheese: InventoryProduct = { id: "cheese", name: "Queso", weightPricingEnabled: true };
  const piece = { id: "cheese", productId: "cheese", name: "Queso", quantity: 2, price: 9_000, cost: 1_000 };
  expect(relinkLinesToInventory([piece], [cheese]).map(getLineStockQuantity)).toEqual([2]);
});

test("a stored line takes as many units more as there are pieces for it", () => {
  const pieces: InventoryProduct = { id: "pieces", name: "Sueltos", componentItems: [{ id: "pencil", stock: 30 }] };
  const dozen: InventoryProduct = {
    id: "dozen",
    name: "Lápices x 12",
    stock: 0,
    componentStockEnabled: true,
    componentGroupId: "pieces",
    componentRequirements: [{ componentId: "pencil", quantity: 12 }],
  };
  const inventory = [pieces, dozen];
  const cart = relinkLinesToInventory(
    [{ id: "dozen", name: "Lápices x 12", quantity: 1, price: 12_000, cost: 0 }],
    inventory,
  );
  const shop = { restaurantMode: false, customOrdersEnabled: false };
  const prices = { campaigns: [], paymentMethod: "Efectivo", campaignDecision: "" } as const;
  const add = (units: number) => changeCartLineQuantity({ cart, inventory, ...shop, ...prices }, "dozen", units);
  expect(add(1).cart).toMatchObject([{ quantity: 2 }]);
  expect(add(2).message?.text).toBe("No hay más stock");
});
