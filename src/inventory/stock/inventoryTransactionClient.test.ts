/*
 * Checks the transaction client against a mocked commitInventoryMutation, so the expectations fall
 * on the exact request that a commit hands over. The begin helper builds a client with fixed
 * defaults, the tests queue writes on its transaction, and send commits and reads the request back
 * from the mock. The cases cover the order and encoding of writes, the default key, the refused
 * paths and the message added to a failed commit.
 */
import { deleteField, Timestamp } from "firebase/firestore";
import { expect, test, vi } from "vitest";
import type { InventoryMutationRequest } from "../../core/backend/inventoryMutation";
import { createInventoryTransactionClient } from "./inventoryTransactionClient";

/**
 * A bare path is enough, because the client reads nothing else of a reference: the two segments
 * after public/data become the collection and the id.
 */
const refer = (collection: string, id: string) => ({
  path: `artifacts/QUORVI/accounts/a/public/data/${collection}/${id}`,
});
/**
 * The options are spread last, so a test can replace even the client. In that case send has
 * nothing to read back, since it looks at the built-in mock's last call.
 */
const begin = (options = {}) => {
  const commitInventoryMutation = vi.fn(async (_request: InventoryMutationRequest) => ({ committedAt: "now" }));
  const transaction = createInventoryTransactionClient({
    client: { commitInventoryMutation },
    source: "order-edit",
    storeId: "s1",
    ...options,
  });
  const send = async () => {
    await transaction.commit();
    return commitInventoryMutation.mock.lastCall?.[0] as InventoryMutationRequest;
  };
  return { transaction, send };
};

test("an operation goes out in one request, in order, and is named after its order", async () => {
  const { transaction, send } = begin();
  const receivedAt = Timestamp.now();
  // The log is queued first, yet the key names the order: the default key prefers the first write
  // to sales, orders or layaways and takes the very first write only if there is none. The
  // Timestamp arrives unchanged because only plain objects and arrays are rebuilt.
  transaction.set(refer("authorization_logs", "log"), { receivedAt, note: undefined }, { merge: true });
  const precondition = { fieldEquals: { status: "pending", updatedAt: undefined } };
  transaction.update(
    refer("orders", "o1"),
    { "shipping.status": "sent", customOrder: deleteField() },
    { precondition },
  );
  transaction.delete(refer("saved_carts", "c1"));
  transaction.setInventoryDeltas([{ productId: "p", stockDelta: -1 }]);
  expect(await send()).toEqual({
    ownerUid: "",
    storeId: "s1",
    profileId: "",
    source: "order-edit",
    idempotencyKey: "order-edit:s1:orders:o1",
    promotionCampaignId: "",
    promotionChannel: "pos",
    promotionPaymentMethod: "",
    inventoryDeltas: [{ productId: "p", stockDelta: -1 }],
    writes: [
      { collectionName: "authorization_logs", id: "log", mode: "set", merge: true, data: { receivedAt } },
      {
        collectionName: "orders",
        id: "o1",
        mode: "update",
        merge: false,
        data: { "shipping.status": "sent", customOrder: { __quorviFieldDelete: true } },
        precondition: { fieldEquals: { status: "pending" } },
      },
      { collectionName: "saved_carts", id: "c1", mode: "delete", merge: false },
    ],
  });
});

test("what is missing in a record isn't sent, since the cloud would store it as empty", async () => {
  const { transaction, send } = begin();
  transaction.set(refer("orders", "o1"), { note: undefined, items: [{ name: "Café", image: undefined }] });
  const [write] = (await send()).writes;
  // toStrictEqual is needed here, as toEqual would also accept members that are present but
  // undefined.
  expect(write?.data).toStrictEqual({ items: [{ name: "Café" }] });
});

test.each([
  [{}, "order-edit:s1:inventory:mutation"],
  [{ idempotencyKey: "given" }, "given"],
])("with %j and no records, the operation is called %s", async (options, idempotencyKey) => {
  expect(await begin(options).send()).toMatchObject({ idempotencyKey, writes: [] });
});

test.each(["orders", "orders/o1/lines/l1", ""])(
  "a record of an account lies in one of its collections, not at '%s'",
  (end) => {
    const { transaction } = begin();
    // The three endings lack an id, go deeper than one record, or name neither collection nor id.
    expect(() => transaction.delete({ path: `artifacts/QUORVI/public/data/${end}` })).toThrow(
      "inventory-transaction-reference-invalid",
    );
    // A data segment counts only directly after public, so here no starting point is found.
    expect(() => transaction.delete({ path: "data/orders/o1" })).toThrow("inventory-transaction-reference-invalid");
  },
);

test.each([
  [new Error("Stock insuficiente"), "Stock insuficiente"],
  [new Error(""), "No se pudo confirmar el inventario de forma segura."],
  [Object.assign(new Error("x"), { quorviInventorySyncMessage: "Ya explicado" }), "Ya explicado"],
])("a failure carries what the seller reads", async (failure, quorviInventorySyncMessage) => {
  const { transaction } = begin({ client: { commitInventoryMutation: () => Promise.reject(failure) } });
  // Turning the rejection into a value lets the test check both that the same error object comes
  // out and that the message was added to it.
  const caught = await transaction.commit().catch((error: unknown) => error);
  expect(caught).toBe(failure);
  expect(caught).toMatchObject({ quorviInventorySyncMessage });
  await expect(begin({ client: {} }).transaction.commit()).rejects.toThrow("inventory-transaction-client-unavailable");
});
