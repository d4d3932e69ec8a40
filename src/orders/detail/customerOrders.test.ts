import { expect, test } from "vitest";
import { mergeAtOnce } from "../list/orderList";
import { getCustomerOrderHistory } from "./customerOrders";

const rows = mergeAtOnce({
  orders: [
    { id: "first", customerName: "José Pérez", createdAt: "2026-03-01" },
    { id: "known", customerId: "c1", customerName: "José Pérez", createdAt: "2026-03-02" },
    { id: "nobody", createdAt: "2026-03-04" },
  ],
  sales: [
    { id: "last", customerSnapshot: { name: "JOSE  PEREZ" }, date: "2026-03-03" },
    { id: "counter", customerId: "anonymous", customerName: "General", date: "2026-03-04" },
  ],
  layaways: [{ id: "owed", customerSnapshot: { id: "c1" }, date: "2026-03-05" }],
});

test.each([
  { order: { customerName: "jose perez" }, history: ["sale-last", "first"] },
  { order: { customerId: " c1 " }, history: ["layaway-owed", "known"] },
  { order: {}, history: [] },
  { order: { customerId: "anonymous", customerName: "General" }, history: [] },
])("the history of $order is $history", ({ order, history }) => {
  expect(getCustomerOrderHistory(order, rows).map(({ id }) => id)).toEqual(history);
});
