import { expect, test } from "vitest";
import { normalizeTableOrderItems } from "./tableRequests";

test.each([
  { quantity: undefined, expected: 1 },
  { quantity: 0, expected: 1 },
  { quantity: 150, expected: 99 },
  { quantity: 2.7, expected: 2 },
  { quantity: "many", expected: 1 },
])("$quantity of a dish are $expected", ({ quantity, expected }) => {
  expect(normalizeTableOrderItems([{ productId: "soup", quantity }])).toMatchObject([{ quantity: expected }]);
});

test("a line is known by its product, and says no price", () => {
  const addonIds = Array.from({ length: 40 }, (_, place) => `addon ${place}`);
  const [line, ...others] = normalizeTableOrderItems([{ inventoryId: "soup", price: 1, addonIds }, { name: "Sopa" }]);
  expect(others).toEqual([]);
  expect(line).toEqual({
    ...{ productId: "soup", variantId: "", quantity: 1, sharedItem: false },
    addonIds: expect.objectContaining({ length: 30, 0: "addon0" }),
  });
});
