// @vitest-environment jsdom
import "fake-indexeddb/auto";
import type { DocumentReference, Query } from "firebase/firestore";
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";

/** The cloud: records by path. A path in `silent` is never answered, and for one in `broken` the line breaks once. */
const cloud = vi.hoisted(() => ({
  records: new Map<string, object>(),
  silent: new Set<string>(),
  broken: new Set<string>(),
}));

// Answers Firestore's reads from `cloud` and leaves the rest of the library as it is. Paths are
// shortened before they are looked up: `artifacts/QUORVI/accounts/ana/public/data/stores/centro`
// is found as `ana/stores/centro`.
vi.mock("firebase/firestore", async (original) => {
  const snapshotOf = (path: string) => ({
    id: path.split("/").at(-1),
    exists: () => cloud.records.has(path),
    data: () => cloud.records.get(path),
  });
  const answer = async <Answer,>(path: string, read: () => Answer) => {
    // `delete` asks and removes in one step, so the second question for the same path gets
    // through.
    if (cloud.broken.delete(path)) throw Object.assign(new Error("The client is offline."), { code: "unavailable" });
    // This promise never settles, so the code under test gets on only by its own time limit.
    return cloud.silent.has(path) ? new Promise<Answer>(() => {}) : read();
  };
  const getDoc = ({ path }: DocumentReference) => answer(shorten(path), () => snapshotOf(shorten(path)));
  return {
    ...(await original<object>()),
    getDoc,
    getDocFromServer: getDoc,
    // Which profiles belong to which store is the cloud's matter: here all do.
    query: (collection: Query) => collection,
    // A list is every record below the path, and the added slash keeps out names that merely begin
    // alike. Silencing `ana/stores` silences the list alone: a single store is asked for under its
    // own path and needs its own entry.
    getDocs: ({ path }: { path: string }) =>
      answer(shorten(path), () => ({
        docs: [...cloud.records.keys()].filter((key) => key.startsWith(`${shorten(path)}/`)).map(snapshotOf),
        metadata: { fromCache: false },
      })),
    // Writes succeed and leave no trace, so the records change only where a test changes them.
    setDoc: async () => {},
  };
  function shorten(path: string) {
    return path.replace("artifacts/QUORVI/accounts/", "").replace("public/data/", "");
  }
});

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));

const { useBoot } = await import("./useBoot");
const { useBootRecord } = await import("./currentBootState");
const { useSession } = await import("../state/session");
const { mergeRowsIntoState, useCollections } = await import("../state/collections");
const { clearLocalBootState, readLocalBootState } = await import("../../local-first/localBootState");
const { getLocalDbRecord } = await import("../../local-first/localDatabase");
const { cacheStoreSnapshot } = await import("../../local-first/storeSnapshots");
const { rememberLastStore } = await import("./lastStore");
const { checkCredential } = await import("../../admin/team/profileCredential");
const { openProfile } = await import("../actions/openProfile");
const { updateStoreInState } = await import("../actions/record");

const show = prepareTestPage();

function Shell() {
  useBoot();
  useBootRecord();
  return null;
}

const session = () => useSession.getState();
const change = (next: Partial<ReturnType<typeof session>>) => act(() => useSession.setState(next));

/**
 * Each call makes a new `authUser` object, so a run begins even for the same person. It also puts
 * the device online, so a test that wants no network has to say so afterwards.
 */
function signIn(uid: string): void {
  change({ authUser: { uid, email: null, displayName: null, isAnonymous: false }, authLoading: false, isOnline: true });
}

/** By default until the cloud has answered, or has been waited for long enough. The device's database rests then too. */
async function settle(seconds = 60): Promise<void> {
  // Goes second by second because the database doesn't run on the fake clock. `setImmediate` isn't
  // faked and gives it a real turn after each step; in one leap of 60 seconds, time limits could
  // run out before it had answered once.
  for (let second = 0; second < seconds; second++) {
    await act(async () => {
      await vi.advanceTimersByTimeAsync(1_000);
      await new Promise(setImmediate);
    });
  }
}

async function start(uid = "ana"): Promise<void> {
  signIn(uid);
  await settle();
}

const USER = "ana/users/ana";
const STORES = ["ana/stores/centro", "ana/stores/norte"];
const PROFILE = "ana/profiles/caja";

function fillAccount(uid = "ana"): void {
  cloud.records.set(`${uid}/users/${uid}`, { uid, role: "master", storeId: "centro", name: uid });
  for (const id of ["centro", "norte"]) cloud.records.set(`${uid}/stores/${id}`, { name: `${id} de ${uid}` });
  cloud.records.set(`${uid}/profiles/caja`, { storeId: "centro", name: "Caja", role: "sales" });
}

beforeEach(async () => {
  await clearLocalBootState("ana");
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  localStorage.clear();
  cloud.records.clear();
  cloud.silent.clear();
  fillAccount();
  show(<Shell />);
  // Signs out whoever the last test left behind. `boot` closes the account only when `authLoading`
  // is false too, and that empties `bootedUid`, which lives in the module and would otherwise make
  // the next sign-in look like a return to an open account.
  change({ authUser: null, authLoading: false });
});

test("what the cloud still answers about one account doesn't show in the next", async () => {
  fillAccount("eva");
  // It ends long after the next account's.
  cloud.silent.add("ana/stores");
  signIn("ana");
  // Without a record the run doesn't wait for an idle page, so after two seconds it is already
  // waiting for the cloud. When eva signs in it is no longer current, and `isNeeded` drops
  // whatever it comes back with.
  await settle(2);
  await start("eva");
  expect(session().currentUserData?.uid).toBe("eva");
  expect(useCollections.getState().stores.map(({ name }) => name)).toEqual(["centro de eva", "norte de eva"]);
});

// With no record on the device, the source ends as `remote` or `error`, depending on whether the
// answers settle who the user is. A row without `storeId` expects `undefined`, while the last one
// expects an empty string: there the user is known and only the store is gone.
test.each([
  { cloudHas: "everything", source: "remote", storeId: "centro" },
  { cloudHas: "stores without a user record", without: [USER], source: "remote", storeId: "centro" },
  { cloudHas: "nothing", without: [USER, ...STORES, PROFILE], source: "remote", setUp: true },
  { cloudHas: "a line that breaks at the first question", broken: [USER], source: "remote", storeId: "centro" },
  { cloudHas: "no answer about the user", silent: [USER], source: "error" },
  { cloudHas: "no answer about a user without stores", silent: [USER], without: STORES, source: "error" },
  { cloudHas: "no answer about the stores", silent: ["ana/stores", ...STORES], source: "error" },
  { cloudHas: "no store of the user's any more", without: STORES, source: "remote", storeId: "" },
])(
  "on a new device, with $cloudHas",
  async ({ without = [], silent = [], broken = [], source, storeId, setUp = false }) => {
    for (const path of without) cloud.records.delete(path);
    for (const path of broken) cloud.broken.add(path);
    for (const path of silent) cloud.silent.add(path);
    await start();
    expect(session().localBootStatus.source).toBe(source);
    expect(session().needsBusinessSetup).toBe(setUp);
    expect(session().currentUserData?.storeId).toBe(storeId);
  },
);

test("whose first questions got lost on a new device comes into the store by itself once the cloud answers", async () => {
  cloud.silent.add(USER);
  await start();
  expect(session().localBootStatus.source).toBe("error");
  // Nothing in the session changes here, so no new run begins. The first one is still asking,
  // because `readUntilDone` goes on for as long as the source is `error`.
  cloud.silent.clear();
  await settle();
  expect(session()).toMatchObject({ localBootStatus: { source: "remote" }, activeStoreId: "centro" });
});

test("only an answer of the cloud says that a store has no profiles", async () => {
  cloud.records.delete(PROFILE);
  cloud.silent.add("ana/profiles");
  await start();
  expect(session()).toMatchObject({ activeStoreId: "centro", areProfilesKnown: false });
  cloud.silent.clear();
  await reconnect();
  expect(session().areProfilesKnown).toBe(true);
  // Somebody may be typing the name of the first one.
  cloud.silent.add("ana/profiles");
  // This time the silence follows an answer. It must not turn what is known back into unknown.
  await reconnect();
  expect(session().areProfilesKnown).toBe(true);
});

test("who has left the team can't be chosen any more once the cloud has answered", async () => {
  cloud.records.set("ana/profiles/luis", { storeId: "centro", name: "Luis", role: "sales" });
  await start();
  // The device still remembers `caja` from the first start, so the cloud's list has to replace the
  // stored one: merging the two would bring the profile back.
  cloud.records.delete(PROFILE);
  await reconnect();
  expect(useCollections.getState().profiles.map(({ id }) => id)).toEqual(["luis"]);
});

test("the time of the cloud's last answer outlives later changes and starts without it", async () => {
  await start();
  const { lastSyncedAt } = session().localBootStatus;
  expect(lastSyncedAt).not.toBe("");
  act(() => mergeRowsIntoState("stores", [{ id: "centro", name: "El Faro", updatedAt: "2026" }]));
  await settle();
  expect(await readLocalBootState("ana")).toMatchObject({
    activeStore: { name: "El Faro" },
    lastRemoteSyncAt: lastSyncedAt,
  });
  // A silent user makes the reading count as failed, and the time is then taken from the record.
  // The fake clock has moved on by more than a minute since, so a time made anew would not be
  // equal.
  cloud.silent.add(USER);
  change({ authUser: null });
  await start();
  expect(session().localBootStatus).toMatchObject({ source: "local-stale", lastSyncedAt });
  expect(await readLocalBootState("ana")).toMatchObject({ lastRemoteSyncAt: lastSyncedAt });
});

test("what was chosen for the store without a network still holds at the next start", async () => {
  await start();
  change({ isOnline: false });
  await settle();
  act(() => updateStoreInState("centro", (store) => ({ ...store, catalogPhotoAspectRatio: "3:4" })));
  await settle();
  // The next start begins from this record, so it is enough to look at it here.
  expect(await readLocalBootState("ana")).toMatchObject({ activeStore: { catalogPhotoAspectRatio: "3:4" } });
});

test("what is changed in the store while the cloud is still asked for it stays when there is no answer", async () => {
  await start();
  for (const path of ["ana/stores", ...STORES]) cloud.silent.add(path);
  change({ isOnline: false });
  change({ isOnline: true });
  // Five seconds bring the run past the idle page and into its wait for the stores. The change
  // therefore falls between the record that the run began with, which has the old name, and the
  // failed answer. Showing that record again would undo it.
  await settle(5);
  act(() => updateStoreInState("centro", (store) => ({ ...store, name: "El Faro" })));
  await settle();
  expect(session().localBootStatus.source).toBe("local-stale");
  expect(useCollections.getState().stores.map(({ name }) => name)).toContain("El Faro");
});

/**
 * The two changes need an `act` each, so that the hook sees both values. Set together, `isOnline`
 * would be true before and after, and no run would begin. The account stays open throughout, so
 * this is a new run but not a new start.
 */
async function reconnect(): Promise<void> {
  change({ isOnline: false });
  change({ isOnline: true });
  await settle();
}

test("when the network returns, the open store and its lock stay, also on a device without room", async () => {
  await start();
  // From here on `localStorage` takes nothing. The next run has to build its record from the state
  // in memory, which it does because `ana` is still the booted account.
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("No room", "QuotaExceededError");
  });
  change({ activeStoreId: "norte", profileLockActive: true, selectedProfile: null, trustedProfileId: "" });
  await reconnect();
  expect(session()).toMatchObject({ activeStoreId: "norte", profileLockActive: true, selectedProfile: null });
});

test("whoever is choosing a profile while the network comes and goes can still return to their own", async () => {
  await start();
  const choosing = { selectedProfile: null, trustedProfileId: "caja", profileLockActive: true };
  change(choosing);
  await reconnect();
  expect(session()).toMatchObject(choosing);
});

const chosen = () => [session().selectedProfile?.id, session().trustedProfileId, session().profileLockActive];
/**
 * No profile chosen, nobody trusted from before, and the lock up.
 */
const unknown = [undefined, "", true];
/**
 * Changes the cloud only. The device learns of it with the next answer it gets.
 */
const askAtStart = () => cloud.records.set("ana/stores/centro", { name: "centro", requireProfileSelection: true });
const choose = () => act(() => openProfile({ id: "caja", storeId: "centro", name: "Caja", role: "sales" }));

test("a store that asks at each start who is there trusts nobody from before it, also without a network", async () => {
  askAtStart();
  await start();
  expect(chosen()).toEqual(unknown);
  choose();
  await settle();
  for (const isOnline of [true, false]) {
    change({ authUser: null });
    signIn("ana");
    // Comes after `signIn`, which always puts the device online. In the second round this ends the
    // online run that has just begun, and the lock has to come from the device's own record.
    change({ isOnline });
    await settle();
    expect(chosen()).toEqual(unknown);
    choose();
    await reconnect();
    expect(chosen()).toEqual(["caja", "caja", false]);
  }
});

test("a device that hears only at its start that the store asks now does so, and an open counter goes on", async () => {
  await start();
  choose();
  await settle();
  change({ authUser: null });
  await start();
  expect(chosen()).toEqual(["caja", "caja", false]);
  askAtStart();
  // The answer says that the store asks now, but the first answer of this start has already set
  // `isStarting` to false, so the open counter isn't locked.
  await reconnect();
  expect(chosen()).toEqual(["caja", "caja", false]);
  change({ authUser: null });
  // Brings the device back to a store that doesn't ask. The start after it still opens from a
  // record that does, so a profile has to be chosen once more before the last start can find a
  // trusted one.
  cloud.records.set("ana/stores/centro", { name: "centro" });
  await start();
  choose();
  await settle();
  change({ authUser: null });
  askAtStart();
  // The record lets `caja` in at first. The cloud's answer is applied before `isStarting` is set
  // to false, so it still counts as part of the start and puts up the lock.
  await start();
  expect(chosen()).toEqual(unknown);
});

test("whoever sells since a start without a network goes on once the cloud says that the store asks now", async () => {
  await start();
  choose();
  await settle();
  change({ authUser: null });
  signIn("ana");
  // A run without a network that has a record ends the start at once. The answer that comes with
  // the reconnection is then too late to lock anybody out.
  change({ isOnline: false });
  await settle();
  askAtStart();
  await reconnect();
  expect(chosen()).toEqual(["caja", "caja", false]);
});

test("a store that only this device still has stays, with the sales that nobody else knows", async () => {
  await start();
  // The cloud does answer, but with nothing at all. On a new device the same answer leads to the
  // setup of a business; here the record keeps the store open.
  cloud.records.clear();
  await reconnect();
  expect(session()).toMatchObject({ activeStoreId: "centro", needsBusinessSetup: false });
  expect(useCollections.getState().stores.map(({ id }) => id)).toContain("centro");
});

test.each([
  { who: "somebody who worked here before", uid: "ana", role: "sales", storeId: "centro", source: "local" },
  { who: "somebody who never did", uid: "sara", source: "offline-miss" },
  { who: "somebody of whom only the store's name is left", uid: "sara", remembered: "centro", source: "offline-miss" },
])("without a network $who opens no more than their own store, in their own role", async (person) => {
  cloud.records.set(USER, { uid: "ana", role: "sales", storeId: "centro", name: "Ana" });
  await start("ana");
  // Puts the store's snapshot on the device, where it isn't tied to a person. For `sara` it is
  // within reach, yet without a boot record of her own it must not open.
  await cacheStoreSnapshot("centro", { name: "centro de ana" });
  change({ authUser: null });
  const { uid, role, storeId = "", remembered, source } = person;
  if (remembered) rememberLastStore(uid, remembered);
  // User and network change in one update. `signIn` would go online first, and a run could ask the
  // cloud before the network was gone.
  change({ authUser: { uid, email: null, displayName: null, isAnonymous: false }, isOnline: false });
  await settle();
  expect(session()).toMatchObject({ activeStoreId: storeId, localBootStatus: { source } });
  expect(session().currentUserData?.role).toBe(role);
  expect(useCollections.getState().stores.some(({ id }) => id === "centro")).toBe(storeId === "centro");
});

test("a PIN that the cloud still holds in the clear stays on the device as a hash, which it opens", async () => {
  cloud.records.set(PROFILE, { storeId: "centro", name: "Caja", role: "sales", pin: "4321" });
  await start();
  // The hash takes real time to make, which the fake clock doesn't give it, and `expect.poll` has
  // to wait between its attempts.
  vi.useRealTimers();
  const readProfiles = async () => (await readLocalBootState("ana"))?.profiles;
  await expect.poll(readProfiles).toHaveLength(1);
  const [profile] = (await readProfiles()) ?? [];
  // Looks in both places where the device keeps the record. `"pin"` with its quotes doesn't match
  // `"pinHash"`, and `4321` is found under whatever name it is kept.
  const kept = JSON.stringify([localStorage, await getLocalDbRecord("appMeta", "boot:ana")]);
  expect(kept).not.toMatch(/"pin"|4321/);
  // `toEqual` would also fail on a `nextPinHash`, so the stored hash not only opens the profile
  // but needn't be made again.
  expect(await checkCredential(profile ?? {}, "4321")).toEqual({ isCorrect: true });
});
