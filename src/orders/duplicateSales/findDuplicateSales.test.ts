import { expect, test } from "vitest";
import { findDuplicateSaleGroups } from "./findDuplicateSales";

const own = { storeId: "s1", orderNumber: "Q-7" };
const sale = { ...own, id: "v1", date: "2026-03-05T10:00:00Z" };
const edited = { ...own, id: "sale-v1", orderNumber: " q-7 ", orderId: "o1", date: "2026-03-05T11:00:00Z" };
const find = (sales: object[], orders: object[] = []) =>
  findDuplicateSaleGroups({
    sales: sales as (typeof edited)[],
    orders: orders as (typeof own & { id: string })[],
    storeId: "s1",
  });

test("of a sale and its edited copy the newer one stays, with the newer order, and both name each other", () => {
  const first = { ...own, id: "o1", saleId: "v1", updatedAt: "2026-03-05T10:00:00Z" };
  const second = { ...own, id: "o2", saleId: "v1", updatedAt: "2026-03-05T12:00:00Z" };
  const strangers = [
    { ...own, id: "o3", saleId: "another-sale" },
    { ...own, id: "o4", saleId: "v1", storeId: "s2" },
  ];
  expect(find([sale, edited], [first, second, ...strangers])).toEqual([
    {
      canonicalSale: edited,
      duplicateSales: [sale],
      canonicalOrder: second,
      duplicateOrders: [first],
      salePatch: { orderId: "o2" },
      orderPatch: { saleId: "sale-v1" },
    },
  ]);
});

test("a copy without an order, and a copy of the copy, leave one sale", () => {
  const copyOfCopy = { ...edited, id: "sale-sale-v1", date: "2026-03-04" };
  const [group, ...others] = find([copyOfCopy, sale, edited]);
  expect(group).toMatchObject({ canonicalSale: edited, duplicateSales: [copyOfCopy, sale], canonicalOrder: null });
  expect(group).toMatchObject({ duplicateOrders: [], salePatch: null, orderPatch: null });
  expect(others).toEqual([]);
});

test("nobody makes a colleague's sale or order a copy, by an id and a number that they have chosen", () => {
  const charged = { ...own, id: "sale-m1", clientMutationId: "sale-m1" };
  expect(find([charged, { ...own, id: "m1", updatedAt: "2099-01-01" }])).toEqual([]);

  const waiting = { ...own, id: "o1", saleId: "" };
  const madeUp = { ...own, id: "o2", saleId: "v1", updatedAt: "2099-01-01" };
  expect(find([sale, edited], [waiting, madeUp])).toMatchObject([{ canonicalOrder: madeUp, duplicateOrders: [] }]);
});

test.each([
  { what: "of another id", other: { ...edited, id: "sale-v2" } },
  { what: "with another number", other: { ...edited, orderNumber: "Q-8" } },
  { what: "without a number", other: { ...edited, orderNumber: "" } },
  { what: "of another store", other: { ...edited, storeId: "s2" } },
  { what: "whose original is gone", other: { ...edited, id: "sale-sale-v1" } },
])("a sale $what is no copy", ({ other }) => {
  expect(find([sale, other])).toEqual([]);
});
