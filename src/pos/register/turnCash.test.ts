import { expect, test } from "vitest";
import { getTurnCash } from "./turnCash";

const turn = { id: "t1", baseAmount: 50_000 };
const cashSale = (id: string, total: number, more = {}) => ({
  id,
  shiftId: "t1",
  paymentMethod: "Efectivo",
  total,
  ...more,
});

test("the drawer holds its base and the cash of the turn's own sales, without those that were voided", () => {
  const paymentBreakdown = [
    { method: "Efectivo", baseAmount: 30_000 },
    { method: "Tarjeta", baseAmount: 20_000 },
  ];
  const sales = [
    cashSale("1", 12_000),
    cashSale("2", 9_000, { paymentMethod: "Tarjeta" }),
    cashSale("3", 50_000, { paymentMethod: "Mixto", paymentBreakdown }),
    cashSale("4", 7_000, { status: "canceled" }),
    cashSale("5", 8_000, { shiftId: "general" }),
  ];
  expect(getTurnCash(turn, sales)).toEqual({ cashSales: 42_000, otherSales: 29_000, expectedCash: 92_000 });
});

test("it stays right through a day of sales, edits, voids and news from other devices", () => {
  let sales = [cashSale("first", 1_000)];
  const changes: ((list: typeof sales) => typeof sales)[] = [
    (list) => [...list, cashSale("a", 5_000), cashSale("b", 6_000)],
    (list) => list.map((sale) => (sale.id === "a" ? cashSale("a", 5_500) : sale)),
    (list) => list.map((sale) => (sale.id === "b" ? cashSale("b", 6_000, { status: "canceled" }) : sale)),
    (list) => list.filter(({ id }) => id !== "b"),
    (list) => [cashSale("older", 300), ...list.toReversed()],
    () => [],
    () => [cashSale("a", 5_500), cashSale("c", 20)],
  ];
  const seen = changes.map((change) => {
    sales = change(sales);
    return getTurnCash(turn, sales).cashSales;
  });
  expect(seen).toEqual([12_000, 12_500, 6_500, 6_500, 6_800, 0, 5_520]);
});
