import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { getLocalDbRecord } from "../local-first/localDatabase";
import * as transactions from "../local-first/localTransaction";
import { listOutboxOperations } from "../local-first/outbox";
import { createCustomerActions } from "./customerActions";
import type { CustomerRecord } from "./customerRecord";

const scope = { storeId: "s1", epoch: 1 };
const sendNow = vi.fn();
let customers: CustomerRecord[] = [];

const { saveCustomerLocalFirst, saveCustomersLocalFirst, upsertCustomerInState } = createCustomerActions({
  // Copies the store and epoch when a change begins. `show` later compares that epoch with the
  // current one, so a change begun in epoch 1 leaves the array alone once `scope.epoch` is 2.
  beginLocalChange() {
    const { storeId, epoch } = scope;
    return {
      storeId,
      author: { profileId: "caja", userId: "ana" },
      show(_collection, ...records) {
        // A row is replaced only if both id and store match a new record. Replacements go to the
        // end of the array, which the order of the expected lists depends on.
        const isOther = (row: CustomerRecord) =>
          records.every((record) => row.id !== record.id || row.storeId !== record.storeId);
        if (epoch === scope.epoch) customers = [...customers.filter(isOther), ...records];
      },
    };
  },
  getCustomers: () => customers,
  sendNow,
});

/**
 * Filters by customer because operations of earlier tests are still in the outbox.
 */
const listOperations = async (id: string) =>
  (await listOutboxOperations()).filter((operation) => operation.entityId === id);

beforeEach(() => {
  Object.assign(scope, { storeId: "s1", epoch: 1 });
  customers = [];
  sendNow.mockClear();
});

test("a new customer is on the screen, on the device and on the way to the cloud", async () => {
  const saved = await saveCustomerLocalFirst({ name: "Marta" });
  expect(saved.id).toMatch(/^[a-z0-9]{9}$/);
  expect(saved).toMatchObject({ storeId: "s1", localFirst: { status: "pending", pendingSync: true } });
  expect(customers).toMatchObject([saved]);
  // The device and the screen get the same merged record, while `saved` is the customer as sent to
  // the cloud.
  expect(await getLocalDbRecord("customers", saved.id)).toEqual(customers[0]);
  const clientMutationId = saved.localFirst?.clientMutationId;
  expect(await listOperations(saved.id)).toMatchObject([
    {
      entityType: "customer",
      operationType: "upsert",
      profileId: "caja",
      userId: "ana",
      payload: { customer: saved },
      idempotencyKey: `s1:customer:upsert:${saved.id}:${clientMutationId}`,
    },
  ]);
  expect(sendNow).toHaveBeenCalledOnce();
});

test("a known customer who changes a phone is no newer than before", async () => {
  // The save below gives only a phone. `prepareSave` must then take `createdAt` from this known
  // record before falling back to the current time.
  const marta = { id: "c1", storeId: "s1", name: "Marta", createdAt: "2025-01-01T00:00:00.000Z" };
  customers = [marta];
  await saveCustomerLocalFirst({ id: "c1", phone: "301" });
  expect(customers).toMatchObject([{ ...marta, phone: "301" }]);
  expect(await getLocalDbRecord("customers", "c1")).toMatchObject({ ...marta, phone: "301" });
});

test("many customers are kept at once, each with its own change for the cloud", async () => {
  customers = [{ id: "many-1", storeId: "s1", name: "Marta", phone: "300" }];
  await saveCustomersLocalFirst([
    { id: "many-1", name: "Marta Ruiz" },
    { id: "many-2", name: "Luis" },
  ]);
  expect(customers).toMatchObject([{ name: "Marta Ruiz", phone: "300" }, { name: "Luis" }]);
  expect(await getLocalDbRecord("customers", "many-1")).toMatchObject({ name: "Marta Ruiz", phone: "300" });
  expect(await listOperations("many-1")).toMatchObject([{ payload: { customer: { name: "Marta Ruiz" } } }]);
  expect(await listOperations("many-2")).toHaveLength(1);
});

test("what the device couldn't keep is neither shown nor sent", async () => {
  // Only the first write fails. The second save doesn't get that far: `prepareSave` throws when
  // neither the customer nor the shell names a store.
  vi.spyOn(transactions, "writeLocalDb").mockRejectedValueOnce(new Error("full"));
  await expect(saveCustomerLocalFirst({ id: "lost" })).rejects.toThrow("full");
  scope.storeId = "";
  await expect(saveCustomerLocalFirst({ id: "homeless" })).rejects.toThrow("customer-local-first-id-required");
  expect(customers).toEqual([]);
  expect(sendNow).not.toHaveBeenCalled();
});

test("a customer who is saved while the account changes doesn't show in the next one", async () => {
  const saving = saveCustomerLocalFirst({ id: "late" });
  // The save has already run up to its first `await`, so it holds epoch 1 when the account changes
  // here. Its operation is still queued.
  scope.epoch = 2;
  await saving;
  expect(customers).toEqual([]);
  expect(await listOperations("late")).toHaveLength(1);
});

test("news of a customer add to what is known, each store for itself", async () => {
  customers = [
    { id: "c1", storeId: "s2", name: "Otra" },
    { id: "c1", storeId: "s1", name: "Marta", phone: "300" },
  ];
  // The id is trimmed before the lookup, so this updates the known customer of the open store. The
  // next call has no id and is ignored.
  upsertCustomerInState({ id: " c1 ", name: "Marta Ruiz" });
  upsertCustomerInState({ name: "Nobody" });
  const marta = { id: "c1", storeId: "s1", name: "Marta Ruiz", phone: "300" };
  expect(customers).toMatchObject([{ id: "c1", storeId: "s2", name: "Otra" }, marta]);
  // `upsertCustomerInState` doesn't wait for its write, hence the polling. An older "c1" may still
  // be stored from a test above, with another name and phone.
  await expect.poll(() => getLocalDbRecord("customers", "c1")).toMatchObject(marta);
});
