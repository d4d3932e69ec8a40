import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { buildSaleFingerprint } from "../../core/rules/cloudValues";
import { listOutboxOperations } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { queueOfflineDelivery } = await import("../actions/orders");
const { useNotices } = await import("../services/notices");
const { useCollections } = await import("../state/collections");
const { useSession } = await import("../state/session");
const { runPassForPerson } = await import("./outboxSync");

test.each([
  { what: "was handed over there is sold once", status: "delivered", sales: [], left: 0 },
  {
    what: "has another sale, and isn't there yet, waits for a person",
    status: "pending_delivery",
    sales: ["mine"],
    left: 1,
  },
  {
    what: "was there by mistake, waits too",
    status: "delivered",
    theirs: { status: "canceled" },
    sales: ["mine"],
    left: 1,
  },
])("handed over without a network, an order that $what", async ({ status, theirs, sales, left }) => {
  setAccountDataOwner(session.ownerUid);
  const authUser = { uid: session.ownerUid, email: "ana@quorvi.test", displayName: "Ana", isAnonymous: false };
  useSession.setState({ authUser, activeStoreId: "s1", isOnline: true });
  const order = { id: `o-${status}-${left}`, storeId: "s1", status: "pending_delivery", total: 20_000, items: [] };
  const sale = { id: "mine", storeId: "s1", total: 20_000, deliveredFromOrderId: order.id };
  useCollections.setState({ orders: [order], sales: [] });
  await queueOfflineDelivery({
    order,
    sale,
    deliveredOrderPatch: {
      status: "delivered",
      paymentStatus: "paid",
      deliveredAt: "2026-03-05",
      saleId: "mine",
      updatedAt: "",
    },
    baseFingerprint: buildSaleFingerprint(order),
  });
  expect(useCollections.getState().sales).toMatchObject([{ id: "mine" }]);
  await cloud((store) => {
    store.set("orders", order.id, { ...order, status, saleId: "theirs" });
    store.set("sales", "theirs", { ...sale, id: "theirs", ...theirs });
  });

  useNotices.setState({ notification: null });
  expect(await runPassForPerson("s1", {})).toMatchObject({ synced: 1 - left, conflicts: left });
  expect(useCollections.getState().sales.map(({ id }) => id)).toEqual(sales);
  expect(useCollections.getState().orders).toMatchObject([{ saleId: left ? "mine" : "theirs" }]);
  const waiting = await listOutboxOperations({ storeId: "s1" });
  expect(waiting.filter(({ entityId }) => entityId === order.id)).toHaveLength(left);
  expect(useNotices.getState().notification?.msg).toBe(left ? undefined : "El pedido ya fue entregado.");
});
