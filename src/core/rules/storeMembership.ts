import { hasProfilePermission, listHeldPermissions, type PermissionHolder } from "./permissions";

/** The permission that makes somebody a member of all stores. Only the cloud gives and takes it. */
export const MEMBERSHIP = "stores_manage_all";

/** Who may work in all of the account's stores. */
export const isStoreMember = (profile: PermissionHolder | null | undefined) =>
  hasProfilePermission(profile, MEMBERSHIP);

/** The profile's permissions with or without that one. */
export function listPermissionsAsMember(profile: PermissionHolder, isMember: boolean): string[] {
  const others = listHeldPermissions(profile).filter((id) => id !== MEMBERSHIP);
  return isMember ? [...others, MEMBERSHIP] : others;
}
