import type { StoreRow } from "../../core/rules/storeRow";
import "fake-indexeddb/auto";
import { signInAnonymously } from "firebase/auth";
import { expect, test, vi } from "vitest";
import { letDeviceIn } from "../../../backend/testing/letDeviceIn";
import { toFields } from "../../core/rules/cloudValues";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { createOutboxOperation, listOutboxOperations } from "../../local-first/outbox";
import { setOutboxOperationStatus } from "../../local-first/outboxStatus";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { describeHandedOverWork } from "../../sales/customOrders/customOrderState";
import { describeCustomOrderChange } from "../customOrders/customOrderChange";

const { session, cloud, backend } = await openTestShop();
const { buildChangedOrderPatch, createCustomOrderActions } = await import("../customOrders/saveCustomOrder");
const { customOrderOutboxHandlers } = await import("./customOrderSync");

const show = vi.fn();
const sendNow = vi.fn();
const { saveCustomOrderLocalFirst } = createCustomOrderActions({
  beginLocalChange: () => ({ storeId: "s1", author: { profileId: "ana" }, show, sendRestored: async () => false }),
  sendNow,
});
const send = (operation: OutboxOperation) => customOrderOutboxHandlers["order:update"]?.(operation, session);
const findWaiting = async (id: string) =>
  (await listOutboxOperations({ status: "pending" })).find(({ clientMutationId }) => clientMutationId === id) as never;

const task = (id: string, done = false) => ({ id, text: `Tarea ${id}`, done, completedAt: null });
const work = {
  enabled: true,
  statusId: "created",
  note: "",
  isCompleted: false,
  updatedAt: "2026-03-05T08:00:00.000Z",
  lastStatusChangedAt: "2026-03-05T08:00:00.000Z",
  checklist: [task("a"), task("b")],
  products: [{ id: "p1", name: "Torta", checklist: [task("a"), task("b")] }],
  statusHistory: [{ statusId: "created", changedAt: "2026-03-05T08:00:00.000Z" }],
};

async function placeOrder(id: string): Promise<StoreRow> {
  const order = { id, storeId: "s1", total: 50_000, status: "pending", customOrder: work };
  await cloud((store) => store.set("orders", id, order));
  await putLocalDbRecord("orders", order);
  return order;
}

const at = (time: string) => `2026-03-05T${time}:00.000Z`;
const bake = (time: string) => ({
  statusId: "baking",
  lastStatusChangedAt: at(time),
  updatedAt: at(time),
  statusHistory: [...work.statusHistory, { statusId: "baking", changedAt: at(time) }],
});

test("a change is kept with its order, shown, and takes to the cloud only what is different", async () => {
  const order = await placeOrder("cake");
  const tick = (tasks: ReturnType<typeof task>[]) => tasks.map((each) => (each.id === "a" ? task("a", true) : each));
  const ticked = {
    ...work,
    updatedAt: at("09:00"),
    checklist: [...tick(work.checklist), task("c")],
    products: work.products.map((product) => ({ ...product, checklist: tick(product.checklist) })),
  };
  const saved = await saveCustomOrderLocalFirst({ order, customOrder: ticked });
  const again = await saveCustomOrderLocalFirst({ order, customOrder: ticked });
  expect(again.clientMutationId).toBe(saved.clientMutationId);
  expect(show).toHaveBeenLastCalledWith("orders", again.order);
  expect(sendNow).toHaveBeenCalled();
  expect(await getLocalDbRecord("ordersPending", "cake")).toMatchObject({ customOrder: { checklist: { length: 3 } } });

  // Meanwhile the counter moves the order on, takes a task out and ticks another.
  const atCounter = { ...work, ...bake("10:00"), note: "Sin azúcar", checklist: [task("a"), task("d", true)] };
  await cloud((store) => store.set("orders", "cake", { ...order, status: "pending_shipping", customOrder: atCounter }));
  expect(await send(await findWaiting(saved.clientMutationId))).toEqual({
    summary: { orderId: "cake", customOrder: true },
  });
  const expected = {
    status: "pending_shipping",
    customOrder: {
      statusId: "baking",
      note: "Sin azúcar",
      statusHistory: atCounter.statusHistory,
      checklist: [task("a", true), task("d", true), task("c")],
      products: [{ checklist: [task("a", true), task("b")] }],
      localFirst: { pendingSync: false, status: "synced", preferredSyncWindows: ["12:00", "21:00"] },
    },
  };
  expect(await cloud((store) => store.get("orders", "cake"))).toMatchObject(expected);
  expect(await getLocalDbRecord("orders", "cake")).toMatchObject(expected);
  expect(await getLocalDbRecord("ordersPending", "cake")).toBeNull();
});

test("a step that was taken without a network doesn't turn back a later one, and both stay in the history", async () => {
  const order = await placeOrder("bread");
  const { clientMutationId } = await saveCustomOrderLocalFirst({ order, customOrder: { ...work, ...bake("09:00") } });
  const done = { statusId: "done", changedAt: at("10:00") };
  const atCounter = {
    ...work,
    statusId: "done",
    isCompleted: true,
    lastStatusChangedAt: at("10:00"),
    statusHistory: [...work.statusHistory, done],
  };
  await cloud((store) => store.set("orders", "bread", { ...order, customOrder: atCounter }));
  const operation: OutboxOperation = await findWaiting(clientMutationId);
  await send(operation);
  // Its answer got lost.
  await send(operation);
  expect(await cloud((store) => store.get("orders", "bread"))).toMatchObject({
    customOrder: {
      statusId: "done",
      isCompleted: true,
      statusHistory: [...work.statusHistory, done, { statusId: "baking", changedAt: at("09:00") }],
    },
  });
});

test("changes of one order go up in their turn, and what was voided meanwhile stays as it is", async () => {
  const order = await placeOrder("pie");
  const first = await saveCustomOrderLocalFirst({
    order,
    customOrder: { ...work, note: "Una", updatedAt: at("09:00") },
  });
  const changed = { ...first.customOrder, note: "Dos", updatedAt: at("09:01") };
  const second = await saveCustomOrderLocalFirst({ order: first.order, customOrder: changed });
  const later: OutboxOperation = await findWaiting(second.clientMutationId);
  await expect(send(later)).rejects.toThrow("earlier-change-pending");
  await send(await findWaiting(first.clientMutationId));
  expect(await getLocalDbRecord("orders", "pie")).toMatchObject({ customOrder: { note: "Dos" } });
  await setOutboxOperationStatus(first.clientMutationId, "synced");

  const voided = { ...order, status: "canceled", customOrder: { ...work, statusId: "canceled" } };
  await cloud((store) => store.set("orders", "pie", voided));
  await send(later);
  expect(await cloud((store) => store.get("orders", "pie"))).toEqual(expect.objectContaining(voided));
  expect(await getLocalDbRecord("orders", "pie")).toMatchObject(voided);
});

test("a change without its order or its content is an error", async () => {
  const { clientMutationId } = await saveCustomOrderLocalFirst({ order: { id: "gone" }, customOrder: work });
  expect(await send(await findWaiting(clientMutationId))).toMatchObject({ error: "remote-order-missing" });
  await expect(saveCustomOrderLocalFirst({ order: { id: "" }, customOrder: work })).rejects.toThrow(
    "custom-order-local-first-missing-scope",
  );
  const operation = createOutboxOperation({ storeId: "s1", entityId: "cake", payload: {} });
  await expect(send(operation)).rejects.toThrow("custom-order-sync-payload-required");
});

test("a cashier's wrong tap keeps no bouquet from being made, though only others may open its order again", async () => {
  const order = { ...(await placeOrder("bouquet")), profileId: "caja", saleId: "v1" };
  await cloud((store) => store.set("orders", "bouquet", order));
  await putLocalDbRecord("orders", order);
  const { backendAuth } = await import("../../core/backend/backendAuth");
  const { user } = await signInAnonymously(backendAuth);
  const profile = { id: "caja", storeId: "s1", role: "sales", permissions: ["orders"] };
  await letDeviceIn(backend, { ownerUid: session.ownerUid, deviceUid: user.uid, storeId: "s1", profile });

  const taken = { ...work, ...describeHandedOverWork(work, at("09:00")), updatedAt: at("09:00") };
  const first = await saveCustomOrderLocalFirst({ order, customOrder: taken });
  await send(await findWaiting(first.clientMutationId));
  await setOutboxOperationStatus(first.clientMutationId, "synced");
  expect(await cloud((store) => store.get("orders", "bouquet"))).toMatchObject({ status: "delivered" });

  const again = { ...taken, ...work, lastStatusChangedAt: at("09:01"), updatedAt: at("09:01"), completedAt: null };
  const undone = await saveCustomOrderLocalFirst({ order: first.order, customOrder: again });
  await send(await findWaiting(undone.clientMutationId));
  const toBeMade = { status: "delivered", customOrder: { statusId: "created", isCompleted: false, completedAt: null } };
  expect(await cloud((store) => store.get("orders", "bouquet"))).toMatchObject(toBeMade);
  expect(await getLocalDbRecord("orders", "bouquet")).toMatchObject(toBeMade);

  // Whoever may opens the order with the next step: the finished bouquet waits for its owner then.
  const stored = toFields(await cloud((store) => store.get("orders", "bouquet")));
  const begun = { ...toFields(stored.customOrder), statusId: "production" };
  const change = describeCustomOrderChange(toFields(stored.customOrder), begun, at("09:30"));
  expect(buildChangedOrderPatch(stored, { change })).toMatchObject({ status: "pending", deliveredAt: null });
});
