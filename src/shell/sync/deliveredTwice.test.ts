/*
 * Hands over an order without a network while the cloud already has another sale for it, then runs
 * a pass and looks at what is left. The delivery is queued first and the cloud changed afterwards,
 * so the pass meets a refusal. Either this device's sale goes and the cloud's order takes its
 * place, or the change stays as a conflict for a person.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { buildSaleFingerprint } from "../../core/rules/cloudValues";
import { createClientMutationId, listOutboxOperations } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
/**
 * These modules are loaded with await import so that the test shop is set up first. Static imports
 * would run before it.
 */
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { queueOfflineDelivery } = await import("../actions/orders");
const { useNotices } = await import("../services/notices");
const { useCollections } = await import("../state/collections");
const { useSession } = await import("../state/session");
const { runPassForPerson } = await import("./outboxSync");

// What deliverer holds is laid over the cloud's order, and theirs over the cloud's sale. Where
// says is missing, no notice may appear. The amounts in the texts have a non-breaking space after
// the currency sign.
test.each([
  {
    what: "a colleague has handed over is sold once, and whoever took its money here hears what that means",
    status: "delivered",
    deliverer: { deliveredByProfileId: "luis", deliveredByProfileName: "Luis" },
    sales: [],
    left: 0,
    says: "Pedido QV-1024: ya lo cobró Luis. Si recibiste $\u00a020.000, sobran en tu caja.",
  },
  {
    what: "the same person has handed over there is sold once",
    status: "delivered",
    deliverer: { deliveredByProfileId: "ana" },
    sales: [],
    left: 0,
    says: "El pedido ya fue entregado.",
  },
  {
    what: "an earlier version has handed over there is sold once",
    status: "delivered",
    sales: [],
    left: 0,
    says: "Pedido QV-1024: ya se cobró en otro dispositivo. Si lo pagaron dos veces, sobran $\u00a020.000 en tu caja.",
  },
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
])("handed over without a network, an order that $what", async ({ status, deliverer, theirs, sales, left, says }) => {
  setAccountDataOwner(session.ownerUid);
  const authUser = { uid: session.ownerUid, email: "ana@quorvi.test", displayName: "Ana", isAnonymous: false };
  const selectedProfile = { id: "ana", storeId: "s1", name: "Ana", role: "sales" } as const;
  useSession.setState({ authUser, activeStoreId: "s1", isOnline: true, selectedProfile });
  const number = { orderNumber: "QV-1024" };
  // A new id for each case, because those that wait for a person leave their change in the queue,
  // and the count at the end goes by this id.
  const order = { id: createClientMutationId("o"), storeId: "s1", status: "pending_delivery", ...number, items: [] };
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
  // The sale shows here at once, before the cloud has heard of it, so its absence later is the
  // work of the pass.
  expect(useCollections.getState().sales).toMatchObject([{ id: "mine" }]);
  await cloud((store) => {
    store.set("orders", order.id, { ...order, ...deliverer, status, saleId: "theirs" });
    store.set("sales", "theirs", { ...sale, id: "theirs", ...theirs });
  });

  // Clears what queueing the delivery may have said, so that the text read at the end comes from
  // the pass.
  useNotices.setState({ notification: null });
  // The one change is either settled or left: with left at 0 it counts as synced, with 1 as a
  // conflict.
  expect(await runPassForPerson("s1", {})).toMatchObject({ synced: 1 - left, conflicts: left });
  expect(useCollections.getState().sales.map(({ id }) => id)).toEqual(sales);
  expect(useCollections.getState().orders).toMatchObject([{ saleId: left ? "mine" : "theirs" }]);
  const waiting = await listOutboxOperations({ storeId: "s1" });
  expect(waiting.filter(({ entityId }) => entityId === order.id)).toHaveLength(left);
  expect(useNotices.getState().notification?.msg).toBe(says);
});
