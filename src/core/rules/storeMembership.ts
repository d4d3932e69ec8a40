import { hasProfilePermission, normalizePermissionList, type PermissionHolder, permissionCatalog } from "./permissions";

const MEMBERSHIP = "stores_manage_all";

/** Who may work in all of the account's stores. */
export const isStoreMember = (profile: PermissionHolder | null | undefined) =>
  hasProfilePermission(profile, MEMBERSHIP);

/**
 * The profile's permissions with or without that one. An administrator without a list may do everything, and keeps the
 * rest of it in a list.
 */
export function listPermissionsAsMember(profile: PermissionHolder, isMember: boolean): string[] {
  const hasEverything = profile.role === "master" && !("permissions" in profile);
  const held = hasEverything ? permissionCatalog.map(({ id }) => id) : normalizePermissionList(profile.permissions);
  const others = held.filter((id) => id !== MEMBERSHIP);
  return isMember ? [...others, MEMBERSHIP] : others;
}
