/*
 * Checks that giving or taking the membership permission leaves a profile's other permissions
 * alone.
 */
import { expect, test } from "vitest";
import { permissionCatalog } from "./permissions";
import { isStoreMember, listPermissionsAsMember } from "./storeMembership";

test("an administrator from before there were lists keeps every other right when this one is taken", () => {
  const administrator = { role: "master" };
  expect(isStoreMember(administrator)).toBe(true);
  const permissions = listPermissionsAsMember(administrator, false);
  expect(permissions).toHaveLength(permissionCatalog.length - 1);
  // The role is still "master", but now that the profile has an explicit list, the list decides.
  expect(isStoreMember({ ...administrator, permissions })).toBe(false);
  expect(listPermissionsAsMember({ role: "sales" }, true)).toEqual(["stores_manage_all"]);
});
