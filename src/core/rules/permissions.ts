import { asArray } from "./text";

/** What a team profile may do. The ids are stored in every profile; the labels stand beside their switches. */
export const permissionCatalog = [
  { id: "orders", label: "Gestionar pedidos" },
  { id: "orders_cancel", label: "Anular pedidos" },
  { id: "restaurant_orders_create", label: "Enviar pedidos de restaurante" },
  { id: "restaurant_orders_serve", label: "Entregar pedidos a mesa" },
  { id: "restaurant_orders_view", label: "Ver caja y cocina" },
  { id: "restaurant_orders_prepare", label: "Preparar pedidos en cocina" },
  { id: "restaurant_orders_update", label: "Actualizar estados de restaurante" },
  { id: "restaurant_orders_dispatch", label: "Despachar pedidos y domicilios" },
  { id: "restaurant_orders_correct", label: "Autorizar correcciones de pedidos" },
  { id: "restaurant_orders_cancel", label: "Autorizar anulaciones de restaurante" },
  { id: "restaurant_orders_reopen", label: "Reabrir órdenes anuladas" },
  { id: "restaurant_orders_reprint", label: "Autorizar reimpresiones de comandas" },
  { id: "restaurant_tables_view", label: "Ver mesas asignadas" },
  { id: "restaurant_tables_view_all", label: "Ver todas las mesas" },
  { id: "restaurant_tables_transfer", label: "Mover, unir o transferir mesas" },
  { id: "restaurant_tables_manage", label: "Gestionar mesas y QR" },
  { id: "restaurant_accounts_manage", label: "Gestionar y cobrar cuentas" },
  { id: "restaurant_shifts_manage", label: "Abrir, cerrar y cuadrar jornadas" },
  { id: "inventory_edit", label: "Editar inventario" },
  { id: "invoice_scanner_use", label: "Escanear y revisar facturas" },
  { id: "invoice_scanner_manage", label: "Gestionar paquete del escaner" },
  { id: "customers_edit", label: "Editar clientes" },
  { id: "finances", label: "Ver finanzas" },
  { id: "discounts_approve", label: "Autorizar descuentos" },
  { id: "sales_backdate", label: "Cambiar fecha de venta" },
  { id: "profiles_manage", label: "Gestionar perfiles" },
  { id: "settings_manage", label: "Configuracion de tienda" },
  { id: "stores_manage_all", label: "Administrar todas las tiendas" },
  { id: "catalog_manage", label: "Catalogo y formulario" },
  { id: "envios99_quote", label: "Cotizar envios 99Envios" },
  { id: "envios99_guide", label: "Generar guias 99Envios" },
  { id: "envios99_print", label: "Imprimir guias 99Envios" },
  { id: "envios99_configure", label: "Configurar 99Envios" },
  { id: "envios99_wallet", label: "Ver cartera 99Envios" },
  { id: "marketplaces_view", label: "Ver canales de venta" },
  { id: "marketplaces_manage", label: "Gestionar canales de venta" },
  { id: "catalog_payments_view", label: "Ver pagos del catalogo" },
  { id: "catalog_payments_manage", label: "Gestionar pagos del catalogo" },
  { id: "chats", label: "Chats internos" },
] as const;

export type PermissionId = (typeof permissionCatalog)[number]["id"];

/** Who may do something, as far as the rules below read a profile. */
export interface PermissionHolder {
  role?: unknown;
  isOwner?: unknown;
  permissions?: unknown;
}

/**
 * The one test for every guarded action. Administrators from before there were lists have no `permissions` at all, and may
 * do everything; one with a list, also an empty one, may do what it says.
 */
export function hasProfilePermission(profile: PermissionHolder | null | undefined, permissionId: string): boolean {
  if (!profile) return false;
  if (profile.isOwner || hasPermissionInList(profile.permissions, permissionId)) return true;
  return profile.role === "master" && !("permissions" in profile);
}

/** Somebody who lacks one of these isn't an administrator, even if the store has no use for it. */
export const administratorPermissions: readonly PermissionId[] = [
  ...(["orders", "inventory_edit", "finances", "profiles_manage", "settings_manage"] as const),
];

/** Whose profile makes them the store's administrator, and not only somebody who may do this or that. */
export function isAdministratorProfile(profile: PermissionHolder | null | undefined): boolean {
  if (profile?.isOwner) return true;
  return profile?.role === "master" && administratorPermissions.every((id) => hasProfilePermission(profile, id));
}

/** Whether one of these is enough. Sellers prepare what others charge: what their profile lists counts for nothing here. */
export function mayAsStaff(profile: PermissionHolder | null | undefined, ...permissions: PermissionId[]): boolean {
  if (profile?.role === "seller") return false;
  return isAdministratorProfile(profile) || permissions.some((id) => hasProfilePermission(profile, id));
}

/** Any of these opens a restaurant's orders, as "orders" opens a shop's. */
export const restaurantOperationPermissions: readonly PermissionId[] = [
  "restaurant_orders_view",
  "restaurant_orders_prepare",
  "restaurant_orders_update",
  "restaurant_accounts_manage",
  "restaurant_shifts_manage",
  "restaurant_orders_dispatch",
];

const normalizePermissionList = (list: unknown): string[] => asArray(list) as string[];

/** The permissions on a profile's list. Administrators from before there were lists may do everything. */
export function listHeldPermissions(profile: PermissionHolder): string[] {
  const hasEverything = profile.role === "master" && !("permissions" in profile);
  return hasEverything ? permissionCatalog.map(({ id }) => id) : normalizePermissionList(profile.permissions);
}

export function hasPermissionInList(list: unknown, permissionId: string): boolean {
  return normalizePermissionList(list).includes(permissionId);
}

export function togglePermissionInList(list: unknown, permissionId: string, enabled: boolean): string[] {
  const permissions = normalizePermissionList(list);
  if (!enabled) return permissions.filter((id) => id !== permissionId);
  return permissions.includes(permissionId) ? permissions : [...permissions, permissionId];
}

export function filterKnownPermissions(list: unknown, catalogue: readonly { id: string }[]): string[] {
  return normalizePermissionList(list).filter((id) => catalogue.some((permission) => permission.id === id));
}

/** Whether somebody may send a table's orders to the kitchen. */
export function mayTakeTableOrders(profile: PermissionHolder | null | undefined): boolean {
  if (profile?.isOwner || profile?.role === "master") return true;
  const permissions = ["restaurant_orders_create", "restaurant_orders_update", "orders"];
  return permissions.some((id) => hasProfilePermission(profile, id));
}

const waiterDefaultPermissions = [
  "restaurant_orders_create",
  "restaurant_tables_view",
  "restaurant_orders_serve",
] as const;

export const waiterAssignablePermissions: readonly string[] = [
  ...waiterDefaultPermissions,
  "restaurant_tables_view_all",
  "restaurant_tables_transfer",
  "restaurant_orders_correct",
  "chats",
];

export function normalizeWaiterPermissions(list: unknown, { includeDefaults = true } = {}): string[] {
  const permissions = [...(includeDefaults ? waiterDefaultPermissions : []), ...normalizePermissionList(list)];
  return [...new Set(permissions)].filter((id) => waiterAssignablePermissions.includes(id));
}
