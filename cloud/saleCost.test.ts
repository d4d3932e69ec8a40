import { expect, test } from "vitest";
import type { Caller } from "../backend/auth/tokens";
import { followers } from "../backend/followers";
import { accountDataPath, PlainDocuments } from "../backend/plainDocuments";
import { openFirestore, startInstance } from "./testing/instances";

const owner: Caller = { uid: "owner", provider: "google.com" };
const PRODUCTS = ["coffee", "milk", "bread"];
const items = PRODUCTS.map((id) => ({ id, quantity: 1 }));

/** Reads, writes and calls are billed. `docs/firebase.md` says what they cost in a month. */
test("a sale of three products reads and writes no more than it has to, and neither do the triggers behind it", async () => {
  const firestore = openFirestore();
  const till = startInstance(firestore, owner);
  await till.database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath(owner.uid));
    account.set("stores", "s1", { name: "Café Alma" });
    for (const id of PRODUCTS)
      account.set("inventory", id, { storeId: "s1", name: id, stock: 9, barcode: `770-${id}` });
  });
  const sell = (id: string) =>
    till.call("inventoryCommitMutation", {
      ownerUid: owner.uid,
      storeId: "s1",
      idempotencyKey: id,
      inventoryDeltas: PRODUCTS.map((productId) => ({ productId, stockDelta: -1 })),
      writes: [{ collectionName: "sales", id, mode: "set", data: { id, storeId: "s1", date: "2026-03-07", items } }],
    });
  // The first sale of a day also records the network in which the store works.
  await sell("first");
  const before = new Map(till.written.map(([table, key, row]) => [`${table}/${key}`, row]));
  till.written.length = 0;
  till.costs.length = 0;
  await sell("second");
  expect(till.costs).toEqual([{ changes: 1, trips: 1, reads: 7, writes: 5 }]);

  const server = startInstance(firestore, owner);
  const events = till.written.flatMap(([table, key, after]) => {
    const group = followers.filter((follower) => follower.table.replace("{ownerUid}", owner.uid) === table);
    const change = { table, key, before: before.get(`${table}/${key}`), after, ownerUid: owner.uid };
    return group.length > 0 ? [{ group, change }] : [];
  });
  expect(events.map(({ change }) => change.key)).toEqual(PRODUCTS);
  for (const { group, change } of events) {
    await Promise.all(group.map(({ follow }) => follow((decide) => server.database.change(decide, "shop"), change)));
  }
  expect(server.costs).toEqual(PRODUCTS.map(() => ({ changes: 1, trips: 1, reads: 1, writes: 0 })));
});
