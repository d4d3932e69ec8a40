import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { createOutboxOperation } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";

/** Firebase refuses a search that could find another store's records, whatever it would find. */
vi.mock("firebase/firestore", async (load) => ({
  ...(await load<typeof import("firebase/firestore")>()),
  getDocsFromServer: () => Promise.reject(new Error("permission-denied")),
}));
const { session, cloud } = await openTestShop();
const { posOutboxHandlers } = await import("./posOutboxHandlers");

test("a device that was let into one store sends an order that takes no stock yet, and store credit", async () => {
  await cloud((store) => store.set("inventory", "coffee", { storeId: "s1", name: "Café", stock: 5 }));
  const send = (type: "order" | "layaway", payload: object) => {
    const change = { storeId: "s1", entityType: type, operationType: "create", entityId: type } as const;
    const order = { id: `${type}-order`, storeId: "s1" };
    const operation = createOutboxOperation({ ...change, payload: { order, inventoryPlan: [], ...payload } });
    return posOutboxHandlers[`${type}:create`]?.(operation, { ...session, isInvitedDevice: true });
  };
  expect(await send("order", { itemsToSell: [] })).not.toHaveProperty("conflict");
  const itemsToSell = [{ id: "coffee", productId: "coffee", quantity: 2 }];
  const layaway = { id: "layaway", storeId: "s1" };
  expect(await send("layaway", { layaway, itemsToSell })).not.toHaveProperty("conflict");
  expect(await cloud((store) => store.get("inventory", "coffee"))).toMatchObject({ stock: 3 });
  expect(await cloud((store) => store.list("orders"))).toHaveLength(2);
});
