import { act } from "react";
import { beforeEach, describe, expect, test, vi } from "vitest";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { TeamProfile } from "../../core/rules/profiles";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { UNTIL_READ } from "../../ui/feedback/notification";
import { setNotification, showNotification, useNotices } from "../services/notices";
import { useCollections } from "../state/collections";
import { type InviteSession, useInvite } from "../state/invite";
import { type AuthUser, emptyAccount, type Session, useSession } from "../state/session";
import { getEffectiveProfile } from "../state/storeViews";
import { chooseProfileAgain, lockCurrentProfile } from "./device";
import { findTrustedProfile, openProfile } from "./openProfile";
import { useSelectedProfileRule } from "./selectedProfile";
import { onProfileSaved } from "./team";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("../services/localSyncMarkers", () => ({ touchLocalSyncMarkers: () => {} }));

const show = prepareTestPage();

function Shell() {
  useSelectedProfileRule();
  return null;
}

const luis: TeamProfile = { id: "luis", storeId: "s1", name: "Luis", role: "sales" };
const rosa: TeamProfile = { ...luis, id: "rosa" };

test("whoever works here goes on with the rights that they have by now", () => {
  const promoted = { ...luis, permissions: ["finances"] };
  show(<Shell />);
  act(() => {
    useSession.setState({ activeStoreId: "s1", selectedProfile: luis });
    useCollections.setState({ profiles: [promoted] });
  });
  expect(useSession.getState().selectedProfile).toEqual(promoted);
});

test.each<{ what: string; session?: Partial<Session>; profiles?: TeamProfile[]; stays: boolean; locks?: boolean }>([
  { what: "a profile of the open store stays", profiles: [luis], stays: true },
  { what: "one of another store goes", session: { activeStoreId: "s2" }, profiles: [luis], stays: false, locks: true },
  {
    what: "one goes when no store is open",
    session: { activeStoreId: "" },
    profiles: [luis],
    stays: false,
    locks: true,
  },
  { what: "one stays while nobody knows the store's profiles", stays: true },
  {
    what: "a deleted one doesn't make room for the administrator",
    session: { areProfilesKnown: true },
    profiles: [rosa],
    stays: false,
    locks: true,
  },
])("$what", ({ session, profiles = [], stays, locks = false }) => {
  const open = { activeStoreId: "s1", selectedProfile: luis, areProfilesKnown: false, profileLockActive: false };
  show(<Shell />);
  act(() => {
    useCollections.setState({ profiles });
    useSession.setState({ ...open, ...session });
  });
  const { selectedProfile, profileLockActive } = useSession.getState();
  expect([selectedProfile, profileLockActive]).toEqual([stays ? luis : null, locks]);
});

test.each([
  { leave: () => chooseProfileAgain(luis), how: "makes room" },
  { leave: lockCurrentProfile, how: "locks the till" },
])("what a cashier who $how hasn't read about their drawer waits for them, and not for the next one", ({ leave }) => {
  const surplus = "Pedido QV-1: ya lo cobró Ana. Sobran $ 50.000 en tu caja.";
  openProfile(luis);
  showNotification(surplus, "warning", UNTIL_READ);
  for (const { profile, reads } of [
    { profile: luis, reads: surplus },
    { profile: rosa, reads: undefined },
  ]) {
    leave();
    openProfile(profile);
    // Closes what was said about the lock.
    if (useNotices.getState().notification?.msg !== surplus) setNotification(null);
    expect(useNotices.getState().notification?.msg).toBe(reads);
  }
});

describe("a profile that gets another PIN", () => {
  const [before, now] = ["2026-03-01T12:00:00Z", "2026-03-02T12:00:00Z"];
  const owner: TeamProfile = { ...luis, role: "master", pinHash: "old", credentialUpdatedAt: before };
  const readState = () => {
    const session = useSession.getState();
    return [getEffectiveProfile(session, useCollections.getState())?.id, findTrustedProfile()?.id];
  };

  beforeEach(() => {
    localStorage.clear();
    useCollections.setState({ stores: [{ id: "s1" }], profiles: [owner] });
    useSession.setState({
      ...emptyAccount,
      authUser: { uid: "ana" } as AuthUser,
      currentUserData: { id: "ana", uid: "ana", role: "master", storeId: "s1", name: "Ana" },
      activeStoreId: "s1",
    });
    setAccountDataOwner("ana");
    show(<Shell />);
  });
  const change = (fields: Partial<TeamProfile>) => useCollections.setState({ profiles: [{ ...owner, ...fields }] });
  const newPin = { pinHash: "new", credentialUpdatedAt: now };

  test.each([
    { how: "was chosen", open: () => openProfile(owner) },
    { how: "opened by itself", open: () => {} },
  ])("is asked for it where it $how", ({ open }) => {
    act(open);
    act(() => change(newPin));
    expect(readState()).toEqual([undefined, undefined]);
    act(() => openProfile({ ...owner, ...newPin }));
    expect(readState()).toEqual(["luis", "luis"]);
  });

  test("doesn't open by a tap on its name either", () => {
    act(() => openProfile(owner));
    act(() => chooseProfileAgain(owner));
    expect(findTrustedProfile()?.id).toBe("luis");
    act(() => change(newPin));
    expect(findTrustedProfile()).toBeUndefined();
  });

  test.each([
    { what: "it was changed on this device", save: () => onProfileSaved({ ...owner, ...newPin }) },
    { what: "the same PIN is only kept in a newer form", save: () => change({ pinHash: "newer form" }) },
    { what: "the device is let in by the cloud", save: () => change(newPin), invite: "i1" },
  ])("stays open where $what", ({ save, invite = "" }) => {
    act(() => openProfile(owner));
    act(() => useInvite.setState({ inviteId: invite, session: invite ? ({} as InviteSession) : null }));
    act(save);
    expect(readState()).toEqual(["luis", "luis"]);
    act(() => useInvite.setState({ inviteId: "", session: null }));
  });

  test("doesn't shut out whoever types it on a device without room", () => {
    act(() => openProfile(owner));
    vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
      throw new DOMException("No room", "QuotaExceededError");
    });
    act(() => change(newPin));
    act(() => openProfile({ ...owner, ...newPin }));
    expect(readState()).toEqual(["luis", "luis"]);
    vi.restoreAllMocks();
  });
});
