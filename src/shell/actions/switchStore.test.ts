/*
 * Checks who gets into another store of the account, and as whom, with the real client state and a
 * replaced Firestore query. The device starts in s1 as the owner's, shared by Ana and Luis, and s2
 * has no known profiles until a test adds some. Where profiles are known the change happens at
 * once; otherwise the store is opened only after the cloud has answered, so those tests poll for
 * the notice.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { TeamProfile } from "../../core/rules/profiles";
import { isProfileSelectorLocked } from "../account/profileLock";
import { setNotification, useNotices } from "../services/notices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getEffectiveProfile } from "../state/storeViews";
import { switchActiveStore } from "./switchStore";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
const getDocs = vi.hoisted(() => vi.fn());
// Everything but `getDocs` stays real, so each test decides only what the query for profiles
// answers.
vi.mock("firebase/firestore", async (load) => ({ ...(await load<object>()), getDocs }));

const ana: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true };
const luis: TeamProfile = { id: "luis", storeId: "s1", name: "Luis", role: "sales", permissions: ["profiles_manage"] };

/** The owner's own device, which others use too. */
beforeEach(() => {
  localStorage.clear();
  setNotification(null);
  // Never settles, so unless a test gives an answer, profiles stay on their way and nothing
  // changes behind its back.
  getDocs.mockReturnValue(new Promise(() => {}));
  setAccountDataOwner("owner");
  useCollections.setState({ stores: [{ id: "s1" }, { id: "s2", name: "Panadería Norte" }], profiles: [ana, luis] });
  useSession.setState({
    ...useSession.getInitialState(),
    authUser: { uid: "owner", email: null, displayName: null, isAnonymous: false },
    currentUserData: { id: "owner", uid: "owner", role: "master", storeId: "s1", name: "Ana" },
    activeStoreId: "s1",
    isOnline: true,
  });
});

/**
 * Undefined means that nobody has been chosen yet.
 */
const roleNow = () => getEffectiveProfile(useSession.getState(), useCollections.getState())?.role;

test.each([
  { who: "an administrator works on as one", profile: ana, role: "master" },
  { who: "a cashier has to say who is there", profile: luis, role: undefined },
])("in the account's next store $who", ({ profile, role }) => {
  useSession.setState({ selectedProfile: profile });
  // Rosa is there so that the device knows a profile of s2 and the change needs no answer from the
  // cloud.
  useCollections.setState({ profiles: [ana, luis, { ...ana, id: "rosa", storeId: "s2" }] });
  expect(switchActiveStore({ id: "s2" })).toBe(true);
  expect([useSession.getState().activeStoreId, roleNow()]).toEqual(["s2", role]);
  expect(isProfileSelectorLocked("owner", "s2")).toBe(role === undefined);
});

test("a cashier who has no profile in the next store goes back to their own, and has to say there who they are", () => {
  useSession.setState({ selectedProfile: luis });
  useCollections.setState({ profiles: [ana, luis, { ...ana, id: "rosa", storeId: "s2" }] });
  // The first step locks s2 because a cashier came in; the second carries that lock back to s1
  // instead of making Luis an administrator there.
  for (const id of ["s2", "s1"]) expect(switchActiveStore({ id })).toBe(true);
  expect([useSession.getState().activeStoreId, roleNow()]).toEqual(["s1", undefined]);
  expect(isProfileSelectorLocked("owner", "s1")).toBe(true);
});

/**
 * Imitates the parts of a Firestore snapshot needed here. `fromCache` is what tells an empty store
 * from a line that reaches nobody.
 */
const answerWith = (profiles: TeamProfile[], fromCache: boolean) => ({
  docs: profiles.map(({ id, ...profile }) => ({ id, data: () => profile })),
  size: profiles.length,
  metadata: { fromCache },
});
const rosa: TeamProfile = { id: "rosa", storeId: "s2", name: "Rosa", role: "master" };

// The second case answers with an empty list from the cache, which must not pass for a store
// without profiles.
test.each([
  { line: "there is no network", isOnline: false, answer: undefined, opens: false },
  { line: "the line reaches nobody", isOnline: true, answer: answerWith([], true), opens: false },
  { line: "the cloud answers", isOnline: true, answer: answerWith([rosa], false), opens: true },
])("a cashier opens a store whose profiles the device doesn't know, where $line: $opens", async (attempt) => {
  const { isOnline, answer, opens } = attempt;
  useSession.setState({ selectedProfile: luis, isOnline });
  getDocs.mockResolvedValue(answer);
  // True only says that the opening has begun: in the second case the store stays s1 all the same.
  expect(switchActiveStore({ id: "s2" })).toBe(isOnline);
  // Until the cloud has answered, the open store and the chosen profile are left as they were.
  expect(useSession.getState()).toMatchObject({ activeStoreId: "s1", selectedProfile: luis });
  const told = opens
    ? /^Perfil bloqueado/
    : "Sin conexión: este dispositivo aún no conoce los perfiles de Panadería Norte.";
  await expect.poll(() => useNotices.getState().notification?.msg).toMatch(told);
  expect(useSession.getState().activeStoreId).toBe(opens ? "s2" : "s1");
  expect(isProfileSelectorLocked("owner", "s2")).toBe(opens);
});

test("nobody gets from a locked store into one without profiles, where the first to come is the administrator", async () => {
  useSession.setState({ profileLockActive: true });
  // This time the empty answer comes from the server, so it is known that s2 has no profiles, and
  // the lock is what forbids the change.
  getDocs.mockResolvedValue(answerWith([], false));
  switchActiveStore({ id: "s2" });
  await expect.poll(() => useNotices.getState().notification?.msg).toMatch(/aún no tiene perfiles/);
  expect(useSession.getState()).toMatchObject({ activeStoreId: "s1", profileLockActive: true });
});

// No profile is chosen and nothing is locked, so the owner counts as administrator in s2 as well
// and no profiles have to be known.
test("an owner who works alone opens the branch without a network, where nobody is asked for", () => {
  useSession.setState({ isOnline: false });
  expect(switchActiveStore({ id: "s2" })).toBe(true);
  expect(roleNow()).toBe("master");
});

test("on a device that the store let in, who may not change the store reads whom to ask", () => {
  // The uid is not the owner's and no invite is open, so the refusal comes before any question
  // about profiles.
  useSession.setState({ authUser: { uid: "guest", email: null, displayName: null, isAnonymous: true } });
  expect(switchActiveStore({ id: "s2" })).toBe(false);
  expect(useSession.getState().activeStoreId).toBe("s1");
  expect(useNotices.getState().notification?.msg).toMatch(/todas las tiendas\. Pídeselo a un administrador\.$/);
});
