import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Backend, startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { letDeviceIn } from "../testing/letDeviceIn";
import { withStore } from "../testing/storeData";

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

test.each([
  { payer: "ana", permissions: [], stock: 15 },
  { payer: "eva", permissions: [], stock: 5 },
  { payer: "ana", permissions: ["finances"], stock: 5 },
])("Eva, who may $permissions, takes back what $payer has paid: $stock are left", async (given) => {
  const { payer, permissions, stock } = given;
  const { uid: ownerUid } = await connectClient(backend, { email: "ana@quorvi.test" });
  await withStore(backend, ownerUid, (account) => {
    account.set("stores", "s1", { name: "El Faro" });
    account.set("inventory", "tea", { storeId: "s1", name: "Té", stock: 15, cost: 100 });
    account.set("supplier_purchases", "p1", { storeId: "s1", items: [{ productId: "tea", quantity: 10 }] });
    const expense = { storeId: "s1", type: "expense", amount: 1_000, profileId: payer };
    account.set("finances", "e1", { ...expense, supplierPurchaseId: "p1" });
  });
  const counter = await connectClient(backend, { email: "eva@quorvi.test" });
  const profile = { id: "eva", name: "Eva", role: "cashier", permissions };
  await letDeviceIn(backend, { ownerUid, deviceUid: counter.uid, storeId: "s1", profile });
  const cancel = httpsCallable(counter.functions, "supplierPurchaseCancel");
  const answer = await cancel({ ownerUid, storeId: "s1", purchaseId: "p1" }).catch(({ code }) => code);

  const isDone = stock === 5;
  const read = (collection: string, id: string) =>
    withStore(backend, ownerUid, (account) => account.get(collection, id));
  expect(await read("inventory", "tea")).toMatchObject({ stock });
  expect((await read("finances", "e1")) === undefined).toBe(isDone);
  if (!isDone) expect(answer).toBe("functions/permission-denied");
  else expect(await read("supplier_purchases", "p1")).toMatchObject({ canceledByProfileName: "Eva" });
});
