import "fake-indexeddb/auto";
import { deleteApp } from "firebase/app";
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { afterAll, beforeEach, expect, test, vi } from "vitest";
import { startBackend } from "../../../backend/startBackend";
import { withStore } from "../../../backend/testing/storeData";
import type { StoreCollection } from "../../core/rules/storeCollections";

const backend = await startBackend({ port: 0 });
vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
const { firebaseApp } = await import("../../core/backend/firebaseApp");
const { backendAuth } = await import("../../core/backend/backendAuth");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { listLocalDbRecords, putLocalDbRecords } = await import("../../local-first/localDatabase");
const { useNotices } = await import("../services/notices");
const { useCollections } = await import("../state/collections");
const { resetAccount } = await import("../state/resetAccount");
const { useSession } = await import("../state/session");
const { deletionActions } = await import("./deletion");

const identity = JSON.stringify({ sub: "ana", email: "ana@quorvi.test", name: "Ana", email_verified: true });
const { user } = await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity));
const { uid } = user;
afterAll(async () => {
  await deleteApp(firebaseApp);
  await backend.close();
});

const ana = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true } as const;
const luis = { id: "luis", storeId: "s1", name: "Luis", role: "sales" } as const;
const stores = [
  { id: "s1", name: "La Esquina" },
  { id: "s2", name: "La Loma" },
];
const sales = [
  { id: "v1", storeId: "s1", sellerId: "luis" },
  { id: "v2", storeId: "s1", sellerId: "ana" },
  { id: "v3", storeId: "s2", sellerId: "luis" },
];
const held = { stores, sales, profiles: [ana, luis], customers: [{ id: "c1", storeId: "s1" }] };

beforeEach(async () => {
  resetAccount();
  setAccountDataOwner(uid);
  useCollections.setState(held);
  useSession.setState({
    authUser: { uid, email: null, displayName: null, isAnonymous: false },
    currentUserData: { id: uid, uid, role: "master", storeId: "s1", name: "Ana" },
    ...{ activeStoreId: "s1", selectedProfile: ana, isOnline: true },
  });
  await putLocalDbRecords("sales", sales);
  await withStore(backend, uid, (account) => {
    for (const [name, rows] of Object.entries(held)) for (const row of rows) account.set(name, row.id, { ...row });
  });
});

const listCloudIds = (name: StoreCollection) =>
  withStore(backend, uid, (account) => account.list(name).map(([id]) => id));
const getHeldIds = (name: StoreCollection) => useCollections.getState()[name].map(({ id }) => id);
const getNotice = () => useNotices.getState().notification?.msg;
const confirm = () => useNotices.getState().confirmDialog?.action?.();

test("a profile goes with its sales: from the cloud, the device and the lists, and nobody else's", async () => {
  deletionActions.deleteProfileWithRecords(luis);
  expect(useNotices.getState().confirmDialog).toMatchObject({
    title: "Borrado total de perfil",
    msg: expect.stringContaining("el perfil Luis y 2 registros asociados"),
  });
  await confirm();
  expect(getNotice()).toBe("Perfil y datos asociados eliminados");
  expect([await listCloudIds("sales"), getHeldIds("sales")]).toEqual([["v2"], ["v2"]]);
  expect(await listLocalDbRecords("sales")).toMatchObject([{ id: "v2" }]);
  expect([await listCloudIds("profiles"), getHeldIds("profiles")]).toEqual([["ana"], ["ana"]]);
});

test("without a network nobody is asked, and a profile without the right neither", () => {
  useSession.setState({ isOnline: false });
  deletionActions.deleteProfileWithRecords(luis);
  expect(getNotice()).toMatch(/^Sin conexión a internet/);
  useSession.setState({ isOnline: true, selectedProfile: luis });
  const [store] = useCollections.getState().stores;
  if (!store) return expect.unreachable();
  for (const ask of [
    () => deletionActions.deleteProfileWithRecords(ana),
    () => deletionActions.formatStore(store),
    () => deletionActions.deleteStoreCompletely(store),
    () => deletionActions.deleteAccountWithBackup(),
  ]) {
    ask();
    expect(getNotice()).toBe("Este perfil no tiene permiso para borrar esto.");
  }
  expect(useNotices.getState().confirmDialog).toBeNull();
});
