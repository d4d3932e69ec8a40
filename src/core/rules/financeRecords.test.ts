import { expect, test } from "vitest";
import { mergeFinanceSalesAndPaidOrders } from "./financeRecords";

const paid = { storeId: "s1", paymentMethod: "Efectivo" };
const listIds = (records: readonly { id: string }[]) => records.map(({ id }) => id);

test("an order that became a sale counts once, as the sale", () => {
  const sales = [
    { ...paid, id: "v1", orderId: "p1", orderNumber: "QV-1" },
    { ...paid, id: "v2", status: "anulada" },
  ];
  const orders = [
    { ...paid, id: "p1" },
    { ...paid, id: "p2", saleId: " v1 " },
    { ...paid, id: "p3", orderNumber: "qv-1" },
    { ...paid, id: "p4", paymentMethod: "Fiado" },
    { ...paid, id: "p5", orderNumber: "QV-5" },
  ];
  expect(listIds(mergeFinanceSalesAndPaidOrders(sales, orders))).toEqual(["v1", "finance-order-p5"]);
});

test.each([
  {
    age: "newer",
    createdAt: "2027-01-08T15:00:00Z",
    counted: ["finance-order-p1", "finance-order-p2", "finance-order-p4"],
  },
  { age: "older", createdAt: "2026-12-08T15:00:00Z", counted: [] },
])(
  "of $age orders that a sale names, or whose number it has, $counted.length count beside it",
  ({ createdAt, counted }) => {
    const sales = [
      { ...paid, id: "v1", orderId: "p1", sourceOrderId: "p2", deliveredFromOrderId: "p3" },
      { ...paid, id: "v2", orderNumber: "QV-4", clientMutationId: "m4" },
      { ...paid, id: "sale-v5", originalSaleId: "v5" },
    ];
    const order = { ...paid, total: 9_000, createdAt };
    const orders = [
      { ...order, id: "p1" },
      { ...order, id: "p2", saleId: "v9" },
      { ...order, id: "p3", saleId: "v1" },
      { ...order, id: "p4", orderNumber: "QV-4", clientMutationId: "m4" },
      { ...order, id: "p5", saleId: "v5" },
    ];
    const merged = mergeFinanceSalesAndPaidOrders(sales, orders);
    expect(listIds(merged)).toEqual(["v1", "v2", "sale-v5", ...counted]);
  },
);

test("a sale that a device has before it hears of its order's end counts once", () => {
  const order = { ...paid, id: "p1", createdAt: "2027-01-08", total: 30_000, items: [{ cost: 9_000, quantity: 2 }] };
  const sale = { ...order, id: "v1", orderId: "p1" };
  expect(listIds(mergeFinanceSalesAndPaidOrders([sale], [order]))).toEqual(["v1"]);
  const others = [{ total: 1 }, { items: [] }, { shipping: { enabled: true, amount: 30_000 } }];
  for (const change of others) {
    expect(mergeFinanceSalesAndPaidOrders([{ ...sale, ...change }], [order])).toHaveLength(2);
  }
});

test("credit that is owed again counts no longer as its sale, and takes no other sale out", () => {
  const sales = ["v1", "v2", "v3"].map((id) => ({ ...paid, id, orderId: id === "v3" ? "" : "p1" }));
  const owed = { ...paid, paymentMethod: "Fiado", layawayRemainingBalance: 9_000 };
  const orders = [
    { ...owed, id: "p1", saleId: "v1" },
    { ...owed, id: "p2", saleId: "v2" },
    { ...owed, id: "p3", saleId: "v3" },
  ];
  expect(listIds(mergeFinanceSalesAndPaidOrders(sales, orders))).toEqual(["v2", "v3"]);
});

test("a paid order takes the form of a sale", () => {
  const order = { ...paid, id: " p1 ", totalAmount: "30000", shippingAmount: 4_000, operationalDate: "2026-03-05" };
  expect(mergeFinanceSalesAndPaidOrders([], [order])).toEqual([
    {
      ...order,
      id: "finance-order-p1",
      financeSourceType: "paid_order",
      sourceType: "order",
      orderId: " p1 ",
      saleId: "",
      date: "2026-03-05",
      shipping: { amount: 4_000, enabled: true },
      items: [],
      discountAmount: 0,
      total: 30_000,
    },
  ]);
});

test.each([
  { kind: "made-to-order work", fields: { madeToOrderDownPayment: { balancePaidAt: "2027-01-08" } } },
  {
    kind: "work that was paid before it came to the door",
    fields: {
      paymentMethod: "Contra entrega",
      madeToOrderDownPayment: { balancePaidAt: "2026-12-30" },
      deliveredAt: "2027-01-08",
    },
  },
  { kind: "store credit", fields: { paymentMethod: "Fiado", layawayRemainingBalance: 0, paidAt: "2027-01-08" } },
])("$kind counts on the day it is settled, also in the next year", ({ fields }) => {
  const order = { ...paid, id: "p1", date: "2026-12-20", paymentStatus: "paid", ...fields };
  expect(mergeFinanceSalesAndPaidOrders([], [order])).toMatchObject([{ date: "2027-01-08" }]);
});

test.each([
  { better: "changed later", other: { localFirst: { updatedAtLocal: "2026-03-05T11:00:00Z" } } },
  { better: "changed later by the cloud's clock", other: { updatedAt: { seconds: 1_772_708_400, nanoseconds: 0 } } },
  { better: "changed more often", other: { editCount: 1 } },
  { better: "of a known customer", other: { customerId: "c1" } },
])("of two copies of a sale the one $better counts", ({ other }) => {
  const sale = { ...paid, id: "b", orderNumber: "QV-1", createdAt: "2026-03-05T10:00:00Z", customerId: "anonymous" };
  const copy = { ...sale, id: "a", orderNumber: " qv-1 ", ...other };
  expect(listIds(mergeFinanceSalesAndPaidOrders([sale, copy], []))).toEqual(["a"]);
  expect(listIds(mergeFinanceSalesAndPaidOrders([copy, sale], []))).toEqual(["a"]);
});

test("of two equal copies the first counts; other stores, and sales without a number, have none", () => {
  const first = { ...paid, id: "a", orderNumber: "QV-1" };
  const sales = [first, { ...first, id: "b" }, { ...first, id: "c", storeId: "s2" }, { ...paid, id: "d" }];
  expect(listIds(mergeFinanceSalesAndPaidOrders(sales, []))).toEqual(["a", "c", "d"]);
});

test("no sale takes the place of another by its number, or by its mark", () => {
  const first = { ...paid, id: "sale-a", orderNumber: "QV-1", clientMutationId: "sale-a" };
  const others = [
    { ...first, id: "sale-b", clientMutationId: "sale-b" },
    { ...first, id: "c" },
    { ...first, id: "d", clientMutationId: "" },
    { ...first, id: "a", clientMutationId: "a" },
  ].map((sale) => ({ ...sale, updatedAt: "2026-03-05T11:00:00Z" }));
  expect(listIds(mergeFinanceSalesAndPaidOrders([first, ...others], []))).toEqual(["sale-a", "sale-b", "c", "d", "a"]);
});

test.each(["sale-a", ""])("the copy that a change once left of a sale counts once, with the mark %j", (mark) => {
  const sale = { ...paid, id: "sale-a", orderNumber: "QV-1", clientMutationId: "sale-a" };
  const copy = { ...sale, id: "sale-sale-a", clientMutationId: mark, updatedAt: "2026-03-05T11:00:00Z" };
  expect(listIds(mergeFinanceSalesAndPaidOrders([sale, copy], []))).toEqual(["sale-sale-a"]);
  expect(listIds(mergeFinanceSalesAndPaidOrders([copy, sale], []))).toEqual(["sale-sale-a"]);
});

test("a sale that is there twice under one id counts once, even if one has lost its mark", () => {
  const sale = { ...paid, id: "a", orderNumber: "QV-1", clientMutationId: "sale-a" };
  expect(mergeFinanceSalesAndPaidOrders([{ ...sale, clientMutationId: "" }, sale], [])).toHaveLength(1);
});

test("credit that is paid off counts beside a sale that drew the same number", () => {
  const sale = { ...paid, id: "a", orderNumber: "QV-1", clientMutationId: "sale-a", total: 30_000 };
  const credit = {
    ...sale,
    id: "b",
    clientMutationId: "layaway-b",
    total: 12_000,
    paymentMethod: "Fiado",
    paymentStatus: "paid",
    layawayRemainingBalance: 0,
  };
  expect(listIds(mergeFinanceSalesAndPaidOrders([sale], [credit]))).toEqual(["a", "finance-order-b"]);
  // Older records have no marks: then the number says that the order became the sale.
  for (const known of [
    { sales: [{ ...sale, clientMutationId: "" }], orders: [credit] },
    { sales: [sale], orders: [{ ...credit, clientMutationId: "" }] },
  ]) {
    expect(listIds(mergeFinanceSalesAndPaidOrders(known.sales, known.orders))).toEqual(["a"]);
  }
});
