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

/** Nobody gives what they don't have. */
function listAssignablePermissions(editor: PermissionHolder): PermissionId[] {
  return permissionCatalog.map(({ id }) => id).filter((id) => hasProfilePermission(editor, id));
}

const restaurantPermissionIds = permissionCatalog.map(({ id }) => id).filter((id) => id.startsWith("restaurant_"));
const inventoryPermissionIds: readonly PermissionId[] = [
  "inventory_edit",
  "invoice_scanner_use",
  "invoice_scanner_manage",
];

/** Those of them that mean something in the store: what it doesn't use isn't offered. */
export function listSelectablePermissions(editor: PermissionHolder, store: StoreRecord): PermissionId[] {
  const restaurantMode = isRestaurantModeEnabled(store);
  return listAssignablePermissions(editor).filter((id) => {
    if (restaurantPermissionIds.includes(id)) return restaurantMode;
    if (inventoryPermissionIds.includes(id)) return store.inventoryEnabled !== false;
    return id !== "catalog_manage" || store.catalogEnabled === true;
  });
}

/** A waiter is offered no others. */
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
 * An administrator with nothing ticked couldn't open the administration, and a cashier keeps nothing of what an
 * administrator may do. To work in all stores is given apart.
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

/** What a restaurant's job takes. One there brings no work in the account's other stores, and takes none from who has it. */
export function changeJob({ permissions }: RoleAccess, presetId: string, selectable: readonly string[]): RoleAccess {
  const available = selectable.filter((id) => id !== MEMBERSHIP || permissions.includes(id));
  const access = resolveRestaurantStaffPresetAccess(presetId, available);
  return access.role === "master" ? { ...access, permissions: addAdministration(access.permissions) } : access;
}

const addAdministration = (permissions: readonly string[]) => [
  ...new Set([...permissions, ...administratorPermissions]),
];

/** What somebody ticked and unticked since `before`, on what the profile may do `now`: another device may have changed it. */
export function layPermissions(ticked: readonly string[], before: readonly string[], now: readonly string[]): string[] {
  const kept = now.filter((id) => ticked.includes(id) || !before.includes(id));
  const added = ticked.filter((id) => !before.includes(id) && !now.includes(id));
  return [...kept, ...added];
}

interface SavedAccess {
  /** As the profile's record lists them, without the membership. */
  permissions: string[];
  /** Whether the profile is to work in all of the account's stores. */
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

/** The owner's, or the only administrator's: without it nobody could look after the team any more. */
export function isIndispensable(profile: TeamProfile, profiles: readonly TeamProfile[]): boolean {
  const others = profiles.filter(({ id, role }) => id !== profile.id && role === "master");
  const isReplaced = isAdministratorProfile(profile) ? others.some(isAdministratorProfile) : others.length > 0;
  return profile.isOwner === true || (profile.role === "master" && !isReplaced);
}

/** Whoever sets the PIN of an indispensable profile can open it, and do everything. */
export function mayEdit(editor: TeamProfile, profile: TeamProfile, profiles: readonly TeamProfile[]): boolean {
  return editor.isOwner === true || editor.id === profile.id || !isIndispensable(profile, profiles);
}
