import { signInAnonymously } from "firebase/auth";
import { doc, getDocFromServer } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, expect, test } from "vitest";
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

test("a store that is asked for twice is made once, and nobody without a session makes one", async () => {
  const owner = await connectClient(backend, { email: "first-store@quorvi.test" });
  const first = await call(owner, "accountStoreCreate", { storeId: "s1", store: { name: "El Faro" } });
  expect(first).toEqual({ storePayload: { id: "s1", name: "El Faro", ownerUid: owner.uid } });
  expect(await call(owner, "accountStoreCreate", { storeId: "s1", store: { name: "Otra" } })).toEqual(first);

  const refusal = call(await connectClient(backend), "accountStoreCreate", { storeId: "s2", store: {} });
  await expect(refusal).rejects.toMatchObject({ code: "functions/unauthenticated" });
});

/** Opens an account with two stores, and a phone on which Luis, who works in the first one, has typed his PIN. */
async function openTwoStores(email: string) {
  const owner = await connectClient(backend, { email });
  await withStore(backend, owner.uid, (account) => {
    for (const id of ["s1", "s2"]) account.set("stores", id, { name: id });
    account.set("profiles", "ana", { storeId: "s1", role: "master", isOwner: true });
    account.set("profiles", "luis", { storeId: "s1", role: "sales", permissions: ["orders"], pin: "1234" });
  });
  const phone = await connectClient(backend);
  await signInAnonymously(phone.auth);
  const { qrPayload = "" } = await call(owner, "profileInviteCreateQrSession", {
    storeId: "s1",
    adminProfileId: "ana",
  });
  const device = { deviceId: "dev_1", deviceRecoveryKey: "a-key-of-at-least-24-letters" };
  const token = qrPayload.replace("quorvi-profile-qr:", "");
  const { inviteId } = await call(phone, "profileInviteRedeemQrSession", { ...device, token });
  await call(phone, "profileInviteVerifyCredential", { inviteId, profileId: "luis", credential: "1234" });

  const luis = { ownerUid: owner.uid, profileId: "luis", homeStoreId: "s1" };
  return {
    owner,
    phone,
    setMembership: (enabled: boolean) => call(owner, "accountStoreSetMembership", { profileId: "luis", enabled }),
    authorize: (change = {}, client = phone) =>
      call(client, "accountStoreAuthorizeSwitch", { ...luis, targetStoreId: "s2", ...change }),
    readSecondStore: () => getDocFromServer(doc(shopCollection(phone, "stores", owner.uid), "s2")),
  };
}

const DENIED = { code: "functions/permission-denied" };

test("a device works in the owner's other stores from when its profile may, and is out of them when it may not", async () => {
  const { setMembership, authorize, readSecondStore } = await openTwoStores("two-stores@quorvi.test");
  await expect(authorize()).rejects.toMatchObject(DENIED);

  expect(await setMembership(true)).toEqual({ permissions: ["orders", "stores_manage_all"] });
  await expect(readSecondStore()).rejects.toMatchObject({ code: "permission-denied" });
  expect(await authorize()).toEqual({ membershipRevision: 1, team: [] });
  expect(await authorize({ targetStoreId: "s1" })).toMatchObject({
    team: expect.arrayContaining([expect.objectContaining({ id: "luis" })]),
  });
  expect((await readSecondStore()).get("name")).toBe("s2");
  await expect(authorize({ targetStoreId: "gone" })).rejects.toMatchObject({ code: "functions/failed-precondition" });

  expect(await setMembership(false)).toEqual({ permissions: ["orders"] });
  await expect(readSecondStore()).rejects.toMatchObject({ code: "permission-denied" });
  await expect(authorize()).rejects.toMatchObject(DENIED);
});

test("a profile that lost the right is out of the other stores, also when the call that says so got lost", async () => {
  const { owner, setMembership, authorize, readSecondStore } = await openTwoStores("lost-call@quorvi.test");
  await setMembership(true);
  await authorize();
  expect((await readSecondStore()).get("name")).toBe("s2");
  await withStore(backend, owner.uid, (account) => account.update("profiles", "luis", { permissions: ["orders"] }));
  await expect(readSecondStore()).rejects.toMatchObject({ code: "permission-denied" });
});

test("a profile that has another PIN is asked for it, and doesn't read that it lost the other stores", async () => {
  const { owner, setMembership, authorize } = await openTwoStores("new-pin@quorvi.test");
  await setMembership(true);
  const change = { pin: "2468", credentialUpdatedAt: new Date().toISOString() };
  await withStore(backend, owner.uid, (account) => account.update("profiles", "luis", change));
  await expect(authorize()).rejects.toMatchObject({ code: "functions/aborted", details: { code: "profile_closed" } });
});

test("an archived store keeps its data and opens for nobody, until it is reactivated; one is always in use", async () => {
  const { owner, phone, readSecondStore } = await openTwoStores("archive@quorvi.test");
  await withStore(backend, owner.uid, (account) => account.set("users", owner.uid, { storeId: "s2" }));
  const archive = (storeId: string, client = owner) => call(client, "accountStoreArchive", { storeId });
  const archived = { archived: true, accountStoreStatus: "archived", name: "s2" };
  expect(await archive("s2")).toMatchObject({ store: archived, nextStoreId: "s1" });
  expect(await archive("s2")).toMatchObject({ store: archived, nextStoreId: "s1" });
  const { storeId } = (await withStore(backend, owner.uid, (account) => account.get("users", owner.uid))) ?? {};
  expect(storeId).toBe("s1");

  await expect(archive("s1")).rejects.toMatchObject({ message: expect.stringContaining("única tienda activa") });
  await expect(archive("s2", phone)).rejects.toMatchObject(DENIED);
  const stranger = await connectClient(backend, { email: "archivist@quorvi.test" });
  await expect(archive("s2", stranger)).rejects.toMatchObject({ code: "functions/not-found" });
  const reactivate = (client: Client) => call(client, "accountStoreReactivate", { storeId: "s2" });
  await expect(reactivate(phone)).rejects.toMatchObject(DENIED);
  expect(await reactivate(owner)).toMatchObject({ store: { archived: false, accountStoreStatus: "active" } });
  await expect(readSecondStore()).rejects.toMatchObject({ code: "permission-denied" });
});
