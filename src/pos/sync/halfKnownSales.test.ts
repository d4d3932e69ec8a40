/*
 * Runs sales through the outbox handlers against a test shop's cloud, with the device's database
 * faked in memory. Each test first puts half a sale, or a foreign one, into the cloud, then queues
 * its own sale, lets a pass refuse it, calls sendMissingPart and runs another pass. The tests
 * share one shop and one product, so each sets the stock back to 5 and uses sale ids of its own.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import { enqueueOutboxOperation } from "../../local-first/outbox";
import { listQueuedChanges, readOutboxOperations } from "../../local-first/outboxQueue";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { runOutboxSync } = await import("../../local-first/outboxRunner");
const { joinOutboxHandlers } = await import("../../local-first/sync/outboxHandlerTable");
const { isHalfKnownSale, sendMissingPart } = await import("./halfKnownSales");
const { posOutboxHandlers } = await import("./posOutboxHandlers");

/** Each pass asks the cloud anew. */
const runPass = () =>
  runOutboxSync({ storeId: "s1", handlers: joinOutboxHandlers([posOutboxHandlers], { ...session }) });

const toNumber = (id: string) => id.replace("sale-", "Q");
const items = [{ id: "coffee", productId: "coffee", quantity: 1 }];

/** A sale with its order, as the counter leaves it on the device. */
async function sell(id: string): Promise<void> {
  // The mark equals the sale's id, so moveToNewIds, which replaces text, renames both alike. The
  // number holds no id and stays as it is.
  const common = { storeId: "s1", orderNumber: toNumber(id), clientMutationId: id, items };
  const sale = { ...common, id };
  const order = { ...common, id: `${id}-order`, saleId: id };
  await enqueueOutboxOperation(
    {
      clientMutationId: id,
      storeId: "s1",
      entityType: "sale",
      operationType: "create",
      entityId: id,
      payload: { sale, order, itemsToSell: items },
    },
    [
      { storeName: "sales", record: sale },
      { storeName: "salesPending", record: sale },
      { storeName: "orders", record: order },
      { storeName: "ordersPending", record: order },
    ],
  );
}

/** What a person sees and ends, once the cloud has refused it. */
async function findRefused(id: string) {
  await runPass();
  // An empty result fails the test here instead of passing undefined on.
  const [operation = expect.fail()] = await readOutboxOperations([id]);
  expect(isHalfKnownSale(operation)).toBe(true);
  return operation;
}

const read = (collection: string, id: string) => cloud((store) => store.get(collection, id));
const readStock = async () => (await read("inventory", "coffee"))?.stock;

// The first two rows lack a record and end as "partial-remote-sync". The third has a foreign mark
// but the same number, Q3, so completeInCloud refuses it without taken ids.
test.each([
  { id: "sale-1", there: "its order alone", collection: "orders", mark: "sale-1" },
  { id: "sale-2", there: "its sale alone", collection: "sales", mark: "sale-2" },
  { id: "sale-3", there: "its sale with another mark", collection: "sales", mark: "rewritten" },
])("where the cloud has $there, the rest goes up without taking stock again", async ({ id, collection, mark }) => {
  const places = { sales: id, orders: `${id}-order` };
  // The note exists only in the cloud's copy, so it would be missing afterwards if the upload had
  // overwritten that record.
  const known = { storeId: "s1", orderNumber: toNumber(id), clientMutationId: mark, note: "Con azúcar" };
  await cloud((store) => {
    store.set("inventory", "coffee", { storeId: "s1", name: "Café", stock: 5 });
    store.set(collection, places[collection as "sales"], known);
  });
  await sell(id);
  // An empty list means that no record needed a new id.
  expect(await sendMissingPart(await findRefused(id))).toEqual([]);
  expect(await runPass()).toMatchObject({ synced: 1, conflicts: 0 });
  for (const [name, recordId] of Object.entries(places)) {
    const expected = name === collection ? known : { clientMutationId: id, items };
    expect(await read(name, recordId)).toMatchObject(expected);
  }
  expect(await readStock()).toBe(5);
  expect(await listQueuedChanges("s1")).toEqual([]);
});

test("where the cloud has another sale under its id, both count, and what waits for it goes along", async () => {
  // Q9 differs from Q4 and neither side has a createdAt, so isSameSale finds no match and "sale-4"
  // counts as taken.
  const theirs = { storeId: "s1", orderNumber: "Q9", clientMutationId: "other", total: 9_000 };
  await cloud((store) => {
    store.set("inventory", "coffee", { storeId: "s1", name: "Café", stock: 5 });
    store.set("sales", "sale-4", theirs);
  });
  await sell("sale-4");
  const refused = await findRefused("sale-4");
  const delivery = { entityType: "order", operationType: "deliver", entityId: "sale-4-order" } as const;
  // It is queued after the refusal and names the order, which is how moveToNewIds finds it among
  // the waiting changes.
  await enqueueOutboxOperation({ ...delivery, storeId: "s1", clientMutationId: "delivery", dependencies: ["sale-4"] });

  const [sale, order] = await sendMissingPart(refused);
  expect([sale?.previousId, order?.previousId]).toEqual(["sale-4", "sale-4-order"]);
  const [saleId = "", orderId = ""] = [sale?.record.id, order?.record.id];
  await runPass();
  expect(await read("sales", "sale-4")).toEqual(theirs);
  expect(await read("sales", saleId)).toMatchObject({ orderNumber: "Q4", items });
  expect(await read("orders", orderId)).toMatchObject({ saleId });
  // Under its new id the sale goes up whole and takes its unit: 5 - 1 = 4.
  expect(await readStock()).toBe(4);
  const [waiting] = await readOutboxOperations(["delivery"]);
  // The dependency was the old mark, "sale-4", and after the renaming it reads the same as the new
  // sale id.
  expect(waiting).toMatchObject({ entityId: orderId, dependencies: [saleId] });
  for (const storeName of ["sales", "salesPending"] as const) {
    expect(await getLocalDbRecord(storeName, "sale-4")).toBeNull();
  }
});
