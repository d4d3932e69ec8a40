/*
 * Checks what an invited device keeps in `localStorage` and what the shell makes of it. Saving and
 * reading both normalize the record, and `buildProfileInviteShellState` normalizes its source
 * again before filling gaps with defaults.
 */
import { afterEach, expect, test } from "vitest";
import { getDeviceId, getDeviceLabel, getDeviceRecoveryKey } from "./deviceIdentity";
import {
  buildProfileInviteShellState,
  clearProfileInviteSession,
  readProfileInviteSession,
  saveProfileInviteSession,
} from "./profileInviteSession";

// Ids, keys and sessions persist between calls, so each test needs an empty storage.
afterEach(() => localStorage.clear());

const SESSION_KEY = "quorvi-profile-invite-session-v1";
const luis = { id: "luis", storeId: "s1", name: "Luis", role: "sales" } as const;
/**
 * The spaces around the invite id show the trimming. There is no `deviceId`, which saving adds and
 * reading requires.
 */
const session = { inviteId: " i1 ", ownerUid: "ana", storeId: "s1", profileId: "luis", profile: luis };

test("a device keeps its id and its key, and replaces a key that is too short", () => {
  expect(getDeviceId()).toMatch(/^dev_[a-z\d]{9}_[a-z\d]+$/);
  expect(getDeviceId()).toBe(getDeviceId());
  // Twenty characters are too few, so the next call stores a new key of 64 hex digits.
  localStorage.setItem("quorvi-profile-invite-recovery-key-v1", "a".repeat(20));
  const key = getDeviceRecoveryKey();
  expect(key).toMatch(/^[a-f\d]{64}$/);
  expect(getDeviceRecoveryKey()).toBe(key);
  expect(getDeviceLabel()).toMatch(/^\S.* - \S+/);
});

test("the saved session is this device's own, and lasts until it is cleared", () => {
  saveProfileInviteSession({ ...session, deviceId: "another" });
  // The blank profile id trims to nothing, so this save is skipped and `s1` from the first one
  // stays.
  saveProfileInviteSession({ ...session, storeId: "s2", profileId: " " });
  expect(readProfileInviteSession()).toMatchObject({
    inviteId: "i1",
    storeId: "s1",
    homeStoreId: "s1",
    deviceId: getDeviceId(),
    store: null,
    profile: luis,
    profiles: [],
    accessMethod: "",
  });
  clearProfileInviteSession();
  expect(readProfileInviteSession()).toBeNull();
});

// The last case is well formed but lacks a device id.
test.each(["", "{", "[]", '"text"', JSON.stringify(session)])("what is stored as '%s' is no session", (stored) => {
  localStorage.setItem(SESSION_KEY, stored);
  expect(readProfileInviteSession()).toBeNull();
});

test("the shell opens under the unlocked profile, though the store's list lacks it", () => {
  // Rosa has no store of her own here and takes the session's.
  const rosa = { ...luis, id: "rosa", name: "Rosa", storeId: "" };
  const state = buildProfileInviteShellState({ ...session, profiles: [rosa], anonymousUid: "u1" });
  expect(state?.profiles.map(({ id, storeId }) => [id, storeId])).toEqual([
    ["luis", "s1"],
    ["rosa", "s1"],
  ]);
  expect(state).toMatchObject({
    selectedProfile: { name: "Luis", profileInviteApproved: true },
    store: { id: "s1", storeId: "s1", name: "Tienda Quorvi" },
    userRecord: { uid: "u1", role: "profile_invite", name: "Luis", profileInvite: true },
    inviteState: { loading: false, invite: { approved: true, accessMethod: "local-restore" } },
  });
  // Without a record or a usable name, the defaults step in.
  expect(buildProfileInviteShellState({ ...session, profile: null, profileName: " " })?.selectedProfile).toMatchObject({
    name: "Perfil autorizado",
    role: "seller",
  });
  expect(buildProfileInviteShellState({ ...session, ownerUid: "" })).toBeNull();
});
