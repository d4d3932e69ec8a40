import { expect, test } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { describeRequester } from "./describeRequester";

const rosa: TeamProfile = { id: "rosa", storeId: "s1", name: "Rosa", role: "master", isOwner: true };
const luz: TeamProfile = { id: "luz", storeId: "s1", name: "Luz", role: "sales", permissions: [] };

test.each([
  { where: "on the owner's device", canWriteProfiles: true, profileId: "luz", name: "Luz", refusal: /^$/ },
  { where: "on the owner's device", canWriteProfiles: true, profileId: "nancy", name: "", refusal: /ya no existe/ },
  // It knows the team of its own store alone.
  { where: "on a manager's phone", canWriteProfiles: false, profileId: "nancy", name: "", refusal: /cuenta dueña/ },
])("$where, $profileId's forgotten PIN: $refusal", ({ canWriteProfiles, profileId, name, refusal }) => {
  const view = { editor: rosa, team: [rosa, luz], canWriteProfiles };
  expect(describeRequester(profileId, view)).toEqual({ name, pinRefusal: expect.stringMatching(refusal) });
});
