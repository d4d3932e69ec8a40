/*
 * Checks which gate chooseGate picks for a table of states. Each row starts from the same open
 * store and changes just the fields that matter to it, so a row reads as one deviation from the
 * normal case. Several rows set two causes at once and so fix which of them wins.
 */
import { expect, test } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { type BootSource, initialBootStatus } from "../state/session";
import { chooseGate, type Gate, type GateState } from "./chooseGate";

const ana = { uid: "ana", email: "ana@quorvi.test", displayName: "Ana", isAnonymous: false };
/**
 * A profile is separate from the account: the open state has an owner's record with the role
 * "master" and works under this sales profile.
 */
const cashier: TeamProfile = { id: "p1", storeId: "s1", name: "Caja", role: "sales" };
const from = (source: BootSource) => ({ ...initialBootStatus, source });

/** The owner of an open store, whose device knows everything. */
const open: GateState = {
  authUser: ana,
  authLoading: false,
  isOnline: true,
  isLocalBootTrusted: false,
  localBootStatus: from("local+remote"),
  isInviteMode: false,
  hasInviteSession: false,
  isInviteApproved: false,
  isAccessFlowActive: false,
  bootCacheMissing: false,
  needsBusinessSetup: false,
  currentUserData: { id: "ana", uid: "ana", role: "master", storeId: "s1", name: "Ana" },
  activeStoreId: "s1",
  activeStore: { id: "s1" },
  effectiveProfile: cashier,
  profileLockActive: false,
};
/**
 * Signed in, but with neither a record nor a store. On its own this leads to "preparing", and
 * further fields turn it into an offline, failed or new account.
 */
const unknown = { currentUserData: null, activeStoreId: "", activeStore: null };
const signedOut = { authUser: null, ...unknown };
/**
 * Leaves the approval and the stored session at false, so a row has to add them itself.
 */
const invited = { isInviteMode: true, localBootStatus: from("profile-invite") };
/**
 * The same store gives two gates: the owner is asked for the business type, while a cashier is
 * told that it is missing.
 */
const newStore = { id: "s1", businessOnboardingVersion: 1, businessOnboardingCompleted: false };

// Each row holds a name, the expected gate and the changes. Typing the gate as Gate lets the type
// checker reject a misspelt one. Among the orders fixed here, a failed read goes before a needed
// set-up, a trusted local copy before the wait for authentication, and an archived store before
// its unfinished set-up.
test.each<[string, Gate, Partial<GateState>]>([
  ["everything known", "open", {}],
  ["no word yet on who is signed in", "authenticating", { authLoading: true }],
  ["the phone's own copy of the last session", "open", { authLoading: true, isLocalBootTrusted: true }],
  ["an account that the device looks up", "preparing", { ...unknown, localBootStatus: from("loading") }],
  ["nobody signed in", "sign-in", signedOut],
  ["an invited device that comes back", "restoring-invite", { ...invited, ...signedOut, hasInviteSession: true }],
  ["one that the cloud is asked about", "restoring-invite", { ...invited, ...unknown, hasInviteSession: true }],
  ["an invited device that waits for approval", "invite", invited],
  ["an approved device", "open", { ...invited, isInviteApproved: true }],
  [
    "an approved device with a locked profile",
    "invite",
    { ...invited, hasInviteSession: true, profileLockActive: true },
  ],
  ["a code being sent", "redeeming-access", { isAccessFlowActive: true }],
  ["no network and nothing stored", "offline-without-data", { ...unknown, isOnline: false }],
  ["no network before the set-up", "offline-before-setup", { ...unknown, isOnline: false, needsBusinessSetup: true }],
  ["a read that failed", "boot-error", { ...unknown, localBootStatus: from("error"), needsBusinessSetup: true }],
  ["a record still to be found", "preparing", unknown],
  ["a new account", "business-setup", { ...unknown, needsBusinessSetup: true }],
  [
    "a record that was never finished",
    "account-pending",
    { currentUserData: { id: "ana", uid: "ana", role: "pending", storeId: "s1", name: "Ana" } },
  ],
  ["a person without a store", "no-store", { activeStoreId: "", activeStore: null }],
  ["an owner who hasn't said what the store is", "business-type", { activeStore: newStore }],
  [
    "a cashier in such a store",
    "business-type-missing",
    { activeStore: newStore, currentUserData: { id: "eva", uid: "eva", role: "sales", storeId: "s1", name: "Eva" } },
  ],
  ["no profile chosen", "profile-lock", { effectiveProfile: null }],
  ["a locked profile", "profile-lock", { profileLockActive: true }],
  ["a store that was archived", "archived-store", { activeStore: { id: "s1", archived: true } }],
  ["one that was archived before it began", "archived-store", { activeStore: { ...newStore, archived: true } }],
])("%s leads to %s", (_, gate, change) => {
  // The spread is shallow, so a row that names activeStore replaces the whole object. "No profile
  // chosen", for instance, sets effectiveProfile to null, keeps the rest of the open state and
  // must give "profile-lock".
  expect(chooseGate({ ...open, ...change })).toBe(gate);
});
