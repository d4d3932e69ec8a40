/*
 * Tries the owner's store actions and the refresh of the store list against a test shop with a
 * real backend and a local database. Each test starts with one store, s1, in the cloud and on the
 * device, and an owner who is online. Actions that need consent only open a dialog, so the tests
 * run its action themselves to confirm. What follows is read from the client's collections, the
 * notices, the cloud and the local tables.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test } from "vitest";
import { noteStoreDeleted } from "../../../backend/deletion/deletedStores";
import { openTestShop } from "../../local-first/testing/openTestShop";

/**
 * The shop has to be open before the modules below are loaded, which is why they are imported
 * dynamically.
 */
const { backend, session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { listLocalDbRecords, putLocalDbRecords } = await import("../../local-first/localDatabase");
const { createOutboxOperation } = await import("../../local-first/outbox");
const { useNotices } = await import("../services/notices");
const { useCollections } = await import("../state/collections");
const { useInvite } = await import("../state/invite");
const { resetAccount } = await import("../state/resetAccount");
const { useSession } = await import("../state/session");
const { refreshStores } = await import("./accountStores");
const { storeActions } = await import("./stores");

const uid = session.ownerUid;
const corner = { id: "s1", name: "La Esquina" };

beforeEach(async () => {
  resetAccount();
  // One test below enters through an invite; emptied here, it can't make a guest of the owner in
  // the next.
  useInvite.setState({ inviteId: "", session: null });
  setAccountDataOwner(uid);
  useCollections.setState({ stores: [corner] });
  useSession.setState({
    authUser: { uid, email: null, displayName: null, isAnonymous: false },
    currentUserData: { id: uid, uid, role: "master", storeId: "s1", name: "Ana" },
    activeStoreId: "s1",
    isOnline: true,
  });
  // Stores made by an earlier test are removed one by one, or a leftover s2 would change the
  // counts and names expected later.
  await cloud((account) => {
    for (const [id] of account.list("stores")) account.delete("stores", id);
    account.set("stores", "s1", corner);
  });
});

const listStores = () => cloud((account) => account.list("stores").map(([id, { name }]) => [id, name]));
const getNotice = () => useNotices.getState().notification?.msg;
/**
 * Carries its own id, so repeated attempts aim at the same s2. The name is in lower case to show
 * that it is saved as "La Loma".
 */
const hill = { id: "s2", name: "la loma", address: "Calle 1", countryCode: "CO" };

test("a store that an unanswered attempt has made is finished with what is typed by now", async () => {
  // The cloud already has s2 under an older name, while the device knows only s1. Creating it
  // again has to rename that row, not add a third store.
  await cloud((account) => account.set("stores", "s2", { name: "La Lomita", address: "Calle 1", currencyCode: "COP" }));
  expect(await storeActions.createBranchStore(hill)).toMatchObject({ id: "s2", name: "La Loma", currencyCode: "COP" });
  expect(await listStores()).toEqual([
    ["s1", "La Esquina"],
    ["s2", "La Loma"],
  ]);
  expect(useCollections.getState().stores).toMatchObject([corner, { id: "s2", name: "La Loma" }]);
});

// The last two names differ from "La Esquina" only in case, or in spacing and punctuation, and
// still count as the same name.
test.each([
  { change: { address: " " }, told: "Nombre y direccion son obligatorios" },
  { change: { name: "LA ESQUINA" }, told: /^Ya existe una tienda/ },
  { change: { name: "La  Esquina!" }, told: /^Ya existe una tienda/ },
])("no store is made with $change", async ({ change, told }) => {
  expect(await storeActions.createBranchStore({ ...hill, ...change })).toBeNull();
  expect(getNotice()).toMatch(told);
  expect(await listStores()).toHaveLength(1);
});

test("a renamed store gets the name's address, and a name that it has already changes nothing", async () => {
  // "la esquina" becomes the name that the store has already. That counts as success, but nothing
  // is written.
  expect(await storeActions.renameStore(corner, "la esquina")).toBe(true);
  expect(getNotice()).toBe("El nombre de la tienda ya esta actualizado");
  expect(await storeActions.renameStore(corner, " ")).toBe(false);
  // Compares the whole record, so an added address or time of change would show as well.
  expect(await cloud((account) => account.get("stores", "s1"))).toEqual(corner);
  expect(await storeActions.renameStore(corner, "el faro")).toBe(true);
  expect(await cloud((account) => account.get("stores", "s1"))).toMatchObject({
    name: "El Faro",
    publicSlug: "el-faro",
  });
});

test("whoever archives the open store goes on in the next one", async () => {
  await storeActions.createBranchStore(hill);
  // Archiving only asks at first; the work is done by the dialog's action on the next line.
  storeActions.archiveStore(corner);
  await useNotices.getState().confirmDialog?.action?.();
  expect(getNotice()).toBe("Tienda archivada. Sus datos se conservaron en solo lectura.");
  expect(useSession.getState().activeStoreId).toBe("s2");
  // The archived store keeps its row, and its place before s2, so it can be reactivated from the
  // list.
  const [archived] = useCollections.getState().stores;
  expect(archived).toMatchObject({ id: "s1", archived: true });
  if (archived) await storeActions.reactivateStore(archived);
  expect(useCollections.getState().stores).toMatchObject([{ id: "s1", archived: false }, { id: "s2" }]);
});

test("whoever works in all stores goes home from a deleted one, and decides about what it can't get any more", async () => {
  // Notes s6 as deleted in the cloud, which is how the refresh can tell it from a store that is
  // merely absent there.
  await backend.database.change((draft) => noteStoreDeleted(draft, { ownerUid: uid, storeId: "s6" }));
  const luis = { id: "luis", name: "Luis", role: "sales" as const, permissions: ["stores_manage_all"] };
  const selectedProfile = { ...luis, storeId: "s6", profileInviteApproved: true };
  // Luis is at s6 but belongs to s1. After the refresh his session and the store of his profile
  // have to point to s1, without a lock.
  const place = { inviteId: "i1", ownerUid: uid, storeId: "s6", homeStoreId: "s1", profileId: "luis" };
  useInvite.setState({ inviteId: "i1", session: { ...place, anonymousUid: "phone", cloudValidatedUid: "phone" } });
  useCollections.setState({ stores: [{ id: "s6", name: "El Mirador" }, corner], profiles: [selectedProfile] });
  const authUser = { uid: "phone", email: null, displayName: null, isAnonymous: true };
  useSession.setState({ authUser, activeStoreId: "s6", selectedProfile });
  // One sale that was never sent makes the difference between a plain notice and a question; it is
  // the "(1)" in the dialog's text.
  await putLocalDbRecords("outbox", [
    createOutboxOperation({ storeId: "s6", entityType: "sale", operationType: "create" }),
  ]);

  await refreshStores();
  expect(useSession.getState()).toMatchObject({
    activeStoreId: "s1",
    selectedProfile: { ...luis, storeId: "s1" },
    profileLockActive: false,
  });
  expect(useCollections.getState().stores.map(({ id }) => id)).toEqual(["s1"]);
  expect(useNotices.getState().confirmDialog?.msg).toMatch(
    /^El Mirador fue eliminada.*a la nube \(1\), y solo pueden subir si se restaura la tienda\.$/,
  );
  // Confirming gives up the waiting sale, so the outbox is empty afterwards.
  await useNotices.getState().confirmDialog?.action?.();
  expect(await listLocalDbRecords("outbox")).toEqual([]);
});

test("stores that other devices made or deleted come and go; what waits here, or only this device has, stays", async () => {
  // Sets up one store for each outcome: s3 is deleted with nothing waiting, s4 is deleted with an
  // unsent sale, s5 is only on this device, and s2 is only in the cloud.
  await backend.database.change((draft) => {
    for (const storeId of ["s3", "s4"]) noteStoreDeleted(draft, { ownerUid: uid, storeId });
  });
  const lost = { id: "s5", name: "La Perdida" };
  useCollections.setState({
    stores: [corner, { id: "s3", name: "El Altillo" }, { id: "s4", name: "La Cumbre" }, lost],
  });
  await cloud((account) => account.set("stores", "s2", { name: "La Loma" }));
  const waiting = createOutboxOperation({ storeId: "s4", entityType: "sale", operationType: "create" });
  await putLocalDbRecords("outbox", [waiting]);
  await putLocalDbRecords("sales", [{ id: "v3", storeId: "s3" }]);

  await refreshStores();
  // s3 and s4 go, s5 stays because no deletion was noted for it, and s2 is added at the end.
  expect(useCollections.getState().stores.map(({ id }) => id)).toEqual(["s1", "s5", "s2"]);
  expect(useSession.getState().activeStoreId).toBe("s1");
  expect(getNotice()).toBe("El Altillo fue eliminada desde otro dispositivo.");
  // With nothing waiting for s3, its local rows are erased without asking.
  expect(await listLocalDbRecords("sales")).toEqual([]);
  expect(useNotices.getState().confirmDialog?.msg).toMatch(/^La Cumbre fue eliminada.*a la nube \(1\)/);
  // The sale of s4 is still there while the question is open, and goes only once it is confirmed.
  expect(await listLocalDbRecords("outbox")).toHaveLength(1);
  await useNotices.getState().confirmDialog?.action?.();
  expect(await listLocalDbRecords("outbox")).toEqual([]);
});
