/** How what waits on the device is called and chosen. "all" is only for choosing. */
const SYNC_CENTER_STATUS = Object.freeze({
  ALL: "all",
  PENDING: "pending",
  SYNCING: "syncing",
  SYNCED: "synced",
  FAILED: "failed",
  BLOCKED: "blocked",
  CONFLICT: "conflict",
  MANUAL_REVIEW: "manual_review",
  LOCAL_ONLY: "local_only",
  OFFLINE_WAITING: "offline_waiting",
} as const);

/**
 * Derived from the values of the object above, so a status added there joins the union by itself.
 */
export type SyncCenterStatusFilter = (typeof SYNC_CENTER_STATUS)[keyof typeof SYNC_CENTER_STATUS];

/**
 * What an item can be in. Without "all", a Record over this type holds real statuses only.
 */
export type SyncCenterStatus = Exclude<SyncCenterStatusFilter, "all">;

/**
 * The Record type makes the compiler ask for a label for each status, so a new status can't be
 * left without one.
 */
export const SYNC_CENTER_STATUS_LABELS: Readonly<Record<SyncCenterStatus, string>> = Object.freeze({
  pending: "Pendiente de subir",
  syncing: "Sincronizando",
  synced: "Sincronizado",
  failed: "No se pudo sincronizar",
  blocked: "Bloqueado",
  conflict: "Conflicto",
  manual_review: "Requiere revision",
  local_only: "Solo local",
  offline_waiting: "Esperando conexion",
});

/**
 * Modules with a name here needn't have a filter: "support" and "local" are named, but can't be
 * chosen in FILTERED_MODULES.
 */
const SYNC_MODULE_LABELS: Readonly<Record<string, string>> = Object.freeze({
  sales: "Ventas",
  orders: "Pedidos",
  restaurants: "Restaurante",
  layaways: "Fiados",
  customers: "Clientes",
  inventory: "Inventario",
  suppliers: "Proveedores",
  finance: "Finanzas",
  reversals: "Reversos",
  catalog: "Catalogo",
  chats: "Chats",
  support: "Soporte",
  settings: "Ajustes",
  local: "Local",
});

/** Of a module without a name of its own, its id. */
export function getSyncModuleLabel(moduleId: string): string {
  // An unknown id such as "loyalty" comes back as it is, and an empty one becomes "Local".
  return SYNC_MODULE_LABELS[moduleId] ?? (moduleId || "Local");
}

/**
 * Several entity types can share a module, as sale and cart do. A type that isn't listed reads as
 * undefined.
 */
export const SYNC_ENTITY_MODULES: Readonly<Record<string, string>> = Object.freeze({
  sale: "sales",
  cart: "sales",
  order: "orders",
  restaurant_order: "restaurants",
  layaway: "layaways",
  customer: "customers",
  product: "inventory",
  category: "inventory",
  supplier: "suppliers",
  supplier_purchase: "suppliers",
  supplier_payable: "suppliers",
  supplier_payment: "suppliers",
  finance: "finance",
  settings: "settings",
  internal_chat: "chats",
  support_chat: "support",
});

interface SyncCenterFilter<Value> {
  value: Value;
  label: string;
}

/**
 * In the order given here. Syncing, conflict, local_only and offline_waiting have no choice of
 * their own.
 */
export const SYNC_CENTER_STATUS_FILTERS: readonly SyncCenterFilter<SyncCenterStatusFilter>[] = Object.freeze([
  { value: "all", label: "Todos" },
  { value: "pending", label: "Pendientes" },
  { value: "failed", label: "Fallidos" },
  { value: "manual_review", label: "Revision" },
  { value: "blocked", label: "Bloqueados" },
  { value: "synced", label: "Recientes" },
]);

/**
 * The order here is the order of the choices. The split is at spaces, so an id can't contain one.
 */
const FILTERED_MODULES =
  "sales orders restaurants layaways customers inventory suppliers finance reversals catalog chats settings".split(" ");

/**
 * The labels are looked up while the module loads, so SYNC_MODULE_LABELS must stay declared above
 * this line.
 */
export const SYNC_CENTER_MODULE_FILTERS: readonly SyncCenterFilter<string>[] = Object.freeze([
  { value: "all", label: "Todos" },
  ...FILTERED_MODULES.map((value) => ({ value, label: getSyncModuleLabel(value) })),
]);
