import { expect, test } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { useSession } from "./session";
import { getEffectiveProfile } from "./storeViews";

/**
 * Has neither cashierMode nor requireProfileSelection, as either would make the result null.
 */
const store = { id: "s1" };
const full = ["orders", "inventory_edit", "finances", "profiles_manage", "settings_manage"];
const beto: TeamProfile = { id: "beto", storeId: "s1", name: "Beto", role: "master", permissions: full };
const eva: TeamProfile = { ...beto, id: "eva", permissions: ["orders"] };
/**
 * Comes after beto in the first case and still wins, because isOwner goes before the order of the
 * list.
 */
const ana: TeamProfile = { ...beto, id: "ana", isOwner: true };

test.each([
  { profiles: [beto, ana], worksAs: "ana" },
  { profiles: [eva, beto], worksAs: "beto" },
  // An administrator with few rights would shut the owner out of their own branch.
  { profiles: [eva], worksAs: "admin-u1" },
  { profiles: [{ ...beto, storeId: "s2" }], worksAs: "admin-u1" },
])("an owner who chose no profile works as $worksAs", ({ profiles, worksAs }) => {
  // The initial state brings no selected profile and no profile lock.
  const session = {
    ...useSession.getInitialState(),
    authUser: { uid: "u1", email: null, displayName: null, isAnonymous: false },
    currentUserData: { id: "u1", uid: "u1", role: "master" as const, storeId: "s1", name: "Ana" },
    activeStoreId: "s1",
  };
  expect(getEffectiveProfile(session, { stores: [store], profiles })?.id).toBe(worksAs);
});
