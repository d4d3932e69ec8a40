/*
 * Runs the deletion of accounts, their backups and their restoration against a backend that is
 * started for the tests. The tests share this backend and one maker client, so each opens shops
 * under email addresses of its own and looks only at the trash of its own owner. A shop is written
 * first, then deleted or attacked through the callable functions, and a sale of one coffee shows
 * at the end whether the account works and its stock is untouched.
 */
import { doc, getDocFromServer, setDoc } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { getBytes, ref, uploadString } from "firebase/storage";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { deletionWords } from "../../src/core/rules/deletionWords";
import type { PlainRecord } from "../firestore/values";
import { type Backend, startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";
import { letDeviceIn } from "../testing/letDeviceIn";
import { withStore } from "../testing/storeData";

const MAKER = "maker@quorvi.test";
/**
 * The expected usage and the record count of the backup both follow from this number.
 */
const YEAR_OF_SALES = 4_000;

let backend: Backend;
let maker: Client;
beforeAll(async () => {
  // Has to come before the backend starts, so that the maker's address is in place whenever the
  // backend reads it.
  vi.stubEnv("VITE_DEVELOPER_EMAILS", MAKER);
  backend = await startBackend({ port: 0 });
  maker = await connectClient(backend, { email: MAKER });
});
afterAll(async () => {
  await backend.close();
  vi.unstubAllEnvs();
});

/** Calls a function like a device does, which asks again when the work takes longer than one answer may. */
async function call(client: Client, name: string, request: object = {}): Promise<PlainRecord> {
  try {
    return (await httpsCallable<object, PlainRecord>(client.functions, name)(request)).data;
  } catch (error) {
    // Only an error whose details say goesOn leads to another try. Every other one reaches the
    // test, which is what the expected refusals rely on. The same request object is sent again, so
    // its requestId or idempotencyKey stays the same.
    if ((error as { details?: PlainRecord }).details?.goesOn !== true) throw error;
    return call(client, name, request);
  }
}

/**
 * Deletions and sales count up together, so no two of them share a number.
 */
let requestCount = 0;
const deleteAccount = (ownerUid: string, acknowledgeUsage = true) =>
  call(maker, "developerDeleteAccountData", {
    ownerUid,
    acknowledgeUsage,
    confirmation: deletionWords.clientAccount,
    requestId: `developer-account-delete-${++requestCount}`,
  });

/**
 * The function lists the backups of all accounts, including those that other tests left behind.
 */
const listTrash = async (ownerUid: string) => {
  const { items } = await call(maker, "developerListAccountTrash");
  return (items as PlainRecord[]).filter((entry) => entry.ownerUid === ownerUid);
};

/**
 * Besides the sales, the account itself holds four records: user, store, profile and product. The
 * stock starts at 5, from which the results of the sales below are reckoned.
 */
async function openShop(email: string, saleCount = 1) {
  const owner = await connectClient(backend, { email });
  await withStore(backend, owner.uid, (account) => {
    account.set("users", owner.uid, { storeId: "s1", role: "master" });
    account.set("stores", "s1", { name: "La Esquina" });
    account.set("profiles", "ana", { storeId: "s1", role: "master" });
    account.set("inventory", "coffee", { storeId: "s1", name: "Café", stock: 5 });
    for (let id = 0; id < saleCount; id++) account.set("sales", `sale-${id}`, { storeId: "s1", total: 5_000 });
  });
  // These two documents lie outside the account's own data and are written by the owner's client.
  await setDoc(doc(owner.db, "public_catalogs", `c-${owner.uid}`), { ownerUid: owner.uid, storeId: "s1" });
  await setDoc(doc(owner.db, "developer_clients", owner.uid), { storeId: "s1", email, name: "Eva" });
  return owner;
}

/** Sells a coffee and returns how many are left. */
async function sell(till: Client, ownerUid: string): Promise<unknown> {
  // The key is built before the writes, so both carry the same number: after a count of 7 they are
  // "sale:8" and "late-8".
  await call(till, "inventoryCommitMutation", {
    ownerUid,
    storeId: "s1",
    idempotencyKey: `sale:${++requestCount}`,
    writes: [
      { collectionName: "sales", id: `late-${requestCount}`, mode: "set", merge: true, data: { storeId: "s1" } },
    ],
    inventoryDeltas: [{ productId: "coffee", stockDelta: -1 }],
  });
  // Read from the backend's own data and not through the till, so the result doesn't depend on
  // what the till may read.
  return withStore(backend, ownerUid, (account) => account.get("inventory", "coffee")?.stock);
}

test("an account with a year of sales, photos and a catalog is deleted, comes back, and a till sells in it", async () => {
  const owner = await openShop("year@quorvi.test", YEAR_OF_SALES);
  const photo = ref(owner.storage, "inventoryMedia/s1/coffee.png");
  await uploadString(photo, "a photo", "raw", { contentType: "image/png", customMetadata: { ownerUid: owner.uid } });

  const { usage } = await call(maker, "developerInspectAccountDeletion", { ownerUid: owner.uid });
  expect(usage).toEqual({ hasRealUsage: true, sales: YEAR_OF_SALES, orders: 0, publicOrders: 0, finances: 0 });
  // The refusal comes before the deletion begins, so the account is still whole for the next
  // request.
  const unseen = deleteAccount(owner.uid, false);
  await expect(unseen).rejects.toMatchObject({ details: { reason: "account_usage_not_acknowledged" } });

  expect(await deleteAccount(owner.uid)).toEqual({ status: "completed" });
  await expect(getBytes(photo)).rejects.toThrow();
  // The owner is still signed in, but there is no store left to sell in.
  await expect(sell(owner, owner.uid)).rejects.toThrow();
  // The same request again, as after a lost answer, leaves no second backup.
  expect(await deleteAccount(owner.uid)).toEqual({ status: "completed" });
  // The rest of the list has to be empty, which proves that the repeated deletion made no second
  // entry.
  const [entry, ...others] = await listTrash(owner.uid);
  expect(others).toEqual([]);
  expect(entry).toMatchObject({
    accountName: "Eva",
    accountEmail: "year@quorvi.test",
    storeCount: 1,
    recordCount: YEAR_OF_SALES + 5,
    storageFileCount: 1,
    usage: { hasRealUsage: true, sales: YEAR_OF_SALES },
    expired: false,
  });

  // No overwrite is needed, because the deleted account has no stores that the backup would
  // replace.
  const restored = await call(maker, "developerRestoreAccountTrash", { trashId: entry?.id, overwrite: false });
  expect(restored).toEqual({ status: "restored" });
  // A backup is used up by its restoration.
  expect(await listTrash(owner.uid)).toEqual([]);
  expect(Buffer.from(await getBytes(photo)).toString()).toBe("a photo");
  const catalog = await getDocFromServer(doc(owner.db, "public_catalogs", `c-${owner.uid}`));
  expect(catalog.get("storeId")).toBe("s1");
  const directory = await getDocFromServer(doc(owner.db, "developer_clients", owner.uid));
  // The deletion had set this status to "account_deleted", so the value also shows that the
  // restoration wrote the entry anew.
  expect(directory.data()).toMatchObject({ storeId: "s1", storesCount: 1, catalogVerificationStatus: "not_submitted" });

  // The 5 from the backup less this sale. The sale that was refused while the account was gone
  // took nothing.
  expect(await sell(owner, owner.uid)).toBe(4);
  const till = await connectClient(backend, { email: "till@quorvi.test" });
  await letDeviceIn(backend, { ownerUid: owner.uid, deviceUid: till.uid, storeId: "s1" });
  expect(await sell(till, owner.uid)).toBe(3);
});

test("who began anew is asked about first, and loses nothing when the backup takes its place", async () => {
  const owner = await openShop("anew@quorvi.test");
  const request = { confirmation: deletionWords.account, requestId: "account-delete-1" };
  await call(owner, "deleteOwnAccountData", request);
  // The owner may start over at once. This store makes the account occupied when the backup is to
  // return.
  await call(owner, "accountStoreCreate", { storeId: "s2", store: { name: "De nuevo" } });
  const listStores = () => withStore(backend, owner.uid, (account) => account.list("stores").map(([id]) => id));

  const trashId = (await listTrash(owner.uid))[0]?.id;
  const conflict = { status: "conflict", conflict: { currentStoreCount: 1 } };
  // One store is there and overwrite is false, so the answer only reports the count and the backup
  // stays in the trash.
  expect(await call(maker, "developerRestoreAccountTrash", { trashId, overwrite: false })).toEqual(conflict);
  expect(await listStores()).toEqual(["s2"]);

  const restored = await call(maker, "developerRestoreAccountTrash", { trashId, overwrite: true });
  expect([restored, await listStores()]).toEqual([{ status: "restored" }, ["s1"]]);
  // What was replaced became a backup itself. It has the store s2 but no sale, hence no real
  // usage.
  const [replaced] = await listTrash(owner.uid);
  expect(replaced).toMatchObject({ storeCount: 1, usage: { hasRealUsage: false } });
  // Swaps the two once more. Now s1 is the store in the way, so overwrite has to be true again.
  await call(maker, "developerRestoreAccountTrash", { trashId: replaced?.id, overwrite: true });
  expect(await listStores()).toEqual(["s2"]);
});

test("a stranger, a store's owner and whoever claims to be a maker reach nothing, and a maker no account that isn't there", async () => {
  const owner = await openShop("guarded-trash@quorvi.test");
  const victim = await openShop("victim@quorvi.test");
  // An owner can write this entry, so neither the name nor the role in it may give a maker's
  // rights.
  await setDoc(doc(owner.db, "developer_clients", owner.uid), { name: MAKER, role: "developer" });
  // Holds the fields of all four functions, so that a refusal can't be due to a missing one.
  const request = {
    ownerUid: victim.uid,
    email: MAKER,
    trashId: "any",
    overwrite: true,
    acknowledgeUsage: true,
    confirmation: deletionWords.clientAccount,
    requestId: "forged",
  };
  const names = ["InspectAccountDeletion", "DeleteAccountData", "ListAccountTrash", "RestoreAccountTrash"];
  const stranger = await connectClient(backend);
  for (const name of names.map((end) => `developer${end}`)) {
    await expect(call(owner, name, request)).rejects.toMatchObject({ code: "functions/permission-denied" });
    await expect(call(stranger, name, request)).rejects.toMatchObject({ code: "functions/unauthenticated" });
  }
  // An unknown id, a path below a real account, an empty id and a dot all get the same answer as
  // an account that doesn't exist.
  for (const ownerUid of ["nobody", `${victim.uid}/public`, "", "."]) {
    await expect(deleteAccount(ownerUid)).rejects.toMatchObject({ code: "functions/not-found" });
  }
  // A stock of 4 shows that the victim's account kept its 5 coffees through all the attempts.
  expect(await sell(victim, victim.uid)).toBe(4);
});
