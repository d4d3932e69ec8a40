import "fake-indexeddb/auto";
import { beforeEach, expect, test } from "vitest";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { describeCustomOrderChange } from "../../orders/customOrders/customOrderChange";
import { describeHandedOverWork } from "../../sales/customOrders/customOrderState";

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { emptyCollections, useCollections } = await import("../state/collections");
const { useSession } = await import("../state/session");
const { createCustomOrderSale, saveCustomOrderLocalFirst } = await import("./customOrders");
const { buildChangedOrderPatch } = await import("../../orders/customOrders/saveCustomOrder");

beforeEach(() => {
  setAccountDataOwner(session.ownerUid);
  const authUser = { uid: session.ownerUid, email: "ana@quorvi.test", displayName: "Ana", isAnonymous: false };
  useSession.setState({ authUser, activeStoreId: "s1", isOnline: true });
  useCollections.setState(emptyCollections);
});

const done = { id: "done", final: true, requiresShipping: false };
const cake = {
  storeId: "s1",
  orderNumber: "Q-7",
  status: "pending",
  paymentMethod: "Efectivo",
  paymentStatus: "paid",
  items: [{ id: "p1", name: "Torta", price: 50_000, quantity: 1 }],
  total: 50_000,
  customOrder: { enabled: true, statusId: "done", isCompleted: true },
};

async function placeOrder(id: string, changes: object = {}) {
  const order = { ...cake, id, ...changes };
  await cloud((store) => store.set("orders", id, order));
  await putLocalDbRecord("orders", order);
  return order;
}

test("finished work that is paid becomes one sale, whoever counts it and how often", async () => {
  const order = await placeOrder("cake");
  const { sale, ...result } = await createCustomOrderSale(order, done);
  expect(result).toMatchObject({ created: true, order: { saleId: sale?.id, status: "pending" } });
  expect(await cloud((store) => store.get("sales", "custom-order-sale-cake"))).toMatchObject({
    total: 50_000,
    paymentMethod: "Efectivo",
    status: "paid",
    orderId: "cake",
    sourceType: "custom_order",
  });
  expect(await getLocalDbRecord("orders", "cake")).toMatchObject({
    status: "pending",
    customOrder: { accountingStatus: "sale_created", isCompleted: true },
  });
  // Another device that hasn't heard of it.
  useCollections.setState(emptyCollections);
  expect(await createCustomOrderSale(order, done)).toMatchObject({ created: false, reason: "existing-sale" });
  expect(await cloud((store) => store.list("sales"))).toHaveLength(1);
});

test("an order whose work was taken along at once is delivered, unless somebody has begun to make it", async () => {
  const order = await placeOrder("bouquet", { saleId: "v1", customOrder: { enabled: true, statusId: "created" } });
  const now = new Date().toISOString();
  const customOrder = { ...order.customOrder, ...describeHandedOverWork(order.customOrder, now), updatedAt: now };
  await saveCustomOrderLocalFirst({ order, customOrder });
  const delivered = { status: "delivered", deliveredAt: now, customOrder: { isCompleted: true } };
  expect(await getLocalDbRecord("orders", "bouquet")).toMatchObject(delivered);
  // It was another customer's.
  await saveCustomOrderLocalFirst({ order: { ...order, customOrder }, customOrder: order.customOrder });
  expect(await getLocalDbRecord("orders", "bouquet")).toMatchObject({ status: "pending", deliveredAt: null });

  const change = describeCustomOrderChange(order.customOrder, customOrder, now);
  const begun = { ...order.customOrder, statusId: "production", lastStatusChangedAt: "9999" };
  expect(buildChangedOrderPatch({ ...order, customOrder: begun }, { change })).not.toHaveProperty("status");
});

test("what was sold at the till names that sale also without a network, and is still to be sent", async () => {
  const shipping = { enabled: true, amount: 8_000 };
  const order = await placeOrder("pie", { saleId: "v1", shipping });
  useSession.setState({ isOnline: false });
  expect(await createCustomOrderSale(order, done)).toEqual({ created: false, reason: "offline-or-missing-firestore" });
  useCollections.setState({ sales: [{ id: "v1", storeId: "s1", total: 50_000 }] });
  expect(await createCustomOrderSale(order, done)).toMatchObject({
    reason: "existing-sale",
    sale: { id: "v1" },
    order: { saleId: "v1", status: "pending_shipping", customOrder: { isCompleted: false, completedAt: null } },
  });
});

test.each([
  { what: "before it was finished", paidAt: "2026-03-04T10:00:00.000Z", status: "paid" },
  { what: "after that", paidAt: "2026-03-06T10:00:00.000Z", status: "delivered" },
])("work on credit that was paid off $what is $status", async ({ paidAt, status }) => {
  const credit = { paymentMethod: "Fiado", layawayRemainingBalance: 0, status: "paid", paidAt };
  const customOrder = { ...cake.customOrder, completedAt: "2026-03-05T10:00:00.000Z" };
  const order = await placeOrder(`credit-${status}`, { ...credit, customOrder });
  expect(await createCustomOrderSale(order, done)).toMatchObject({ created: true, order: { status } });
});

test("work that names a colleague's sale has one of its own", async () => {
  const colleagues = { id: "v2", storeId: "s1", orderNumber: "Q-2", total: 3_000 };
  await cloud((store) => store.set("sales", "v2", colleagues));
  useCollections.setState({ sales: [colleagues] });
  const order = await placeOrder("flan", { saleId: "v2" });
  const { sale, created } = await createCustomOrderSale(order, done);
  expect({ created, sale }).toMatchObject({ created: true, sale: { total: 50_000, orderId: "flan" } });
  expect(await cloud((store) => store.get("orders", "flan"))).toMatchObject({ saleId: sale?.id });
  expect(await createCustomOrderSale(order, done)).toMatchObject({ created: false, sale: { id: sale?.id } });
});

test("no money is counted of work that goes on, that was voided, or that was paid before the books were closed", async () => {
  const notYet = { created: false, reason: "not-finalizable" };
  const open = { ...cake, customOrder: { enabled: true, statusId: "production" } };
  const order = await placeOrder("bread", open);
  expect(await createCustomOrderSale(order, { id: "production", final: false })).toEqual(notYet);
  await cloud((store) => store.set("orders", "bread", { ...order, status: "canceled" }));
  expect(await createCustomOrderSale(order, done)).toEqual(notYet);
  const [before, closing] = ["2026-12-20T10:00:00.000Z", "2026-12-31T23:00:00.000Z"];
  useCollections.setState({ stores: [{ id: "s1", financesClosedAt: closing }] });
  expect(await createCustomOrderSale(await placeOrder("cookies", { createdAt: before }), done)).toEqual(notYet);
  useCollections.setState({ sales: [{ id: "v2", storeId: "s1", orderId: "bread", status: "canceled" }] });
  expect(await createCustomOrderSale(order, done)).toEqual(notYet);
});
