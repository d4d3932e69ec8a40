/*
 * Checks what onProfileRemoved leaves in the list of profiles and in the session, using the real
 * state with two profiles of one store. The sign-in backend and the sync markers are replaced by
 * stubs.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getEffectiveProfile } from "../state/storeViews";
import { onProfileRemoved } from "./team";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("../services/localSyncMarkers", () => ({ touchLocalSyncMarkers: () => {} }));

const ana: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true };
const luis: TeamProfile = { id: "luis", storeId: "s1", name: "Luis", role: "sales", permissions: ["profiles_manage"] };

/** Luis works on the owner's own device. */
beforeEach(() => {
  useCollections.setState({ stores: [{ id: "s1" }], profiles: [ana, luis] });
  // The initial state comes first, so that a profile left in one test doesn't carry over into the
  // next.
  useSession.setState({
    ...useSession.getInitialState(),
    currentUserData: { id: "owner", uid: "owner", role: "master", storeId: "s1", name: "Ana" },
    activeStoreId: "s1",
    selectedProfile: luis,
  });
});

test("a colleague's profile that is removed can't be chosen any more", () => {
  onProfileRemoved("ana");
  expect(useCollections.getState().profiles).toEqual([luis]);
  expect(useSession.getState().selectedProfile).toBe(luis);
});

test("who removes the profile they work under doesn't become the administrator", () => {
  onProfileRemoved("luis");
  // The account signed in here has the role master, so falling back to it would hand Luis the
  // owner's rights.
  expect(getEffectiveProfile(useSession.getState(), useCollections.getState())).toBeNull();
});
