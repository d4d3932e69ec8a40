/*
 * Checks which finance rows go with a voided order: those that name its id, sale or store credit,
 * or that bear its number and name nothing.
 */
import { expect, test } from "vitest";
import { collectOrderFinanceIds } from "./linkedMoney";

test("an order's money is what names it, its sale or its store credit", () => {
  const order = { id: "sale-v1", sourceType: "sale", layawayId: "f1", orderNumber: " QV-1 " };
  // `other` has the right ids in the wrong fields: "v1" is the sale here, not the order, and a
  // named order settles the matter before any sale does.
  const financeRows = [
    { id: "r1", sourceOrderId: "sale-v1" },
    { id: "r2", relatedSaleId: "v1" },
    { id: "r3", originalLayawayId: "f1" },
    { id: "r4", orderNumber: "QV-1" },
    { id: "other", saleId: "f1", orderId: "v1", orderNumber: "QV-2" },
    { id: "stranger", saleId: "v2", orderNumber: "QV-1" },
  ];
  expect(collectOrderFinanceIds({ order, financeRows })).toEqual(["r1", "r2", "r3", "r4"]);
});

test("an order that names a stranger's money doesn't take it along", () => {
  const order = {
    id: "o",
    sourceType: "order",
    sourceOrderId: "cake",
    saleId: "v",
    madeToOrderDownPayment: { initialFinanceId: "m1", payments: [{ financeId: "m2" }] },
    financeIds: ["m3"],
  };
  // `m2` names the order's own sale `v`, but its `orderId` "cake" is looked at first and rules it
  // out.
  const financeRows = [
    { id: "own", orderId: "o" },
    { id: "m1", orderId: "cake" },
    { id: "m2", orderId: "cake", saleId: "v" },
    { id: "m3", type: "capital" },
  ];
  expect(collectOrderFinanceIds({ order, financeRows })).toEqual(["own"]);
});

test("without a number or ids nothing belongs to an order", () => {
  expect(collectOrderFinanceIds({ order: {}, financeRows: [{ id: "r1", orderNumber: "" }, { id: "r2" }] })).toEqual([]);
});
