import { doc, getDocFromServer, setDoc } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { getBytes, ref, uploadString } from "firebase/storage";
import { afterAll, beforeAll, expect, test } from "vitest";
import { deletionWords } from "../../src/core/rules/deletionWords";
import { type Backend, startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";
import { shopCollection } from "../testing/shopCollection";
import { withStore } from "../testing/storeData";

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

const call = async (client: Client, name: string, request: object) =>
  (await httpsCallable<object, Record<string, string>>(client.functions, name)(request)).data;

/** Opens an account with two stores. The second shows the photo of a product that it took over from the first. */
async function openTwoStores(email: string) {
  const owner = await connectClient(backend, { email });
  await withStore(backend, owner.uid, (account) => {
    account.set("users", owner.uid, { storeId: "s1", role: "master" });
    for (const id of ["s1", "s2"]) {
      account.set("stores", id, { name: id });
      account.set("profiles", `ana-${id}`, { storeId: id, role: "master" });
      account.set("sales", `sale-${id}`, { storeId: id });
    }
    account.set("inventory", "p2", {
      storeId: "s2",
      image: "https://files/o/inventoryMedia%2Fs1%2Fshown.png?alt=media",
    });
  });
  await setDoc(doc(owner.db, "public_catalogs", `c-${owner.uid}`), { ownerUid: owner.uid, storeId: "s1" });
  await setDoc(doc(owner.db, "developer_clients", owner.uid), { storeId: "s1", email });
  const list = (name: string) => withStore(backend, owner.uid, (account) => account.list(name).map(([id]) => id));
  return { owner, list };
}

const storeRequest = { confirmation: deletionWords.store, requestId: "store-delete-1", storeId: "s1" };

test("a store goes with all that it has, and nothing of the others; what comes late for it is refused", async () => {
  const { owner, list } = await openTwoStores("delete-store@quorvi.test");
  for (const name of ["shown", "own"]) {
    const photo = ref(owner.storage, `inventoryMedia/s1/${name}.png`);
    await uploadString(photo, name, "raw", { contentType: "image/png", customMetadata: { ownerUid: owner.uid } });
  }
  const answer = { status: "completed", nextStoreId: "s2" };
  expect(await call(owner, "deleteOwnStoreData", storeRequest)).toEqual(answer);
  expect(await call(owner, "deleteOwnStoreData", storeRequest)).toEqual(answer);
  expect(await call(owner, "deleteOwnStoreData", { ...storeRequest, requestId: "again" })).toEqual(answer);

  expect([await list("stores"), await list("profiles")]).toEqual([["s2"], ["ana-s2"]]);
  expect(await list("sales")).toEqual(["sale-s2"]);
  expect((await getDocFromServer(doc(shopCollection(owner, "users"), owner.uid))).get("storeId")).toBe("s2");
  expect((await getDocFromServer(doc(owner.db, "public_catalogs", `c-${owner.uid}`))).exists()).toBe(false);
  expect((await getDocFromServer(doc(owner.db, "developer_clients", owner.uid))).get("storesCount")).toBe(1);
  expect((await getBytes(ref(owner.storage, "inventoryMedia/s1/shown.png"))).byteLength).toBe(5);
  await expect(getBytes(ref(owner.storage, "inventoryMedia/s1/own.png"))).rejects.toThrow();

  const late = setDoc(doc(shopCollection(owner, "sales"), "late"), { storeId: "s1" });
  await expect(late).rejects.toMatchObject({ code: "permission-denied" });
});

test("an account goes whole, into a backup, and its owner can begin anew", async () => {
  const { owner, list } = await openTwoStores("delete-account@quorvi.test");
  const other = await openTwoStores("stays@quorvi.test");
  const request = { confirmation: deletionWords.account, requestId: "account-delete-1" };
  expect(await call(owner, "deleteOwnAccountData", request)).toEqual({ status: "completed" });
  for (const name of ["stores", "users", "profiles", "sales", "inventory"]) expect(await list(name)).toEqual([]);
  const directory = await getDocFromServer(doc(owner.db, "developer_clients", owner.uid));
  expect(directory.get("catalogVerificationStatus")).toBe("account_deleted");
  expect([...backend.database.tableNames()].filter((table) => table.startsWith("account-trash/"))).not.toEqual([]);
  expect(await other.list("stores")).toEqual(["s1", "s2"]);

  const store = { name: "De nuevo" };
  expect(await call(owner, "accountStoreCreate", { storeId: "s3", store })).toMatchObject({ storePayload: store });
});

test("nobody deletes by mistake", async () => {
  const { owner, list } = await openTwoStores("guarded@quorvi.test");
  const withoutWord = { ...storeRequest, confirmation: "" };
  for (const name of ["deleteOwnStoreData", "deleteOwnAccountData"]) {
    await expect(call(owner, name, withoutWord)).rejects.toMatchObject({ code: "functions/invalid-argument" });
  }
  expect(await list("stores")).toEqual(["s1", "s2"]);
});
