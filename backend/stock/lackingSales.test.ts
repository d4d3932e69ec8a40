import { httpsCallable } from "firebase/functions";
import { expect, test } from "vitest";
import { listUntakenStock } from "../../src/goods/stock/missingUnits";
import type { PlainRecord } from "../firestore/values";
import { readRecords } from "../plainData";
import { startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { withStore } from "../testing/storeData";

const backend = await startBackend({ port: 0 });

/** Of five shirts two wait for their parcel, in M. */
async function openShop(order: PlainRecord = {}) {
  const { uid, functions } = await connectClient(backend, { email: `${crypto.randomUUID()}@quorvi.test` });
  const edit = <Result>(change: Parameters<typeof withStore<Result>>[2]) => withStore(backend, uid, change);
  const variants = [
    { id: "m", name: "M", stock: 3 },
    { id: "l", name: "L", stock: 4 },
  ];
  await edit((store) => {
    store.set("inventory", "shirt", { id: "shirt", storeId: "s1", name: "Camisa", stock: 7, variants });
    const createdAt = new Date(Date.now() - 60_000).toISOString();
    store.set("orders", "o1", { storeId: "s1", status: "pending_shipping", createdAt, ...order });
    store.set("sales", "v0", { storeId: "s1", orderId: "o1" });
  });
  let count = 0;
  const commit = async (writes: object[], variantId: string, delta: number) => {
    const inventoryDeltas = [{ productId: "shirt", stockDelta: delta, variantDeltas: [{ variantId, delta }] }];
    const request = { ownerUid: uid, storeId: "s1", idempotencyKey: `change:${++count}`, writes, inventoryDeltas };
    await httpsCallable(functions, "inventoryCommitMutation")(request);
  };
  /** The till sells five of them with what there is. The sale's own order has the same lines. */
  const sellFive = (variantId = "m") => {
    const untakenStock = [{ productId: "shirt", name: "Camisa", quantity: 2 }];
    const items = [{ productId: "shirt", name: "Camisa", variantId, quantity: 5, untakenStock }];
    const date = new Date().toISOString();
    const add = (collectionName: string, id: string, data: PlainRecord) => {
      return { collectionName, id, mode: "set", merge: false, data: { id, storeId: "s1", date, items, ...data } };
    };
    return commit([add("sales", "v1", {}), add("orders", "o2", { saleId: "v1" })], variantId, -3);
  };
  return {
    edit,
    sellFive,
    cancelOrder: (collectionName = "orders", id = "o1") =>
      commit([{ collectionName, id, mode: "update", merge: false, data: { status: "canceled" } }], "m", 2),
    read: () =>
      edit((store) => ({
        shelf: readRecords(store.get("inventory", "shirt") ?? {}, "variants").map(({ stock }) => stock),
        lacked: [store.get("sales", "v1"), store.get("orders", "o2")].map((record) =>
          listUntakenStock(record?.items).reduce((sum, { quantity }) => sum + quantity, 0),
        ),
        movements: store.list("stock_movements").length,
      })),
  };
}

test("an order that is called off gives its units first to the sale that lacked them, and only the rest to the shelf", async () => {
  const shop = await openShop();
  await shop.sellFive();
  expect(await shop.read()).toEqual({ shelf: [0, 4], lacked: [2, 2], movements: 0 });
  await shop.cancelOrder();
  expect(await shop.read()).toEqual({ shelf: [0, 4], lacked: [0, 0], movements: 0 });
  // Somebody else orders two, which have come in, and changes their mind as well.
  await shop.edit((store) => store.set("orders", "o1", { storeId: "s1", createdAt: new Date().toISOString() }));
  await shop.cancelOrder();
  expect(await shop.read()).toMatchObject({ shelf: [2, 4], lacked: [0, 0] });
});

test("a sale that is void before somebody has stopped its parcel gives back its units in the same way", async () => {
  const shop = await openShop();
  await shop.sellFive();
  await shop.cancelOrder("sales", "v0");
  expect(await shop.read()).toMatchObject({ shelf: [0, 4], lacked: [0, 0] });
});

test.each<{ what: string; order?: PlainRecord; variantId?: string; voided?: ["sales" | "orders", string][] }>([
  { what: "has come back with its parcel", order: { shippedAt: "2026-03-05T10:00:00.000Z" } },
  { what: "was taken along on store credit", order: { paymentMethod: "Fiado" } },
  { what: "was ordered after the sale", order: { createdAt: "2999-01-01T00:00:00.000Z" } },
  { what: "is another size than the sale lacked", variantId: "l" },
  {
    what: "was lacked by a sale that is void",
    voided: [
      ["sales", "v1"],
      ["orders", "o2"],
    ],
  },
  { what: "was lacked by a sale that is void, whose parcel nobody has stopped yet", voided: [["sales", "v1"]] },
])("what $what returns to the shelf", async ({ order, variantId, voided = [] }) => {
  const shop = await openShop(order);
  await shop.sellFive(variantId);
  await shop.edit((store) => {
    for (const [collection, id] of voided) store.update(collection, id, { status: "canceled" });
  });
  const { shelf } = await shop.read();
  await shop.cancelOrder();
  expect(await shop.read()).toMatchObject({ shelf: [Number(shelf[0]) + 2, shelf[1]], lacked: [2, 2] });
});
