import type { StoreCollection } from "../rules/storeCollections";

/** How each collection of a store travels between the cloud and the device. */
interface CollectionSettings {
  /** Documents in one read. */
  pageSize: number;
  /** How many of the newest documents are followed live. */
  liveLimit?: number;
  /** Its store in the device's database. */
  localStore: string;
  /** Names it in the report of records that the cloud no longer has; without one it isn't in the report. */
  removalLabel?: string;
}

const settings = {
  inventory: { pageSize: 250, localStore: "inventory", removalLabel: "inventario" },
  customers: { pageSize: 250, localStore: "customers", removalLabel: "clientes" },
  sales: { pageSize: 250, localStore: "sales", removalLabel: "ventas" },
  finances: { pageSize: 250, localStore: "finances", removalLabel: "finanzas" },
  discount_requests: { pageSize: 100, localStore: "discount_requests" },
  shifts: { pageSize: 100, localStore: "shifts" },
  saved_carts: { pageSize: 100, localStore: "carts", removalLabel: "carritos guardados" },
  authorization_logs: { pageSize: 200, localStore: "authorization_logs" },
  layaways: { pageSize: 200, liveLimit: 120, localStore: "layaways", removalLabel: "fiados" },
  orders: { pageSize: 200, liveLimit: 160, localStore: "orders", removalLabel: "pedidos" },
  suppliers: { pageSize: 200, localStore: "suppliers", removalLabel: "proveedores" },
  supplier_purchases: { pageSize: 250, localStore: "supplier_purchases", removalLabel: "compras a proveedores" },
  supplier_payables: { pageSize: 250, localStore: "supplier_payables", removalLabel: "deudas a proveedores" },
  supplier_payments: { pageSize: 250, localStore: "supplier_payments", removalLabel: "pagos a proveedores" },
  support_chats: { pageSize: 40, liveLimit: 40, localStore: "support_chats" },
  internal_chats: { pageSize: 40, liveLimit: 40, localStore: "internal_chats" },
} as const satisfies Partial<Record<StoreCollection, CollectionSettings>>;

/** Collections whose lists in memory hold records of several stores. A merge replaces those of one store only. */
export type SyncedCollection = keyof typeof settings;
export const syncedCollections = Object.keys(settings) as SyncedCollection[];

export const liveCollections: readonly SyncedCollection[] = ["orders", "layaways", "support_chats", "internal_chats"];

const OTHER_PAGE_SIZE = 200;
const OTHER_LIVE_LIMIT = 80;

type DevicePlace = (typeof settings)[SyncedCollection]["localStore"];

function find(collectionName: string): (CollectionSettings & { localStore: DevicePlace }) | undefined {
  return Object.hasOwn(settings, collectionName) ? settings[collectionName as SyncedCollection] : undefined;
}

export const getSyncPageSize = (collectionName: string) => find(collectionName)?.pageSize ?? OTHER_PAGE_SIZE;
export const getLiveListenerLimit = (collectionName: string) => find(collectionName)?.liveLimit ?? OTHER_LIVE_LIMIT;
export const getCollectionRemovalLabel = (collectionName: string) => find(collectionName)?.removalLabel;

/** The store in the device's database. Empty for a collection that the device doesn't keep. */
export function getLocalStoreNameForCollection(collectionName: SyncedCollection): DevicePlace;
export function getLocalStoreNameForCollection(collectionName: string): DevicePlace | "";
export function getLocalStoreNameForCollection(collectionName: string): DevicePlace | "" {
  return find(collectionName)?.localStore ?? "";
}
