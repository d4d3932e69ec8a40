/*
 * Feeds small sets of orders, sales and store credits through `buildCustomerHistory`, then checks
 * which purchases stay, how a credit is shown and who bought what. The first cases compare ids
 * after `toHistoryEntry`, so they cover both the choice of rows and their prefixes. The last ones
 * build a purchase index from one shared list of sales and query it for three customers.
 */
import { expect, test } from "vitest";
import { buildCustomerHistory, type HistoryRow, type StoreHistory, toHistoryEntry } from "./customerHistory";
import { createPurchaseIndex } from "./purchaseIndex";

const history = (records: Partial<StoreHistory>) =>
  buildCustomerHistory({ orders: [], sales: [], layaways: [], ...records });
/**
 * The ids come out in the builder's order: orders, then sales, then credits. The prefixes tell the
 * last two apart.
 */
const name = (rows: HistoryRow[]) => rows.map((row) => toHistoryEntry(row).id).join(" ");

// In the bill told twice, both ids lead to the key `mesa-4:v1`, so only the first row stays. The
// returned parcel still hides credit f1, because order numbers are collected before void orders
// are dropped.
test.each<{ what: string; records: Partial<StoreHistory>; shown: string }>([
  {
    what: "an order and its sale",
    records: { orders: [{ id: "o1", saleId: "v1" }], sales: [{ id: "v1" }, { id: "v2" }] },
    shown: "o1 sale-v2",
  },
  {
    what: "an order and the sale with its number",
    records: { orders: [{ id: "o1", orderNumber: "QV-1" }], sales: [{ id: "v1", orderNumber: "QV-1" }] },
    shown: "o1",
  },
  {
    what: "a table's bill beside the order of its number",
    records: {
      orders: [{ id: "o1", orderNumber: "QV-1", saleId: "v1" }],
      sales: [{ id: "v1", orderNumber: "QV-1", restaurantMode: true, restaurantCheckId: "mesa-4" }],
    },
    shown: "o1 sale-v1",
  },
  {
    what: "the same bill told twice",
    records: {
      sales: ["v1", "sale-v1"].map((id) => ({ id, restaurantMode: true, restaurantCheckId: "mesa-4" })),
    },
    shown: "sale-v1",
  },
  {
    what: "store credit, its order and its sale",
    records: {
      orders: [{ id: "o1", orderNumber: "QV-1", layawayId: "f1" }],
      sales: [{ id: "v1", layawayId: "f1" }],
      layaways: [{ id: "f1", orderNumber: "QV-1" }, { id: "f2" }],
    },
    shown: "o1 layaway-f2",
  },
  {
    what: "a parcel that came back, with its store credit, and called off credit",
    records: {
      orders: [{ id: "o1", orderNumber: "QV-1", status: "canceled" }, { id: "o2" }],
      layaways: [
        { id: "f1", orderNumber: "QV-1" },
        { id: "f2", status: "canceled" },
      ],
    },
    shown: "o2",
  },
])("of $what $shown is listed", ({ records, shown }) => {
  expect(name(history(records))).toBe(shown);
});

test.each([
  { credit: { status: "paid" }, shown: { status: "delivered", paymentMethod: "Fiado" } },
  { credit: { paymentMethod: "Cuotas" }, shown: { status: "pending_payment", paymentMethod: "Cuotas" } },
])("store credit $credit is shown as $shown", ({ credit, shown }) => {
  // Without a row the match below fails on undefined instead of `toHistoryEntry` throwing.
  const [row] = history({ layaways: [{ id: "f1", ...credit }] });
  expect(row && toHistoryEntry(row)).toMatchObject({ ...shown, layawayId: "f1", sourceType: "layaway" });
});

/**
 * Each sale tests one way to match or miss Ana. The phone "0" counts as missing, so " ana RUIZ "
 * is found by name alone. Leo shares her phone but has another id and name, and the namesake's
 * document keeps that sale out of the name lookup.
 */
const sales = [
  { id: "id", customerId: "ana", date: "2026-03-01" },
  { id: "snapshot", customerSnapshot: { id: "ana" }, date: "2026-03-02" },
  { id: "document", customerId: "old-ana", customerDocument: "52", date: "2026-03-03" },
  { id: "phone", customerPhone: "300", customerName: "Otra Ana", date: "2026-03-04" },
  { id: "name", customerName: " ana RUIZ ", customerPhone: "0", date: "2026-03-05" },
  { id: "son's credit", customerId: "leo", customerName: "Leo Ruiz", customerPhone: "300", date: "2026-03-06" },
  {
    id: "daughter's order",
    customerName: "Ana Ruiz",
    customerDocument: "77",
    customerPhone: "300",
    date: "2026-03-06",
  },
  { id: "namesake", customerName: "Ana Ruiz", customerDocument: "99", date: "2026-03-06" },
  { id: "nobody", customerName: "", customerDocument: "0", date: "2026-03-07" },
  { id: "counter", customerId: "general", date: "2026-03-08" },
  { id: "unnamed", customerName: "General", customerId: "g2", date: "2026-03-09" },
];

// Eva's zeros must not match the sale of nobody. Both general sales are found by merged id and
// again as everybody's, yet count once.
test.each([
  {
    customer: { id: "ana", name: "Ana Ruiz", document: "52", phone: "300" },
    bought: "name phone document snapshot id",
  },
  { customer: { id: "eva", name: "Eva", document: "0", phone: "0" }, bought: "" },
  {
    customer: { id: "general", name: "General", isGeneralCustomer: true, __crmMergedCustomerIds: ["general", "g2"] },
    bought: "unnamed counter",
  },
])("$customer.name has bought $bought", ({ customer, bought }) => {
  const index = createPurchaseIndex(history({ sales }));
  const ids = index.find(customer).map(({ record }) => record.id);
  expect(ids.join(" ")).toBe(bought);
  expect(index.count(customer)).toBe(ids.length);
  // The limit cuts after sorting, and a customer without purchases still gets an empty list.
  expect(index.find(customer, 1)).toHaveLength(Math.min(1, ids.length));
});
