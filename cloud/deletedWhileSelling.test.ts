import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import type { Caller } from "../backend/auth/tokens";
import { accountDataPath, PlainDocuments } from "../backend/plainDocuments";
import { deletionWords } from "../src/core/rules/deletionWords";
import { openFirestore, startInstance } from "./testing/instances";

const owner: Caller = { uid: "owner", provider: "google.com" };
const STORES = ["closing", "open"];
const STOCK = 1_000;

test("a store goes whole while its till goes on selling, and that of the next store loses no sale", async () => {
  const firestore = openFirestore();
  const [office, tills] = [startInstance(firestore, owner), startInstance(firestore, owner)];
  await office.database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath(owner.uid));
    for (const storeId of STORES) {
      account.set("stores", storeId, { name: storeId });
      account.set("profiles", storeId, { storeId, role: "master", isOwner: true });
      account.set("inventory", storeId, { storeId, name: "Café", stock: STOCK });
    }
    for (let total = 0; total < 300; total++) account.set("sales", `old-${total}`, { storeId: "closing", total });
  });
  let isDeleted = false;
  /** Sells until the other store is deleted. Returns how the cloud has answered each sale. */
  const sell = async (storeId: string) => {
    const answers: boolean[] = [];
    while (!isDeleted || answers.length < 5) {
      const id = randomUUID();
      const data = { id, storeId, items: [{ id: storeId, quantity: 1 }] };
      const request = {
        ownerUid: owner.uid,
        storeId,
        idempotencyKey: id,
        inventoryDeltas: [{ productId: storeId, stockDelta: -1 }],
        writes: [{ collectionName: "sales", id, mode: "set", data }],
      };
      const answer = tills.call("inventoryCommitMutation", request);
      answers.push(
        await answer.then(
          () => true,
          ({ status }) => status !== "PERMISSION_DENIED",
        ),
      );
    }
    return answers;
  };
  const selling = Promise.all(STORES.map(sell));
  const request = { storeId: "closing", confirmation: deletionWords.store };
  expect(await office.call("deleteOwnStoreData", request)).toEqual({ status: "completed", nextStoreId: "open" });
  isDeleted = true;
  const [closing = [], open = []] = await selling;
  expect([closing.at(-1), open.includes(false)]).toEqual([false, false]);
  const collections = await firestore.doc(accountDataPath(owner.uid).slice(0, -1)).listCollections();
  const left = await Promise.all(collections.map((each) => each.where("storeId", "==", "closing").count().get()));
  expect(left.map((found) => found.data().count)).toEqual(collections.map(() => 0));
  const product = await firestore.doc(`${accountDataPath(owner.uid)}inventory/open`).get();
  expect(product.get("stock")).toBe(STOCK - open.length);
});
