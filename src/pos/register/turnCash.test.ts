import { expect, test } from "vitest";
import type { StoreRow } from "../../core/rules/storeRow";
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
  const income = { cashSales: 42_000, cashAdvances: 0, otherSales: 29_000, expectedCash: 92_000 };
  expect(getTurnCash(turn, { storeSales: sales, orders: [] })).toEqual(income);
});

test("what is paid in cash for a cake lies in the drawer of the turn that took it, until the cake is cancelled", () => {
  const cake = {
    id: "cake",
    paymentMethod: "Efectivo",
    total: 100_000,
    paidAmount: 100_000,
    advanceShiftId: "t1",
    madeToOrderDownPayment: {
      enabled: true,
      amount: 30_000,
      payments: [
        { id: "p1", amount: 20_000, shiftId: "t2" },
        { id: "p2", amount: 10_000 },
      ],
      paidAmount: 100_000,
      balancePaidAt: "2026-03-05T10:00:00.000Z",
      balanceShiftId: "t2",
    },
  };
  const byTransfer = { ...cake, id: "by-transfer", paymentMethod: "Transferencia" };
  const count = (id: string, orders: StoreRow[]) => getTurnCash({ id }, { storeSales: [], orders }).expectedCash;
  expect(count("t1", [cake, byTransfer])).toBe(30_000);
  expect(count("t2", [cake, byTransfer])).toBe(60_000);
  expect(count("t1", [{ ...cake, status: "canceled" }, byTransfer])).toBe(0);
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
    return getTurnCash(turn, { storeSales: sales, orders: [] }).cashSales;
  });
  expect(seen).toEqual([12_000, 12_500, 6_500, 6_500, 6_800, 0, 5_520]);
});
