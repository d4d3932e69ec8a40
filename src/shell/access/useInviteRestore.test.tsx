/*
 * Starts an invited device under a fake clock and checks which store and profile it ends up in,
 * depending on what the cloud says and when. A session lies in storage before each test; a case
 * then replaces methods of `profileInviteClient` with chosen answers and moves time on. The hook
 * carries stored session and answer into the session, invite and collection stores, where the
 * expectations look. Cases about a PIN call `submitInviteCredential`, which needs the credential
 * step filled in beforehand.
 */
import { act, useLayoutEffect } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { PROFILE_CLOSED } from "../../core/rules/deviceRequests";
import type { TeamProfile } from "../../core/rules/profiles";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { isProfileSelectorLocked, setProfileSelectorLocked } from "../account/profileLock";
import { findTrustedProfile, openProfile } from "../actions/openProfile";
import { setNotification, useNotices } from "../services/notices";
import { isCloudSessionReady } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { emptyCredentialStep, useInvite } from "../state/invite";
import { resetAccount } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";
import { submitInviteCredential } from "./invitedSession";
import { getInviteIdFromUrl, showInviteInAddress } from "./inviteLinks";
import { profileInviteClient } from "./profileInviteClient";
import { readProfileInviteSession, saveProfileInviteSession } from "./profileInviteSession";
import { useInviteRestore } from "./useInviteRestore";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("firebase/auth", async (load) => ({
  ...(await load<object>()),
  signInAnonymously: async () => {},
  signOut: vi.fn(async () => {}),
}));
vi.mock("firebase/firestore", async (load) => ({
  ...(await load<object>()),
  getDoc: async () => undefined,
  // Never delivers a snapshot, so the watch on the store's record asks nothing here, and repeated
  // questions have to come from elsewhere in the hook.
  onSnapshot: () => () => {},
}));
vi.mock("../../core/backend/accountPaths", () => ({ ownerDoc: () => ({}) }));

const show = prepareTestPage();
const luis = { id: "luis", storeId: "s1", name: "Luis", role: "sales" } as const;

function Device() {
  useInviteRestore();
  return null;
}

/** The answer comes between the first drawing and what follows it. */
function AskingDevice() {
  useInviteRestore();
  // Layout effects run before the hook's passive ones. Those still hold the empty `inviteId` of
  // the first drawing, so only their look at `isInviteMode()` keeps them from removing the new
  // invitation from the address.
  useLayoutEffect(() => {
    useInvite.setState({ inviteId: "i2" });
    showInviteInAddress("i2");
  }, []);
  return null;
}

const agree = async () => ({ profile: luis });
/**
 * Counts as withdrawn access, so `leaveStore` clears the stored session, and `open` then finds
 * nothing to show, even after the limit.
 */
const refuse = () => Promise.reject(Object.assign(new Error("Acceso revocado"), { code: "permission-denied" }));
/**
 * Carries no code, so it is neither a passing failure to retry after 1.5 seconds nor a refusal.
 * The question ends at once, and its `finally` opens the remembered store.
 */
const fail = () => Promise.reject(new Error("internal"));
const never = () => new Promise<never>(() => {});

const phone = { uid: "phone", email: null, displayName: null, isAnonymous: true };

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  sessionStorage.clear();
  useSession.setState({
    ...useSession.getInitialState(),
    authLoading: false,
    authUser: phone,
  });
  saveProfileInviteSession({ inviteId: "i1", ownerUid: "ana", storeId: "s1", profileId: "luis", profile: luis });
  useInvite.setState({ inviteId: "i1" });
});

test.each([
  { line: "the cloud agrees", answer: agree, atOnce: true, later: true },
  { line: "the owner has put it out", answer: refuse, atOnce: false, later: false },
  { line: "the cloud fails", answer: fail, atOnce: true, later: true },
  { line: "no answer comes", answer: never, atOnce: false, later: true },
  { line: "there is no network", isOnline: false, answer: never, atOnce: true, later: true },
])("a device of the staff starts where $line", async ({ answer, isOnline = true, atOnce, later }) => {
  vi.spyOn(profileInviteClient, "restoreSession").mockImplementation(answer as never);
  useSession.setState({ isOnline });
  const isStoreOpen = () => useSession.getState().selectedProfile?.name === "Luis";
  show(<Device />);
  // The checks at 100 and 2,100 milliseconds lie on either side of the 1,500 that the hook waits.
  // A silent cloud therefore gives a closed store at the first and an open one at the second.
  await act(() => vi.advanceTimersByTimeAsync(100));
  expect(isStoreOpen()).toBe(atOnce);
  await act(() => vi.advanceTimersByTimeAsync(2_000));
  expect(isStoreOpen()).toBe(later);
});

test("a profile that has another PIN is asked for it, once, and the store stays on the device", async () => {
  setNotification(null);
  const told: string[] = [];
  const stop = useNotices.subscribe(({ notification }) => notification && told.push(String(notification.msg)));
  const closed = Object.assign(new Error(), { code: "functions/aborted", details: { code: PROFILE_CLOSED } });
  const restore = vi.spyOn(profileInviteClient, "restoreSession").mockRejectedValue(closed);
  show(<Device />);
  // Covers the first question and the repeats at 30, 60 and 90 seconds. All meet the same refusal,
  // but the first one locks the profile, and `askForPin` tells nothing more while the lock is
  // there.
  await act(() => vi.advanceTimersByTimeAsync(100_000));
  stop();
  expect(restore.mock.calls.length).toBeGreaterThan(1);
  expect(told).toEqual(["La clave de Luis cambió. Ingresa la nueva para continuar."]);
  expect(useSession.getState()).toMatchObject({ activeStoreId: "s1", selectedProfile: null, profileLockActive: true });
  expect(findTrustedProfile()).toBeUndefined();

  vi.spyOn(profileInviteClient, "verifyCredential").mockResolvedValue(answerFor(luis));
  useInvite.setState({ credentialStep: { ...emptyCredentialStep, profile: luis, credential: "2468" } });
  await act(submitInviteCredential);
  expect(useSession.getState()).toMatchObject({ selectedProfile: { id: "luis" }, profileLockActive: false });
});

test("the store's own device whose open profile was deleted stays, and offers those that are left", async () => {
  const eva = { ...luis, id: "eva", name: "Eva" };
  const deleted = { code: "functions/aborted", details: { code: PROFILE_CLOSED, isDeleted: true } };
  vi.spyOn(profileInviteClient, "restoreSession").mockRejectedValue(Object.assign(new Error(), deleted));
  vi.spyOn(profileInviteClient, "resolve").mockResolvedValue({ ok: true, approved: true, deviceStatus: "approved" });
  const list = vi.spyOn(profileInviteClient, "listProfiles").mockResolvedValue({ profiles: [eva] });
  show(<Device />);
  await act(() => vi.advanceTimersByTimeAsync(100));
  expect(useNotices.getState().notification?.msg).toMatch(/^Perfil bloqueado/);
  await act(() => vi.advanceTimersByTimeAsync(100_000));
  expect(useSession.getState()).toMatchObject({ activeStoreId: "s1", selectedProfile: null, profileLockActive: true });
  expect(useInvite.getState().access).toMatchObject({ profiles: [eva], invite: { deviceStatus: "approved" } });
  // The first refusal finds Luis still in the device's list and fetches it anew. Afterwards the
  // list holds only Eva, so the later refusals fetch nothing.
  expect(list).toHaveBeenCalledTimes(1);
});

test("a device that starts behind a router without internet sends what it sold once the cloud answers", async () => {
  const restore = vi.spyOn(profileInviteClient, "restoreSession");
  // A passing failure: the hook asks again after 1.5 seconds, then ends this round and opens the
  // remembered store, which is usable but not yet confirmed by the cloud.
  restore.mockRejectedValue(Object.assign(new Error("unavailable"), { code: "functions/unavailable" }));
  show(<Device />);
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect([useSession.getState().selectedProfile?.id, isCloudSessionReady()]).toEqual(["luis", false]);
  // The rule to ask who is there arrives while Luis is already working. It waits for the next
  // start, so he stays selected.
  const asksNow = { id: "s1", requireProfileSelection: true };
  restore.mockResolvedValue({ profile: luis, store: asksNow } as never);
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect([useSession.getState().selectedProfile?.id, isCloudSessionReady()]).toEqual(["luis", true]);
  const { length: asked } = restore.mock.calls;
  await act(() => vi.advanceTimersByTimeAsync(120_000));
  expect(restore.mock.calls).toHaveLength(asked);
});

test("of two windows that ask at the same time, the slower one learns the profile's new rights too", async () => {
  let permissions = ["orders", "finances"];
  vi.spyOn(profileInviteClient, "restoreSession").mockImplementation(async () => {
    // The rights are fixed when the question is asked. The first answer, due at 50 milliseconds,
    // thus still has the finances. The save at 20 gives the stored session another `savedAt`, so
    // the hook drops that answer and asks again, and the one at 100 has only the orders.
    const profile = { ...luis, permissions };
    await new Promise((resolve) => setTimeout(resolve, 50));
    return { profile };
  });
  show(<Device />);
  await act(() => vi.advanceTimersByTimeAsync(20));
  permissions = ["orders"];
  saveProfileInviteSession({ ...readProfileInviteSession() });
  await act(() => vi.advanceTimersByTimeAsync(1_000));
  expect([useSession.getState().selectedProfile?.permissions, isCloudSessionReady()]).toEqual([["orders"], true]);
});

const everywhere = { ...luis, permissions: ["orders", "stores_manage_all"] };
const home = { id: "s1", name: "La Esquina" };
const branch = { id: "s2", name: "Panadería Norte", cashierMode: true };
const eva = { ...luis, id: "eva", name: "Eva" };
/**
 * The cloud answers with the home store s1 even to a device in a branch. Whether the device stays
 * in the branch is worked out locally, from this answer and the stored session.
 */
const answerFor = (profile: TeamProfile) => {
  const profiles = [profile, { ...luis, id: "ana" }];
  return { inviteId: "i1", ownerUid: "ana", storeId: "s1", store: home, profile, profiles };
};

/** Luis went to the branch yesterday, on a device that the first store has let in. */
function leaveInBranch(store: StoreRecord = branch) {
  const place = { inviteId: "i1", ownerUid: "ana", storeId: "s2", homeStoreId: "s1" };
  saveProfileInviteSession({ ...place, profileId: "luis", profile: { ...everywhere, storeId: "s2" }, store });
}

/**
 * Gathers the places that have to agree on the store: the active one, the profile's and the stored
 * session's. The home store comes last and stays s1 wherever the person goes.
 */
const getOpenPlace = () => {
  const session = useSession.getState();
  const { storeId, homeStoreId } = readProfileInviteSession() ?? {};
  return [getActiveStore(session, useCollections.getState()), session.selectedProfile?.storeId, storeId, homeStoreId];
};

// A lost right and an archived branch both lead back to s1, but only the lost right is announced.
// The default pattern matches just the empty text, so an unexpected notice fails the case.
test.each([
  { who: "who works in all stores goes on", profile: everywhere, store: branch, at: branch },
  { who: "who has lost that right goes home", profile: luis, store: branch, at: home, told: /acceso a otras tiendas/ },
  { who: "whose branch was archived goes home", profile: everywhere, store: { ...branch, archived: true }, at: home },
])("at the next start in a branch, somebody $who", async ({ profile, store, at, told = /^$/ }) => {
  leaveInBranch(store);
  setNotification(null);
  vi.spyOn(profileInviteClient, "restoreSession").mockResolvedValue(answerFor(profile));
  show(<Device />);
  await act(() => vi.advanceTimersByTimeAsync(100));
  expect(getOpenPlace()).toEqual([{ ...at, storeId: at.id }, at.id, at.id, "s1"]);
  expect(isCloudSessionReady()).toBe(true);
  expect(useCollections.getState().stores).toContainEqual(expect.objectContaining(home));
  expect(useNotices.getState().notification?.msg ?? "").toMatch(told);
});

test("a window stays in its store while another one of the same device is in the branch, also after a reload", async () => {
  vi.spyOn(profileInviteClient, "restoreSession").mockResolvedValue(answerFor(everywhere));
  show(<Device />);
  await act(() => vi.advanceTimersByTimeAsync(100));
  leaveInBranch();
  // Each change of `isOnline` runs the restore again, first from what the device remembers, then
  // with the cloud's answer. Neither may pull this window into the branch that the other one has
  // saved.
  for (const isOnline of [false, true]) {
    await act(async () => useSession.setState({ isOnline }));
    await act(() => vi.advanceTimersByTimeAsync(100));
    expect(useSession.getState()).toMatchObject({ activeStoreId: "s1", selectedProfile: { storeId: "s1" } });
  }
  leaveInBranch();
  show(null);
  resetAccount();
  useSession.setState({ authLoading: false, authUser: phone });
  show(<Device />);
  await act(() => vi.advanceTimersByTimeAsync(100));
  expect(useSession.getState()).toMatchObject({ activeStoreId: "s1", selectedProfile: { storeId: "s1" } });
});

test.each([
  { who: "Luis, who works in all stores, goes on there", profile: everywhere, at: "s2" },
  { who: "Eva, who doesn't, goes home", profile: eva, at: "s1" },
])("a device that was locked in a branch opens by a PIN, once: $who", async ({ profile, at }) => {
  leaveInBranch();
  setProfileSelectorLocked("ana", "s2");
  vi.spyOn(profileInviteClient, "verifyCredential").mockResolvedValue(answerFor(profile));
  useInvite.setState({ credentialStep: { ...emptyCredentialStep, profile, credential: "1234" } });
  await act(submitInviteCredential);
  expect(getOpenPlace().slice(1)).toEqual([at, at, "s1"]);
  // The lock is kept per store. Eva ends up in s1, so unlocking only the store she lands in would
  // leave the one on s2 behind.
  expect(isProfileSelectorLocked("ana", "s2")).toBe(false);
});

test("a store's answer that comes in the very first moment keeps its invitation, also for a reload", () => {
  localStorage.clear();
  useInvite.setState({ inviteId: "" });
  vi.spyOn(profileInviteClient, "resolve").mockImplementation(never);
  show(<AskingDevice />);
  expect(getInviteIdFromUrl()).toBe("i2");
});

test("a store that asks at each start who is there lets its staff in by their PIN, and without a network by a tap", async () => {
  const store = { id: "s1", requireProfileSelection: true };
  const answer = { inviteId: "i1", ownerUid: "ana", storeId: "s1", store, profile: luis, profiles: [luis] };
  vi.spyOn(profileInviteClient, "verifyCredential").mockResolvedValue(answer);
  vi.spyOn(profileInviteClient, "restoreSession").mockResolvedValue(answer);
  const atWork = () => useSession.getState().selectedProfile?.id;
  useInvite.setState({ credentialStep: { ...emptyCredentialStep, profile: luis, credential: "1234" } });
  await act(submitInviteCredential);
  expect(atWork()).toBe("luis");

  const { authUser } = useSession.getState();
  // Imitates a new start: the session store goes back to its first state with the same user, and a
  // fresh key makes React mount a new `Device`, whose effects begin anew.
  const start = (isOnline: boolean) => {
    act(() => useSession.setState({ ...useSession.getInitialState(), authLoading: false, authUser, isOnline }));
    show(<Device key={crypto.randomUUID()} />);
    return act(() => vi.advanceTimersByTimeAsync(100));
  };
  // With a network the PIN can be checked, so no profile may be opened by a tap. Without one the
  // remembered profile is offered, and the offer is withdrawn when the network returns.
  await start(true);
  expect([atWork(), findTrustedProfile()]).toEqual([undefined, undefined]);
  await start(false);
  expect([atWork(), findTrustedProfile()?.id]).toEqual([undefined, "luis"]);
  await act(async () => useSession.setState({ isOnline: true }));
  expect([atWork(), findTrustedProfile()]).toEqual([undefined, undefined]);

  // This time the offer is taken before the network returns. The answer clears the trusted profile
  // only where nobody is selected, so Luis goes on working.
  await start(false);
  act(() => openProfile(findTrustedProfile() ?? expect.unreachable()));
  await act(async () => useSession.setState({ isOnline: true }));
  expect(atWork()).toBe("luis");
});
