/*
 * Checks how a sale or a guest's payment is turned into labelled lines. Whole quantities stay
 * itemised, while a real fraction under a restaurant account folds everything into one joint line.
 */
import { expect, test } from "vitest";
import { listSoldLines } from "./soldLines";

const ajiaco = { name: "Ajiaco", price: 28_000 };
const juice = { name: "Jugo de mora", price: 8_000 };
/**
 * Three of these make 0.999999, which is within 0.0005 of 1 and so still counts as a whole dish.
 */
const third = 0.333333;

test.each([
  { paid: "a whole bill", quantities: [2, 1], told: ["2x Ajiaco 56000", "1x Jugo de mora 8000"] },
  { paid: "three thirds of a dish", quantities: [3 * third, 1], told: ["1x Ajiaco 28000", "1x Jugo de mora 8000"] },
  { paid: "a part", quantities: [1.21, 0.5], told: ["Parte de: Ajiaco, Jugo de mora 37880"] },
])("guests who have paid $paid read $told", ({ quantities, told }) => {
  const items = [ajiaco, juice].map((dish, place) => ({ ...dish, quantity: quantities[place] }));
  const lines = listSoldLines({ restaurantAccountId: "table", items });
  // The amount is rounded because 0.999999 of 28000 is 27999.972. The joint line adds up 1.21 x
  // 28000 = 33880 and 0.5 x 8000 = 4000.
  expect(lines.map(({ label, amount }) => `${label} ${Math.round(amount)}`)).toEqual(told);
});

test("a shop's sales say how much of each they sold", () => {
  // Without a restaurant account, 2.5 stays an ordinary line.
  const rope = { name: "Cuerda", price: 1_000, quantity: 2.5 };
  expect(listSoldLines({ items: [rope, {}] })).toMatchObject([{ label: "2,5x Cuerda" }, { label: "x Producto" }]);
});
