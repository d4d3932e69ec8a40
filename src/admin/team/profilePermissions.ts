import type { StoreRecord } from "../../core/rules/accountRecords";
import {
  administratorPermissions,
  filterKnownPermissions,
  hasProfilePermission,
  isAdministratorProfile,
  normalizeWaiterPermissions,
  type PermissionHolder,
  type PermissionId,
  permissionCatalog,
  waiterAssignablePermissions,
} from "../../core/rules/permissions";
import type { ProfileRole, TeamProfile } from "../../core/rules/profiles";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { MEMBERSHIP } from "../../core/rules/storeMembership";
import { resolveRestaurantStaffPresetAccess } from "../../restaurant/staff/staffPresets";

/** Lists the permissions that the editor can give. Nobody can give a permission that they don't have. */
function listAssignablePermissions(editor: PermissionHolder): PermissionId[] {
  return permissionCatalog.map(({ id }) => id).filter((id) => hasProfilePermission(editor, id));
}

const restaurantPermissionIds = permissionCatalog.map(({ id }) => id).filter((id) => id.startsWith("restaurant_"));
const inventoryPermissionIds: readonly PermissionId[] = [
  "inventory_edit",
  "invoice_scanner_use",
  "invoice_scanner_manage",
];

/** Lists the permissions that the editor can give and that matter in this store. */
export function listSelectablePermissions(editor: PermissionHolder, store: StoreRecord): PermissionId[] {
  const restaurantMode = isRestaurantModeEnabled(store);
  return listAssignablePermissions(editor).filter((id) => {
    if (restaurantPermissionIds.includes(id)) return restaurantMode;
    if (inventoryPermissionIds.includes(id)) return store.inventoryEnabled !== false;
    return id !== "catalog_manage" || store.catalogEnabled === true;
  });
}

/** Returns false for permissions that a restaurant's waiters can't have. */
export function isOfferedTo(role: ProfileRole, id: PermissionId, restaurantMode: boolean): boolean {
  return !restaurantMode || role !== "seller" || waiterAssignablePermissions.includes(id);
}

const restaurantPermissionLabels: Partial<Record<PermissionId, string>> = {
  inventory_edit: "Gestionar menú, insumos y existencias",
  customers_edit: "Gestionar comensales y clientes",
  finances: "Ver caja y finanzas",
  sales_backdate: "Cambiar fecha de cobro",
  settings_manage: "Configurar el restaurante",
  catalog_manage: "Gestionar menú digital y formularios",
  marketplaces_view: "Ver canales externos de pedidos",
  marketplaces_manage: "Gestionar canales externos de pedidos",
  catalog_payments_view: "Ver pagos del menú digital",
  catalog_payments_manage: "Gestionar pagos del menú digital",
};

export function getPermissionLabel(id: PermissionId, restaurantMode: boolean): string {
  const label = permissionCatalog.find((permission) => permission.id === id)?.label ?? id;
  return (restaurantMode && restaurantPermissionLabels[id]) || label;
}

export interface RoleAccess {
  role: ProfileRole;
  permissions: string[];
}

/**
 * Changes the role. A new administrator gets all permissions, because without any they couldn't open the
 * administration. Only the one for working in all stores has to be given separately. A profile that is no longer an
 * administrator loses all permissions.
 */
export function changeRole(
  { role: before, permissions }: RoleAccess,
  role: ProfileRole,
  selectable: readonly string[],
): RoleAccess {
  if (role === before) return { role, permissions };
  if (role === "master") {
    return { role, permissions: addAdministration(selectable.filter((id) => id !== MEMBERSHIP)) };
  }
  return { role, permissions: before === "master" ? [] : permissions };
}

/**
 * Returns the role and the permissions of a job in a restaurant. The permission to work in all of the account's stores
 * doesn't change with the job.
 */
export function changeJob({ permissions }: RoleAccess, presetId: string, selectable: readonly string[]): RoleAccess {
  const available = selectable.filter((id) => id !== MEMBERSHIP || permissions.includes(id));
  const access = resolveRestaurantStaffPresetAccess(presetId, available);
  return access.role === "master" ? { ...access, permissions: addAdministration(access.permissions) } : access;
}

const addAdministration = (permissions: readonly string[]) => [
  ...new Set([...permissions, ...administratorPermissions]),
];

/**
 * Applies the changes that somebody has made since `before` to the current permissions, which another device may have
 * changed.
 */
export function layPermissions(ticked: readonly string[], before: readonly string[], now: readonly string[]): string[] {
  const kept = now.filter((id) => ticked.includes(id) || !before.includes(id));
  const added = ticked.filter((id) => !before.includes(id) && !now.includes(id));
  return [...kept, ...added];
}

export interface SavedAccess {
  /** The permissions as the profile's record lists them, without the one for working in all stores. */
  permissions: string[];
  /** True when the profile may work in all of the account's stores. */
  isMember: boolean;
}

export function resolveSavedAccess(
  { role, permissions }: RoleAccess,
  editor: PermissionHolder,
  { restaurantMode, isNew = false }: { restaurantMode: boolean; isNew?: boolean },
): SavedAccess {
  const assignable = listAssignablePermissions(editor);
  let saved = filterKnownPermissions(
    permissions,
    assignable.map((id) => ({ id })),
  );
  if (restaurantMode && role === "seller") saved = normalizeWaiterPermissions(saved);
  if (restaurantMode && role === "sales" && isNew && saved.length === 0) {
    saved = resolveRestaurantStaffPresetAccess("cashier", assignable).permissions;
  }
  return { permissions: saved.filter((id) => id !== MEMBERSHIP), isMember: saved.includes(MEMBERSHIP) };
}

/**
 * Returns true for the owner's profile and for the only administrator's. Without them nobody could manage the team any
 * more.
 */
export function isIndispensable(profile: TeamProfile, profiles: readonly TeamProfile[]): boolean {
  const others = profiles.filter(({ id, role }) => id !== profile.id && role === "master");
  const isReplaced = isAdministratorProfile(profile) ? others.some(isAdministratorProfile) : others.length > 0;
  return profile.isOwner === true || (profile.role === "master" && !isReplaced);
}

/**
 * Returns true when the editor may change the profile. Changing the PIN of an indispensable profile would make it
 * possible to open it and do everything.
 */
export function mayEdit(editor: TeamProfile, profile: TeamProfile, profiles: readonly TeamProfile[]): boolean {
  return editor.isOwner === true || editor.id === profile.id || !isIndispensable(profile, profiles);
}
