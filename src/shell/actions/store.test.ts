/*
 * Runs the store actions against a backend that it starts itself, with an in-memory IndexedDB and
 * only the catalog modules mocked. The backend's URL goes into the environment first, the modules
 * under test are loaded after it, and one owner signs in for the whole run. Before each test the
 * account state is reset, the cloud rows are written and the client's collections and session are
 * filled by hand. The tests can therefore compare what the device shows with what the cloud holds.
 */
import "fake-indexeddb/auto";
import { deleteApp } from "firebase/app";
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { afterAll, afterEach, beforeEach, expect, test, vi } from "vitest";
import { startBackend } from "../../../backend/startBackend";
import { withStore } from "../../../backend/testing/storeData";
import { getBusinessCapabilityPreset } from "../../admin/businessProfile/businessCapabilities";
import { readCatalogPublishSuppression } from "../../catalog/publish/signatureMemory";
import { storeDataCollections } from "../../core/rules/storeCollections";
import { normalizePromotionCampaigns } from "../../pos/promotions/promotionCampaigns";

// Their code is large, and tested where it stands.
const { republish } = vi.hoisted(() => ({ republish: vi.fn() }));
// Vitest lifts this call above the imports, so its factory can use `republish` only because
// `vi.hoisted` has made it earlier still.
vi.mock("../catalog/catalogPublication", () => ({
  publishStoreCatalog: vi.fn(),
  republishStoreCatalog: republish,
  republishCatalogPause: vi.fn(),
}));
vi.mock("../catalog/followCatalog", () => ({
  // Describes a catalog by nothing but its campaign names, so one campaign "Julio" gives "Julio"
  // and the last test can tell which save a stored description came from.
  describePresentCatalog: async ({ promotionCampaigns }: { promotionCampaigns: { name: string }[] }) => ({
    current: promotionCampaigns.map(({ name }) => name).join(),
  }),
}));

/**
 * Port 0 lets the system pick a free one, so the URL is known only once the backend has started.
 */
const backend = await startBackend({ port: 0 });
vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
/**
 * Loaded dynamically because static imports are evaluated before any statement here, which would
 * be before the URL above is set.
 */
const { firebaseApp } = await import("../../core/backend/firebaseApp");
const { backendAuth } = await import("../../core/backend/backendAuth");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { setProfileSelectorLocked } = await import("../account/profileLock");
const { useNotices } = await import("../services/notices");
const { useCollections } = await import("../state/collections");
const { setActiveTab, useNavigation } = await import("../state/navigation");
const { resetAccount } = await import("../state/resetAccount");
const { useSession } = await import("../state/session");
const { saveStorePromotionCampaigns } = await import("./promotionCampaigns");
const { saveVariableTypes } = await import("./saveVariableTypes");
const { applyBusinessProfile, onStoreDeleted, refreshActiveStore } = await import("./store");

const identity = JSON.stringify({ sub: "ana", email: "ana@quorvi.test", name: "Ana", email_verified: true });
const { user } = await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity));
const { uid } = user;
setAccountDataOwner(uid);
// The client goes first, so that it isn't left talking to a backend that has stopped.
afterAll(async () => {
  await deleteApp(firebaseApp);
  await backend.close();
});

const owner = { id: uid, uid, role: "master", storeId: "s1", name: "Ana" };
const ana = { id: "ana", storeId: "s1", name: "Ana", role: "master" } as const;
const readStore = () => withStore(backend, uid, (account) => account.get("stores", "s1"));

// In the cloud s2 has a profile but no record of its own, and the client starts without Luis.
// Later tests rely on both: the one to see profiles arrive, the other to get "missing".
beforeEach(async () => {
  resetAccount();
  await withStore(backend, uid, (account) => {
    account.set("stores", "s1", { name: "La Esquina" });
    account.set("profiles", "luis", { storeId: "s2", name: "Luis", role: "sales" });
  });
  useCollections.setState({ stores: [{ id: "s1" }, { id: "s2" }], users: [owner], profiles: [ana] });
  useSession.setState({
    authUser: { uid, email: null, displayName: null, isAnonymous: false },
    currentUserData: owner,
    activeStoreId: "s1",
    selectedProfile: ana,
    isOnline: true,
  });
});
// Puts `navigator.onLine` back, which two of the tests replace to play a device without a network.
afterEach(() => vi.restoreAllMocks());

test("nothing of a deleted store stays, and the next one opens with its own profiles, locked if it was", async () => {
  // These three are left out because they get their own rows in `beforeEach` and are checked by
  // themselves.
  const held = storeDataCollections.filter((name) => !["stores", "users", "profiles"].includes(name));
  // Only "kept" survives the deletion of s1: "own", which names no store, goes along with "gone".
  const rows = [{ id: "own" }, { id: "gone", storeId: "s1" }, { id: "kept", storeId: "s2" }];
  useCollections.setState(Object.fromEntries(held.map((name) => [name, rows])));
  setProfileSelectorLocked(uid, "s2");
  setActiveTab("admin");

  // s1 is the open store, so this also moves the session on to s2. Its profiles are still unknown
  // right afterwards, as their loading has only been started.
  onStoreDeleted("s2", "s1");
  const { stores, users, profiles, ...others } = useCollections.getState();
  expect([stores, users, profiles]).toEqual([[{ id: "s2" }], [owner], []]);
  for (const [name, kept] of Object.entries(others)) expect([name, kept]).toEqual([name, [rows[2]]]);
  expect(useNavigation.getState().activeTab).toBe("pos");
  expect(useSession.getState()).toMatchObject({
    activeStoreId: "s2",
    selectedProfile: null,
    profileLockActive: true,
    areProfilesKnown: false,
    currentUserData: { storeId: "s2", name: "Ana" },
  });

  // The action doesn't wait for the profiles, so the test has to poll until Luis has come from the
  // cloud.
  await expect.poll(() => useSession.getState().areProfilesKnown).toBe(true);
  expect(useCollections.getState().profiles).toMatchObject([{ id: "luis", storeId: "s2" }]);

  onStoreDeleted("", "s2");
  expect(useSession.getState()).toMatchObject({ activeStoreId: "", currentUserData: { storeId: "" } });
});

test("the open store's record is read anew when the cloud can be asked, and has it", async () => {
  expect(await refreshActiveStore()).toEqual({ status: "refreshed" });
  expect(useCollections.getState().stores[0]).toEqual({ id: "s1", name: "La Esquina" });
  // Without a network the answer is "skipped" before anything is asked; s2 below is asked for, and
  // has no record.
  useSession.setState({ isOnline: false });
  expect(await refreshActiveStore()).toEqual({ status: "skipped" });
  useSession.setState({ isOnline: true, activeStoreId: "s2" });
  expect(await refreshActiveStore()).toEqual({ status: "missing" });
});

test("a store is fitted to its business once, however often it is asked for, and not without a network", async () => {
  const profile = { businessType: "retail", capabilities: getBusinessCapabilityPreset() };
  const notices = () => useNotices.getState().recentNotices.map(({ msg }) => msg);
  // Both calls start before either has finished, and still only one notice may appear.
  await Promise.all([applyBusinessProfile(profile), applyBusinessProfile(profile)]);
  expect(notices()).toEqual(["Quorvi preparó la experiencia para tu negocio."]);
  // The time shown on the device has to be the very one that was written to the cloud.
  const { updatedAt } = useCollections.getState().stores[0] ?? {};
  expect(await readStore()).toMatchObject({ name: "La Esquina", updatedAt });

  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  await applyBusinessProfile(profile);
  expect(notices()[0]).toBe("Sin conexión a internet.");
});

test("kinds of variants are kept once each, also what a colleague has added, and the store's other devices are told", async () => {
  // "Sabor" is in the cloud only, as if another device had added it; the client's copy of s1
  // doesn't have it.
  await withStore(backend, uid, (account) => account.set("stores", "s1", { variableTypes: ["Sabor"] }));
  // Names are trimmed, blanks dropped and exact repeats left out. Case still counts, so "Talla"
  // and "talla" both stay and five entries become three.
  await saveVariableTypes([" Talla", "Color", "Talla ", "", "talla"]);
  const variableTypes = ["Talla", "Color", "talla"];
  expect(useCollections.getState().stores[0]).toMatchObject({ variableTypes });
  const localSync = { modules: { settings: { reason: "inventory-variable-types" } } };
  // The cloud's list is joined with the new one instead of being replaced, which leaves "Sabor" in
  // front.
  await expect.poll(readStore).toMatchObject({ variableTypes: ["Sabor", ...variableTypes], localSync });

  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  await expect(saveVariableTypes(["Aroma"])).rejects.toThrow("Sin conexión a internet.");
  // The refused save must leave no trace on the device either, so "Aroma" isn't in the list.
  expect(useCollections.getState().stores[0]).toMatchObject({ variableTypes });
});

test("campaigns that aren't for buyers yet are published when somebody wants that, not by themselves", async () => {
  useCollections.setState({ stores: [{ id: "s1", catalogEnabled: true }] });
  const save = (name: string, publishCatalog: boolean) =>
    saveStorePromotionCampaigns(normalizePromotionCampaigns([{ id: name, name }]), { publishCatalog, offersTitle: "" });
  // Saved without publishing, the campaigns are noted as held back under their description,
  // "Julio", and nothing is published.
  await save("Julio", false);
  expect(readCatalogPublishSuppression("s1")).toBe("Julio");
  expect(republish).not.toHaveBeenCalled();
  // Even when the publication that was asked for fails, the save itself goes through, and the note
  // moves from "Julio" to "Mayo".
  republish.mockRejectedValueOnce(new Error("offline"));
  await save("Mayo", true);
  await expect.poll(() => readCatalogPublishSuppression("s1")).toBe("Mayo");
  expect(republish).toHaveBeenCalledOnce();
});
