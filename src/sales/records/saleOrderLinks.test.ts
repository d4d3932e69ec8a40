/*
 * Pins how a sale and its order find each other, and when one counts as the other's own. Both
 * searches stay within one store and let ids decide before the shared number, which counts only if
 * nothing speaks against it. The other tests check the id a sale is stored under and judge single
 * pairs of records, where a link named by one side isn't enough.
 */
import { expect, test } from "vitest";
import { findOrderForSale, findSaleForOrder, getPersistedSaleId, isOrderOfSale, isSaleOfOrder } from "./saleOrderLinks";

const storeId = "s1";

test.each([
  { order: { saleId: "sale-7" }, found: "sale-7", by: "its id, in the newer of two copies" },
  { order: { saleId: "9" }, found: undefined, by: "another store's sale" },
  { order: { id: "o1" }, found: "8", by: "the order that became it" },
  { order: { orderNumber: " Q-3 " }, found: "3", by: "the number of both" },
  { order: { saleId: "gone", orderNumber: "Q-3" }, found: undefined, by: "a number when it names another sale" },
  { order: { orderNumber: "Q-8" }, found: undefined, by: "the number of another order's sale" },
  { order: { orderNumber: "Q-3", clientMutationId: "m1" }, found: undefined, by: "the number of another attempt" },
  { order: { id: "o9", orderNumber: "" }, found: undefined, by: "nothing" },
])("an order's sale is found by $by", ({ order, found }) => {
  // Sales 7 and sale-7 are two copies of one sale, and the later updatedAt decides. Sale 8 belongs
  // to order o1, so its number must not give it to another order.
  const sales = [
    { id: "7", storeId, updatedAt: "2026-01-01" },
    { id: "sale-7", storeId, updatedAt: "2026-01-02" },
    { id: "8", storeId, deliveredFromOrderId: "o1", orderNumber: "Q-8" },
    { id: "9", storeId: "s2" },
    { id: "3", storeId, orderNumber: "Q-3", clientMutationId: "m3" },
  ];
  expect(findSaleForOrder({ id: "o", ...order }, sales, storeId)?.id).toBe(found);
});

test.each([
  { sale: { orderId: "o1", orderNumber: "Q-3" }, found: "o1", by: "its id" },
  { sale: { id: "sale-7", saleId: "7", orderId: "gone" }, found: "o7", by: "the sale's stored id" },
  { sale: { id: "7", transactionKind: "order", orderNumber: "Q-3" }, found: "o3", by: "the number of both" },
  { sale: { orderId: "gone", orderNumber: "Q-3" }, found: undefined, by: "a number when it names another order" },
  { sale: { orderNumber: "Q-7" }, found: undefined, by: "the number of another sale's order" },
  { sale: { orderNumber: "Q-3", clientMutationId: "m1" }, found: undefined, by: "the number of another attempt" },
  { sale: { id: "9" }, found: undefined, by: "nothing" },
])("a sale's order is found by $by", ({ sale, found }) => {
  // Order o7 is tied to sale 7. A row with the id 7 but the transactionKind "order" still has to
  // find o3 by its number, since its id isn't taken for a sale's.
  const orders = [
    { id: "o1", storeId },
    { id: "o7", storeId, saleId: "7", orderNumber: "Q-7" },
    { id: "o3", storeId, orderNumber: "Q-3", clientMutationId: "m3" },
    { id: "o9", storeId: "s2", saleId: "9" },
  ];
  expect(findOrderForSale({ id: "s", ...sale }, orders, storeId)?.id).toBe(found);
});

// The prefix goes only if saleId confirms the rest: with 8 beside sale-7 the id stays whole. A
// layaway has no sale id at all.
test.each([
  [{ id: "sale-7", saleId: "7" }, "7"],
  [{ id: "sale-7" }, "sale-7"],
  [{ id: "sale-7", saleId: "8" }, "sale-7"],
  [{ id: "sale-7", saleId: "7", transactionKind: "layaway" }, ""],
])("%j is stored as '%s'", (record, id) => {
  expect(getPersistedSaleId(record)).toBe(id);
});

test.each([
  { what: "that names it", order: { id: "o", saleId: "v" }, isOwn: true },
  { what: "of old that names it as lists do", order: { id: "o", saleId: "sale-v" }, isOwn: true },
  { what: "with its id", order: { id: "v-order" }, isOwn: true },
  { what: "of another sale", order: { id: "v-order", saleId: "w" }, isOwn: false },
  { what: "that was never sold", order: { id: "o" }, isOwn: false },
])("an order $what is the sale's own: $isOwn", ({ order, isOwn }) => {
  // The sale names the order in each row, so that alone proves nothing. The order has to name the
  // sale or carry its id with "-order" at the end, and a saleId of another sale overrules such an
  // id.
  expect(isOrderOfSale(order, { id: "v", orderId: order.id })).toBe(isOwn);
});

test.each([
  { what: "names it", sale: { orderId: "o", orderNumber: "Q-2" }, isOwn: true },
  { what: "was delivered from it", sale: { deliveredFromOrderId: "o", orderNumber: "Q-2" }, isOwn: true },
  { what: "has its number", sale: { orderNumber: " q-1" }, isOwn: true },
  { what: "is so old that it has no number", sale: {}, isOwn: true },
  { what: "brought it along at the till", sale: { orderNumber: "Q-2" }, order: { id: "v-order" }, isOwn: true },
  { what: "is another customer's", sale: { orderNumber: "Q-2" }, isOwn: false },
  { what: "names another order", sale: { orderId: "p", orderNumber: "Q-2" }, isOwn: false },
])("a sale that an order names and that $what is the order's own: $isOwn", ({ sale, order, isOwn }) => {
  // The order names sale v in each row, so the sale decides. A different number, Q-2 against Q-1,
  // refuses the link unless the sale points to o or the order's id is v-order.
  const naming = { id: "o", saleId: "v", orderNumber: "Q-1", ...order };
  expect(isSaleOfOrder({ id: "v", ...sale }, naming)).toBe(isOwn);
});
