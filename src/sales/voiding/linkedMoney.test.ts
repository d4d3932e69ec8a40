import { expect, test } from "vitest";
import { collectOrderFinanceIds } from "./linkedMoney";

test("an order's money is what it names and what names it", () => {
  const order = {
    id: "sale-v1",
    sourceType: "sale",
    layawayId: "f1",
    orderNumber: " QV-1 ",
    madeToOrderDownPayment: { initialFinanceId: "m1", payments: [{ id: "x", financeId: "m2" }, { id: "m3" }] },
    customOrder: { balanceFinanceId: "m4" },
    financeIds: ["m1", "", "m5"],
  };
  const financeRows = [
    { id: "r1", sourceOrderId: "sale-v1" },
    { id: "r2", relatedSaleId: "v1" },
    { id: "r3", originalLayawayId: "f1" },
    { id: "r4", orderNumber: "QV-1" },
    { id: "m3", orderNumber: "QV-1" },
    { id: "other", saleId: "f1", orderId: "v1", orderNumber: "QV-2" },
    { id: "stranger", saleId: "v2", orderNumber: "QV-1" },
  ];
  expect(collectOrderFinanceIds({ order, financeRows })).toEqual([
    "m1",
    "m2",
    "m3",
    "m4",
    "m5",
    "r1",
    "r2",
    "r3",
    "r4",
  ]);
});

test("without a number or ids nothing belongs to an order", () => {
  expect(collectOrderFinanceIds({ order: {}, financeRows: [{ id: "r1", orderNumber: "" }, { id: "r2" }] })).toEqual([]);
});
