/*
 * Runs the deletion actions against a test backend and an IndexedDB that lives in memory. Two
 * stores, two profiles, three sales and a customer are set again before every test in the page's
 * lists and in the cloud, while the device database gets the sales alone. A test calls an action,
 * reads the question it leaves in the dialog, runs that dialog's own action, and compares cloud,
 * device and lists. The tests share one signed-in shop, so the one that signs its owner out stands
 * at the end.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test } from "vitest";
import { switchesOf } from "../../../backend/testing/switches";
import type { StoreCollection } from "../../core/rules/storeCollections";
import { openTestShop } from "../../local-first/testing/openTestShop";

/**
 * The shop has to be open before the modules below are loaded. Static imports would be evaluated
 * ahead of this call, so they are imported dynamically after it.
 */
const { backend, session, cloud } = await openTestShop();
const { backendAuth } = await import("../../core/backend/backendAuth");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { listLocalDbRecords, putLocalDbRecords } = await import("../../local-first/localDatabase");
const { createOutboxOperation, LOCAL_FIRST_UPDATED_EVENT } = await import("../../local-first/outbox");
const { loadCartDraft, saveCartDraft } = await import("../../pos/storage/cartDraft");
const { loadLocalSavedCarts, saveLocalSavedCarts } = await import("../../pos/storage/localSavedCarts");
const { useNotices } = await import("../services/notices");
const { useCollections } = await import("../state/collections");
const { resetAccount } = await import("../state/resetAccount");
const { useSession } = await import("../state/session");
const { deletionActions } = await import("./deletion");

const uid = session.ownerUid;
const ana = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true } as const;
const luis = { id: "luis", storeId: "s1", name: "Luis", role: "sales" } as const;
const corner = { id: "s1", name: "La Esquina" };
const hill = { id: "s2", name: "La Loma" };
const stores = [corner, hill];
const sales = [
  { id: "v1", storeId: "s1", sellerId: "luis" },
  { id: "v2", storeId: "s1", sellerId: "ana" },
  { id: "v3", storeId: "s2", sellerId: "luis" },
];
/**
 * The keys are collection names, used both as the fields of the page's state and as the names
 * written to the cloud in beforeEach.
 */
const held = { stores, sales, profiles: [ana, luis], customers: [{ id: "c1", storeId: "s1" }] };

beforeEach(async () => {
  resetAccount();
  setAccountDataOwner(uid);
  useCollections.setState(held);
  useSession.setState({
    authUser: { uid, email: null, displayName: null, isAnonymous: false },
    currentUserData: { id: uid, uid, role: "master", storeId: "s1", name: "Ana" },
    activeStoreId: "s1",
    selectedProfile: ana,
    isOnline: true,
  });
  // Only sales are stored on the device, so the checks of what is left there look at sales.
  await putLocalDbRecords("sales", sales);
  await cloud((account) => {
    for (const [name, rows] of Object.entries(held)) for (const row of rows) account.set(name, row.id, { ...row });
  });
});

const listCloudIds = (name: StoreCollection) => cloud((account) => account.list(name).map(([id]) => id));
const getHeldIds = (name: StoreCollection) => useCollections.getState()[name].map(({ id }) => id);
const getNotice = () => useNotices.getState().notification?.msg;
/**
 * Runs the dialog's action without its window and hands back what the action returns. The dialog
 * is read on every call, so a test can confirm the same question again after a failure.
 */
const confirm = () => useNotices.getState().confirmDialog?.action?.();

test("a profile goes with its sales: from the cloud, the device and the lists, and nobody else's", async () => {
  // This device has never shown it.
  await cloud((account) => {
    // Luis belongs to s1, but this shift lies in s2: the records of a profile are looked for in
    // all stores.
    account.set("shifts", "t1", { storeId: "s2", profileId: "luis" });
    // A restaurant order survives its profile. It is neither counted in the question nor deleted.
    account.set("orders", "dinner", { storeId: "s2", profileId: "luis", restaurantMode: true });
  });
  // Awaited, because the question needs a count that includes the shift, which only the cloud has.
  await deletionActions.deleteProfileWithRecords(luis);
  // The three records are the sales v1 and v3 and the shift t1. Ana's sale v2 and the restaurant
  // order don't count.
  expect(useNotices.getState().confirmDialog).toMatchObject({
    title: "Borrado total de perfil",
    msg: expect.stringContaining("el perfil Luis y 3 registros asociados"),
  });
  await confirm();
  expect(getNotice()).toBe("Perfil y datos asociados eliminados");
  expect([await listCloudIds("sales"), getHeldIds("sales")]).toEqual([["v2"], ["v2"]]);
  expect(await listLocalDbRecords("sales")).toMatchObject([{ id: "v2" }]);
  expect([await listCloudIds("profiles"), getHeldIds("profiles")]).toEqual([["ana"], ["ana"]]);
  expect([await listCloudIds("shifts"), await listCloudIds("orders")]).toEqual([[], ["dinner"]]);
});

test("without a network nobody is asked, and a profile without the right neither", () => {
  useSession.setState({ isOnline: false });
  // Not awaited: the refusal has to be there as soon as the call returns.
  deletionActions.deleteProfileWithRecords(luis);
  expect(getNotice()).toMatch(/^Sin conexión a internet/);
  // Luis sells and has no right to administer, though the account that is signed in is still the
  // owner's.
  useSession.setState({ isOnline: true, selectedProfile: luis });
  for (const ask of [
    () => deletionActions.deleteProfileWithRecords(ana),
    () => deletionActions.formatStore(corner),
    () => deletionActions.deleteStoreCompletely(corner),
    () => deletionActions.deleteAccountWithBackup(),
  ]) {
    ask();
    expect(getNotice()).toBe("Este perfil no tiene permiso para borrar esto.");
  }
  // The refusals come before the question, so no dialog was opened by any of the five calls.
  expect(useNotices.getState().confirmDialog).toBeNull();
});

test("an emptied store keeps its people, and what waited on the device for it doesn't come back", async () => {
  // Two kinds of waiting changes: a sale that was refused and stands in conflict, and a setting
  // that simply hasn't been sent. The first has to vanish with the store's data, the second has to
  // reach the cloud before the outbox is emptied.
  const waiting = createOutboxOperation({ storeId: "s1", entityType: "sale", operationType: "create" });
  const ratio = { catalogPhotoAspectRatio: "3:4" };
  const setting = { storeId: "s1", entityType: "settings", operationType: "update" } as const;
  const unsentSetting = createOutboxOperation({ ...setting, payload: { settings: ratio } });
  await putLocalDbRecords("outbox", [{ ...waiting, status: "conflict" }, unsentSetting]);
  // Starts at the two operations stored above and is read again at each update event. It can only
  // fall to 0 if the event is sent once the outbox is empty.
  let shownCount = 2;
  window.addEventListener(LOCAL_FIRST_UPDATED_EVENT, async () => {
    shownCount = (await listLocalDbRecords("outbox")).length;
  });
  // This device has never shown them.
  await cloud((account) => {
    account.set("suppliers", "p1", { storeId: "s1" });
    account.set("stock_movements", "m1", { storeId: "s1" });
  });
  // Gives both stores the same draft and the same saved cart, and keeps a reader for each. Read
  // after the formatting, s1 has nothing left and s2 still has its own, although the carts share
  // an id.
  const carts = ["s1", "s2"].map((storeId) => {
    saveCartDraft(`ana:${storeId}:luis`, { customerSearch: "Eva" });
    saveLocalSavedCarts(storeId, [{ id: "local-saved-cart-1", storeId } as never]);
    return () => [loadCartDraft(`ana:${storeId}:luis`)?.customerSearch, loadLocalSavedCarts(storeId).length];
  });
  deletionActions.formatStore(corner);
  await confirm();
  expect(getNotice()).toMatch(/^Tienda formateada/);
  expect(carts.map((read) => read())).toEqual([
    [undefined, 0],
    ["Eva", 1],
  ]);
  expect([await listCloudIds("sales"), getHeldIds("sales")]).toEqual([["v3"], ["v3"]]);
  expect([await listCloudIds("suppliers"), await listCloudIds("customers")]).toEqual([[], []]);
  expect(await cloud((account) => account.find("stock_movements", {}))).toEqual([]);
  // Formatting takes what the store has recorded, while the store itself and its profiles stay.
  expect([await listCloudIds("stores"), await listCloudIds("profiles")]).toEqual([
    ["s1", "s2"],
    ["ana", "luis"],
  ]);
  // The unsent setting arrived: the store's record in the cloud now carries the aspect ratio that
  // had only been in the outbox.
  expect(await cloud((account) => account.get("stores", "s1"))).toMatchObject(ratio);
  expect(await listLocalDbRecords("outbox")).toEqual([]);
  // Polled, because the listener reads the database on its own time after the event.
  await expect.poll(() => shownCount).toBe(0);
  expect(await listLocalDbRecords("sales")).toMatchObject([{ id: "v3" }]);
});

test("a refused deletion is told with its reason or its code, and leaves the device as it was", async () => {
  // Each switch fails one call only, so it is set again before every confirmation that should
  // fail.
  const { failNextCall } = switchesOf(backend);
  const functionName = "deleteOwnStoreData";
  const details = { reason: "store_deletion_in_progress" };
  // With a reason that is known, the notice explains it in words. The bare code below has none, so
  // there the notice shows functions/internal in brackets.
  await failNextCall({ functionName, status: "FAILED_PRECONDITION", details });
  await deletionActions.deleteStoreCompletely(hill);
  await confirm();
  expect(getNotice()).toMatch(/^Esta tienda ya se está eliminando/);
  await failNextCall({ functionName, status: "INTERNAL" });
  // The question is still open after the failure, so the same action is run a second time without
  // asking anew.
  await confirm();
  expect(getNotice()).toBe("No se pudo eliminar la tienda (functions/internal)");
  expect(getHeldIds("stores")).toEqual(["s1", "s2"]);
});

test("whoever deletes a branch stays in the open store, and goes on in another when that one goes", async () => {
  const loft = { id: "s3", name: "El Altillo" };
  // The third store isn't part of the common data, so it has to be added to the cloud and to the
  // page's list by hand.
  await cloud((account) => account.set("stores", "s3", loft));
  useCollections.setState({ stores: [...stores, loft] });
  await deletionActions.deleteStoreCompletely(loft);
  await confirm();
  expect(getNotice()).toBe("Tienda eliminada completamente");
  // The deleted store wasn't the open one, so neither the store nor the profile changes.
  expect(useSession.getState()).toMatchObject({ activeStoreId: "s1", selectedProfile: ana });

  await deletionActions.deleteStoreCompletely(corner);
  await confirm();
  // Now the open store goes. Only s2 is left to go on in, and Ana's profile belonged to s1, so
  // somebody has to be chosen again.
  expect(useSession.getState()).toMatchObject({ activeStoreId: "s2", selectedProfile: null });
  // v1 and v2 went with s1, and v3 stays because it was sold in s2.
  expect([await listCloudIds("stores"), getHeldIds("stores"), getHeldIds("sales")]).toEqual([["s2"], ["s2"], ["v3"]]);
  expect(await listLocalDbRecords("sales")).toMatchObject([{ id: "v3" }]);
});

test("before a store goes, it is said who of its people has a drawer open in another one", async () => {
  // An open turn with 80,000 in the drawer, which the question writes as $ 80.000. The pattern
  // below accepts any kind of space after the sign.
  const turn = { profileId: "luis", status: "open", baseAmount: 80_000, startTime: new Date().toISOString() };
  await cloud((account) => {
    // The permission and both shifts are written to the cloud alone. The page's copy of Luis has
    // no permissions, so the warning has to come from what the cloud says.
    account.update("profiles", "luis", { permissions: ["stores_manage_all"] });
    for (const { id: storeId } of stores) account.set("shifts", `turn-${storeId}`, { ...turn, storeId });
  });
  // Only asks and never confirms, so both stores are still there for the second question.
  const ask = async (store: typeof corner) => {
    await deletionActions.deleteStoreCompletely(store);
    return useNotices.getState().confirmDialog?.msg;
  };
  // Luis's profile goes with s1, and with it his way to close the drawer he has open in s2.
  expect(await ask(corner)).toMatch(
    /no se puede deshacer\. Luis tiene una caja abierta en La Loma con \$\s80\.000\. Después no podrá cerrarla\.$/,
  );
  // The other way round his profile stays in s1, where he can still close his drawer, so the
  // question ends without a warning.
  expect(await ask(hill)).toMatch(/no se puede deshacer\.$/);
});

test("an account goes from the cloud and the device, and its owner is signed out", async () => {
  deletionActions.deleteAccountWithBackup();
  expect(useNotices.getState().confirmDialog).toMatchObject({ waitSeconds: 10, keepOpenWhileRunning: true });
  // The first attempt fails in the cloud. The action answers false, and the owner must still be
  // signed in, since the second attempt needs that account.
  await switchesOf(backend).failNextCall({ functionName: "deleteOwnAccountData", status: "UNAVAILABLE" });
  expect(await confirm()).toBe(false);
  expect(getNotice()).toBe("No se pudo completar el borrado total (functions/unavailable)");
  expect(backendAuth.currentUser).not.toBeNull();

  // The switch is used up, so the same question now succeeds. Cloud, device and lists are empty
  // afterwards, and the sign-in is gone.
  expect(await confirm()).toBe(true);
  expect([await listCloudIds("stores"), await listCloudIds("sales")]).toEqual([[], []]);
  expect(await listLocalDbRecords("sales")).toEqual([]);
  expect(backendAuth.currentUser).toBeNull();
  expect(getHeldIds("stores")).toEqual([]);
});
