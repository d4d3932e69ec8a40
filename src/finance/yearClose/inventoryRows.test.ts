import { expect, test } from "vitest";
import { buildYearCloseInventoryRows } from "./inventoryRows";

test("each variant's stock is worth its own cost, or else the product's, also what isn't sold today", () => {
  const variants = [
    { id: "s", name: "S", stock: 3, cost: 1_000 },
    { id: "m", name: "M", stock: 2, cost: 1_500 },
    { id: "l", name: "L", stock: 1, cost: "" as const },
  ];
  const products = [
    { id: "shirt", name: "Camisa", cost: 900, price: 5_000, variants },
    { id: "p2", stock: 4, cost: 10, restaurantSoldOut: true },
  ];
  expect(buildYearCloseInventoryRows(products as never, true)).toEqual([
    {
      Producto: "Camisa",
      Codigo: "-",
      Existencias: 6,
      Costo_Referencia: 900,
      Precio_Referencia: 5_000,
      Capital_Existencias: 6_900,
    },
    expect.objectContaining({ Producto: "Plato, bebida o insumo", Existencias: 4, Capital_Existencias: 40 }),
  ]);
});
