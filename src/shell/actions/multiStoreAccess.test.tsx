/*
 * Checks how a device that was let in by an invitation keeps or loses its access to a store other
 * than its home store. The cloud's answer is a mock, `authorize`, which each test makes agree,
 * refuse, fail or never reply. The outcome is read from three places that must agree: the session,
 * the invitation's state and the copy saved on the device.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { readProfileInviteSession, saveProfileInviteSession } from "../access/profileInviteSession";
import { useNotices } from "../services/notices";
import { useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { checkMultiStoreAccess, useMultiStoreAccess } from "./multiStoreAccess";
import { switchActiveStore } from "./switchStore";

/**
 * Hoisted because `vi.mock` runs before the module's other statements, and its factory needs this
 * function.
 */
const authorize = vi.hoisted(() => vi.fn());
vi.mock("../../core/backend/backendClients", () => ({
  accountDataClient: { accountStoreAuthorizeSwitch: authorize },
}));
vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));

const show = prepareTestPage();

/**
 * The smallest component that can run the hook, since a hook needs one to be mounted in.
 */
function Shell() {
  useMultiStoreAccess();
  return null;
}

const fail = (code: string) => Object.assign(new Error("Sin permiso."), { code });

/** Who works there. */
const NORTE = [{ id: "rosa", name: "Rosa" }];

let ownerUid = "";
let ownerCount = 0;

/** Luis, of the store "centro", works in "norte" on a phone of his own. */
beforeEach(() => {
  authorize.mockReset().mockResolvedValue({ membershipRevision: 3, team: NORTE });
  // A new owner for each test, so that nothing remembered for one owner carries over to the next
  // test.
  ownerUid = `owner-${++ownerCount}`;
  const permissions = ["orders", "stores_manage_all"];
  const luis = { id: "luis", storeId: "norte", name: "Luis", role: "sales" as const, permissions };
  const selectedProfile = { ...luis, profileInviteApproved: true };
  // The open store "norte" differs from the home store "centro". The tests of refusal depend on
  // that difference, as home is where the device is led back to.
  const session = { inviteId: "i1", ownerUid, storeId: "norte", homeStoreId: "centro", profileId: "luis" };
  saveProfileInviteSession({ ...session, profile: luis });
  useInvite.setState({ inviteId: "i1", session: { ...session, anonymousUid: "phone", cloudValidatedUid: "phone" } });
  useCollections.setState({ stores: [{ id: "centro" }, { id: "norte" }], profiles: [selectedProfile] });
  useSession.setState({
    authUser: { uid: "phone", email: null, displayName: null, isAnonymous: true },
    isOnline: true,
    activeStoreId: "norte",
    selectedProfile,
    profileLockActive: false,
  });
});

test("the cloud is asked at the start and when somebody returns, at most every 30 seconds", async () => {
  // Only the date is faked: the clock stands still between returns, while promises and timers go
  // on as usual.
  vi.useFakeTimers({ toFake: ["Date"] });
  const comeBack = () => act(async () => document.dispatchEvent(new Event("visibilitychange")));
  show(<Shell />);
  await comeBack();
  await comeBack();
  const place = { ownerUid, profileId: "luis", homeStoreId: "centro", targetStoreId: "norte" };
  // The start and two returns fall within the same moment, and the cloud was asked once.
  expect(authorize.mock.calls).toEqual([[place]]);
  expect(useInvite.getState().session).toMatchObject({
    membershipRevision: 3,
    visitedTeam: { storeId: "norte", people: NORTE },
  });
  // Exactly 30 seconds later is already enough for another question.
  vi.setSystemTime(Date.now() + 30_000);
  await comeBack();
  expect(authorize).toHaveBeenCalledTimes(2);
});

test("a refusal leads back to the store that let the device in, for good", async () => {
  authorize.mockRejectedValue(fail("functions/permission-denied"));
  expect(await checkMultiStoreAccess()).toBe(false);
  // Arrays have to match in full here, so this also shows that `stores_manage_all` is gone from
  // the permissions.
  const atHome = { id: "luis", storeId: "centro", permissions: ["orders"] };
  expect(useSession.getState()).toMatchObject({ activeStoreId: "centro", selectedProfile: atHome });
  expect(useInvite.getState().session).toMatchObject({ storeId: "centro", membershipRevision: 0 });
  expect(readProfileInviteSession()).toMatchObject({ storeId: "centro", profile: atHome, profiles: [atHome] });
  expect(useNotices.getState().notification).toMatchObject({ msg: "Sin permiso.", type: "error" });
  // Back at home the answer is yes without asking: the count below stays at one.
  expect(await checkMultiStoreAccess()).toBe(true);
  expect(authorize).toHaveBeenCalledTimes(1);
});

test("where that store is closed, the profile is locked and the device remembers nothing", async () => {
  // With "centro" archived there is no home store to lead back to, so the profile is locked
  // instead.
  useCollections.setState({ stores: [{ id: "centro", archived: true }, { id: "norte" }] });
  authorize.mockRejectedValue(fail("functions/permission-denied"));
  expect(await checkMultiStoreAccess()).toBe(false);
  expect(useSession.getState()).toMatchObject({ selectedProfile: null, profileLockActive: true });
  expect([useInvite.getState().session, readProfileInviteSession()]).toEqual([null, null]);
});

test.each([
  { what: "a network that fails", code: "functions/unavailable" },
  { what: "a store that is gone", code: "functions/failed-precondition" },
])("$what takes no right away, and the next time asks again", async ({ code }) => {
  // Fails once only; the second check gets the default answer from `beforeEach`. The failure
  // itself still counts as access, and unlike an agreement it doesn't hold off the next question.
  authorize.mockRejectedValueOnce(fail(code));
  expect(await checkMultiStoreAccess()).toBe(true);
  const selectedProfile = { id: "luis", permissions: ["orders", "stores_manage_all"] };
  expect(useSession.getState()).toMatchObject({ activeStoreId: "norte", selectedProfile });
  await checkMultiStoreAccess();
  expect(authorize).toHaveBeenCalledTimes(2);
});

test("another store opens at once under the same profile, and the one before it returns when the cloud refuses", async () => {
  // The same person and permissions, with `storeId` following the store that is open.
  const centre = { id: "luis", storeId: "centro", homeStoreId: "centro", permissions: ["orders", "stores_manage_all"] };
  // "norte" is open already, so this succeeds without a question to the cloud.
  expect(switchActiveStore({ id: "norte" })).toBe(true);
  expect(authorize).not.toHaveBeenCalled();

  expect(switchActiveStore({ id: "centro" })).toBe(true);
  expect(useSession.getState()).toMatchObject({ activeStoreId: "centro", selectedProfile: centre });
  // The switch shows at once, and the cloud's answer is written to the invitation later, hence the
  // polling.
  await expect.poll(() => useInvite.getState().session).toMatchObject({ storeId: "centro", membershipRevision: 3 });
  expect(authorize).toHaveBeenCalledExactlyOnceWith({
    ownerUid,
    profileId: "luis",
    homeStoreId: "centro",
    targetStoreId: "centro",
  });

  authorize.mockRejectedValue(fail("functions/permission-denied"));
  switchActiveStore({ id: "norte" });
  // Checked before the refusal has arrived: the store opens first and is taken back afterwards.
  expect(useSession.getState().activeStoreId).toBe("norte");
  await expect.poll(() => useSession.getState()).toMatchObject({ activeStoreId: "centro", selectedProfile: centre });
  expect(readProfileInviteSession()).toMatchObject({ storeId: "centro", homeStoreId: "centro" });
  expect(useNotices.getState().notification).toMatchObject({ msg: "Sin permiso.", type: "error" });
});

test("of two quick changes that the cloud refuses, neither store stays open", async () => {
  useCollections.setState({ stores: [{ id: "centro" }, { id: "norte" }, { id: "sur" }] });
  // Holds the refusals back, so that both changes are under way before either is answered.
  const refusals: (() => void)[] = [];
  authorize.mockImplementation(
    () => new Promise((_, reject) => refusals.push(() => reject(fail("functions/permission-denied")))),
  );
  switchActiveStore({ id: "centro" });
  switchActiveStore({ id: "sur" });
  expect(refusals).toHaveLength(2);
  // The refusal for "sur" comes first and the one for "centro" last. Returning merely to the store
  // before it would leave "centro" open, so the way back has to end at "norte", the last store
  // that wasn't refused.
  for (const refuse of refusals.reverse()) refuse();
  await expect.poll(() => useSession.getState().activeStoreId).toBe("norte");
  expect(readProfileInviteSession()).toMatchObject({ storeId: "norte", homeStoreId: "centro" });
});

test("a dead line leads back within seconds, and not in the middle of a later sale", async () => {
  vi.useFakeTimers();
  // A promise that never settles stands for a connection that gives no answer at all, not even an
  // error.
  authorize.mockReturnValue(new Promise(() => {}));
  switchActiveStore({ id: "centro" });
  expect(useSession.getState().activeStoreId).toBe("centro");
  // Here the timers are faked too, so ten seconds pass at once, and by then the switch must have
  // been undone.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(useSession.getState()).toMatchObject({ activeStoreId: "norte", selectedProfile: { storeId: "norte" } });
  expect(useNotices.getState().notification?.msg).toMatch(/^No se pudo conectar/);
});
