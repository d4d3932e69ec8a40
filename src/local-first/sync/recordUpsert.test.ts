/*
 * Sends customer edits through the upsert handler of a test shop and compares the cloud's copy
 * with the device's after each step. An edit is first stored on the device together with its
 * outbox operation, then handed to the handler by the test itself, which can so delay, repeat or
 * reorder it. The customer "rosa" lives on from test to test, so their order matters, and each
 * edit needs a mutation id of its own, because a known id stands for a change that is sent again.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { getLocalDbRecord } from "../localDatabase";
import { createOutboxOperation, enqueueOutboxOperation } from "../outbox";
import { openTestShop } from "../testing/openTestShop";

const { session, cloud } = await openTestShop();
/**
 * Loaded here and not at the top, because static imports would be evaluated before the shop is
 * open.
 */
const { createUpsertHandler } = await import("./recordUpsert");
const { storeDeletion, takeBackDeletion } = await import("../deleteWithUndo");
const send = createUpsertHandler("customers", "customer-sync-payload-invalid");

/** As the customers' page does it: the record and its change in one commit. */
async function edit(clientMutationId: string, fields: object) {
  const localFirst = { pendingSync: true, status: "pending", clientMutationId };
  // The date is old on purpose, so that a test can see the cloud's time take its place. The
  // pending mark comes last and carries the operation's own id, by which a later confirmation
  // recognises the record.
  const customer = { id: "rosa", storeId: "s1", updatedAt: "2026-01-01", ...fields, localFirst };
  const change = { clientMutationId, storeId: "s1", entityType: "customer", operationType: "upsert" } as const;
  // The device keeps the whole record with the edit on top, while the payload carries just the
  // edited fields and the few fixed ones.
  const stored = { ...(await getLocalDbRecord("customers", "rosa")), ...customer };
  const writes = [{ storeName: "customers" as const, record: stored }];
  return (await enqueueOutboxOperation({ ...change, payload: { customer } }, writes)).operation;
}

const inCloud = () => cloud((store) => store.get("customers", "rosa"));
const onDevice = () => getLocalDbRecord("customers", "rosa");

test("an edit adds to what the cloud knows, and other devices find it as new", async () => {
  await cloud((store) => store.set("customers", "rosa", { storeId: "s1", city: "Cali" }));
  const result = await send(await edit("edit-1", { name: "Rosa" }), session);
  expect(result).toEqual({ summary: { customerId: "rosa" } });
  expect(session.noteCloudChange).toHaveBeenCalledWith(["customers"], "outbox-customer-upsert");
  const localFirst = { pendingSync: false, status: "synced" };
  const customer = await inCloud();
  expect(customer).toMatchObject({ name: "Rosa", city: "Cali", localFirst });
  // Devices ask for what changed since they last looked, so a record that kept the date of its
  // edit could be missed. The device's copy takes the same time as the cloud's.
  expect(customer?.updatedAt).not.toBe("2026-01-01");
  expect(await onDevice()).toMatchObject({ name: "Rosa", updatedAt: customer?.updatedAt, localFirst });
});

test("an older edit that comes late brings nothing old back, here or there", async () => {
  const older = await edit("edit-2", { phone: "300", note: "Paga tarde" });
  const newer = await edit("edit-3", { phone: "311" });
  // The record already waits for "edit-3", so confirming "edit-2" leaves it alone: the phone stays
  // 311 and the record stays pending.
  await send(older, session);
  expect(await onDevice()).toMatchObject({ phone: "311", localFirst: { pendingSync: true, status: "pending" } });
  await send(newer, session);
  // The repeat must not set the phone back to 300. The note survives because the newer edit
  // carried none.
  await send(older, session);
  expect(await inCloud()).toMatchObject({ phone: "311", note: "Paga tarde" });
  expect(await onDevice()).toMatchObject({ phone: "311", localFirst: { status: "synced" } });
});

test("a change that is sent again undoes nothing that others have done since", async () => {
  const missed = await edit("edit-5", { note: "Paga tarde", phone: "311" });
  await send(missed, session);
  // The empty localFirst wipes what the record itself says of its last change, so the handler
  // can't rely on that to recognise the repeat.
  await cloud((store) => store.update("customers", "rosa", { note: "Paga a tiempo", city: "Pasto", localFirst: {} }));
  await send(missed, session);
  const corrected = { name: "Rosa", note: "Paga a tiempo", city: "Pasto", phone: "311" };
  expect(await inCloud()).toMatchObject(corrected);
  // The device had ignored them while its own change waited.
  expect(await onDevice()).toMatchObject({ ...corrected, localFirst: { status: "synced" } });

  await cloud((store) => store.delete("customers", "rosa"));
  // A repeat is no new wish to have the customer: it doesn't create the record again, and the
  // device drops its own copy, which no other change is waiting on.
  await send(missed, session);
  expect([await inCloud(), await onDevice()]).toEqual([undefined, null]);
  expect(session.dropRecords).toHaveBeenCalledExactlyOnceWith("customers", ["rosa"]);
});

test("a correction of a record that others have deleted brings it back whole, or not at all", async () => {
  const rosa = { name: "Rosa", phone: "311", document: "1020" };
  await send(await edit("edit-6", rosa), session);
  await cloud((store) => store.delete("customers", "rosa"));
  const correction = await edit("edit-7", { phone: "312" });
  // The payload has just the phone, and the cloud has nothing left, so the name and document can
  // come only from the device's copy.
  const payload = { customer: { id: "rosa", phone: "312" } };
  await send({ ...correction, payload }, session);
  expect(await inCloud()).toMatchObject({ ...rosa, phone: "312", storeId: "s1" });
  // The copy that fills the gaps is the device's, and this field of it must not travel along.
  expect(await inCloud()).not.toHaveProperty("updatedAtLocal");

  await cloud((store) => store.delete("customers", "rosa"));
  // The new id makes this a change of its own and not a repeat of "edit-7". With staysDeleted the
  // record isn't restored, and the device's copy goes too.
  await send({ ...correction, clientMutationId: "edit-8", payload: { ...payload, staysDeleted: true } }, session);
  expect([await inCloud(), await onDevice()]).toEqual([undefined, null]);
});

test("what a person deletes while its last edit is on its way doesn't return with the answer", async () => {
  const last = await edit("edit-4", { name: "Rosa María" });
  const rosa = { ownerUid: session.ownerUid, storeId: "s1", collectionName: "customers", id: "rosa" } as const;
  const deletion = { ...rosa, itemData: {}, dueAt: Date.now() };
  await storeDeletion(deletion);
  // Earlier sends have shown records as well, so the count starts anew before the one that
  // matters.
  vi.mocked(session.showRecords).mockClear();
  await send(last, session);
  expect(await onDevice()).toBeNull();
  // The outcome goes into the kept deletion instead of the customers' store, and an empty object
  // is what the session gets to show in its place.
  expect(session.showRecords).toHaveBeenCalledExactlyOnceWith("customers", [{}]);
  // Whoever wants it back gets it as the cloud has it by then.
  expect(await takeBackDeletion(deletion)).toMatchObject({ name: "Rosa María", localFirst: { status: "synced" } });
});

// The second case names a store other than the operation's. The third names none, so the refusal
// has to come from the cloud's record, which belongs to "s2". In the last, the slash would make
// the id a longer path, away from the customers' own documents.
test.each([
  { what: "no record", payload: {} },
  { what: "another store's", payload: { customer: { id: "luis", storeId: "s2" } } },
  { what: "one whose id another store's record has", payload: { customer: { id: "eva", name: "Eva" } } },
  { what: "one whose id leads elsewhere", payload: { customer: { id: "luis/x", storeId: "s1" } } },
])("a change with $what is refused, and nothing is written", async ({ payload }) => {
  const eva = { storeId: "s2", name: "Eva María" };
  await cloud((store) => store.set("customers", "eva", eva));
  const operation = createOutboxOperation({ storeId: "s1", entityType: "customer", payload });
  expect(await send(operation, session)).toMatchObject({ conflict: true, error: "customer-sync-payload-invalid" });
  // Both ids are read in each case: "luis" must not appear, and "eva" must keep her full name and
  // her store.
  expect(await cloud((store) => ["luis", "eva"].map((id) => store.get("customers", id)))).toEqual([undefined, eva]);
});
