import { act } from "react";
import { expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useCollections } from "../state/collections";
import { type Session, useSession } from "../state/session";
import { useSelectedProfileRule } from "./selectedProfile";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));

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
