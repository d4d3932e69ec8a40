import { drawRandomCharacters } from "../../core/rules/codes";
import type { StoreCollection } from "../../core/rules/storeCollections";
import { joinNames, toText } from "../../core/rules/text";
import type { LocalStoreName } from "../localDatabaseSchema";
import { cacheLocalSetting, getCachedLocalSetting } from "../localSettings";

/**
 * A store's document tells which parts of the store changed last, and when. Each device keeps the markers that it has
 * caught up with, and reads a part again when its marker moved: also for a sale that reached the cloud late, with the
 * old date at which it was made.
 */
const MODULES = {
  inventory: { collections: ["inventory"], localStore: "inventory", label: "inventario" },
  customers: { collections: ["customers"], localStore: "customers", label: "clientes" },
  sales: { collections: ["sales"], localStore: "sales", label: "ventas" },
  orders: { collections: ["orders"], localStore: "orders", label: "pedidos" },
  layaways: { collections: ["layaways"], localStore: "layaways", label: "fiados" },
  finances: { collections: ["finances"], localStore: "finances", label: "finanzas" },
  saved_carts: { collections: ["saved_carts"], localStore: "carts", label: "carritos guardados" },
  suppliers: {
    collections: ["suppliers", "supplier_purchases", "supplier_payables", "supplier_payments"],
    localStore: "suppliers",
    label: "proveedores",
  },
  authorizations: {
    collections: ["authorization_logs", "discount_requests", "shifts"],
    localStore: "authorization_logs",
    label: "autorizaciones y cajas",
  },
  imports: { collections: ["imports"], localStore: "imports", label: "importaciones" },
  settings: { collections: [], localStore: "storeSnapshot", label: "configuracion" },
} as const satisfies Record<string, Module>;

interface Module {
  collections: readonly SyncedCollection[];
  /** What the device reads again. */
  localStore: LocalStoreName;
  label: string;
}

type SyncedCollection = StoreCollection | "imports";
export type LocalSyncModule = keyof typeof MODULES;

export const LOCAL_SYNC_MODULES = Object.keys(MODULES) as LocalSyncModule[];

interface LocalSyncMarker {
  version: string;
  updatedAt: string;
  reason?: string;
  schemaVersion?: number;
}

export type LocalSyncModuleMarkers = Partial<Record<LocalSyncModule, LocalSyncMarker>>;

const MAX_REASON_LENGTH = 80;
/** Nobody writes longer ones. */
const MAX_VERSION_LENGTH = 60;

/** The known ones among them, each once. */
export function normalizeLocalSyncModules(modules: readonly string[]): LocalSyncModule[] {
  const names = modules.map((name) => name.trim());
  return [...new Set(names)].filter((name) => Object.hasOwn(MODULES, name)) as LocalSyncModule[];
}

/** Older versions stored a marker as its bare time. */
function normalizeLocalSyncMarker(marker: unknown): LocalSyncMarker | null {
  if (typeof marker === "string") return marker.trim() ? { version: marker.trim(), updatedAt: marker.trim() } : null;
  if (typeof marker !== "object" || marker === null) return null;
  const { version, updatedAt, date, reason, schemaVersion } = marker as Record<string, unknown>;
  const knownVersion = toText(version || updatedAt || date).trim();
  if (!knownVersion) return null;
  return {
    version: knownVersion,
    updatedAt: toText(updatedAt).trim() || knownVersion,
    reason: toText(reason).trim().slice(0, MAX_REASON_LENGTH),
    schemaVersion: Number(schemaVersion) || 1,
  };
}

export function normalizeLocalSyncMarkers(markers: unknown): LocalSyncModuleMarkers {
  const stored = Object(markers) as Record<string, unknown>;
  const known = LOCAL_SYNC_MODULES.map((module) => [module, normalizeLocalSyncMarker(stored[module])] as const);
  return Object.fromEntries(known.filter(([, marker]) => marker !== null));
}

/** The same markers, whole and as short as the cloud wants them, whoever wrote them. */
export function shortenLocalSyncMarkers(markers: LocalSyncModuleMarkers): LocalSyncModuleMarkers {
  const shorten = ({ version, updatedAt, reason = "", schemaVersion = 1 }: LocalSyncMarker): LocalSyncMarker => ({
    version: version.slice(0, MAX_VERSION_LENGTH),
    updatedAt: updatedAt.slice(0, MAX_VERSION_LENGTH),
    reason,
    schemaVersion,
  });
  return Object.fromEntries(Object.entries(markers).map(([module, marker]) => [module, shorten(marker)]));
}

/**
 * Begins the reason of a change that its author can't show to buyers: a function, or a device whose profile may not
 * publish. The store's other devices do it.
 */
const UNPUBLISHED = "unpublished:";

export const nameUnpublishedChange = (reason: string) => UNPUBLISHED + reason;

export const isUnpublishedChange = (marker: LocalSyncMarker | undefined) =>
  marker?.reason?.startsWith(UNPUBLISHED) === true;

interface MarkerOptions {
  now?: string;
  reason?: string;
}

export function buildLocalSyncMarkers(
  modules: readonly string[],
  { now = new Date().toISOString(), reason = "" }: MarkerOptions = {},
): LocalSyncModuleMarkers {
  const shownReason = reason.trim().slice(0, MAX_REASON_LENGTH) || "write";
  // Two changes at the same moment need different marks: otherwise what another device wrote between them would never
  // be read.
  const mark = drawRandomCharacters(6);
  const build = (module: LocalSyncModule) => ({
    version: `${now}:${module}:${mark}`,
    updatedAt: now,
    reason: shownReason,
    schemaVersion: 1,
  });
  return Object.fromEntries(normalizeLocalSyncModules(modules).map((module) => [module, build(module)]));
}

/** What a store's document holds of this. */
interface LocalSyncState {
  schemaVersion: number;
  updatedAt: string;
  modules: LocalSyncModuleMarkers;
}

export interface LocalSyncMarkerPatch {
  localSync: LocalSyncState;
  updatedAt: string;
}

/** For the store's document, in which the other modules keep their markers. */
export function buildLocalSyncMarkerPatch(
  modules: readonly string[],
  { now = new Date().toISOString(), reason }: MarkerOptions = {},
): { patch: LocalSyncMarkerPatch; markers: LocalSyncModuleMarkers } {
  const markers = buildLocalSyncMarkers(modules, { now, reason });
  return { markers, patch: { localSync: { schemaVersion: 1, updatedAt: now, modules: markers }, updatedAt: now } };
}

/** Those whose marker in the cloud isn't the one that this device has caught up with. */
export function listChangedLocalSyncModules(
  cloudMarkers: unknown,
  localMarkers: unknown,
  candidates: readonly string[] = LOCAL_SYNC_MODULES,
): LocalSyncModule[] {
  const cloud = normalizeLocalSyncMarkers(cloudMarkers);
  const local = normalizeLocalSyncMarkers(localMarkers);
  return normalizeLocalSyncModules(candidates).filter(
    (module) => cloud[module] && cloud[module].version !== local[module]?.version,
  );
}

export function listLocalSyncCollections(modules: readonly string[]): SyncedCollection[] {
  return normalizeLocalSyncModules(modules).flatMap((module) => MODULES[module].collections);
}

/** Those that have something of these collections in them. */
export function listLocalSyncModules(collectionNames: readonly string[]): LocalSyncModule[] {
  return LOCAL_SYNC_MODULES.filter((module) =>
    listLocalSyncCollections([module]).some((own) => collectionNames.includes(own)),
  );
}

/** "inventario, ventas y pedidos" */
export function formatLocalSyncModuleList(modules: readonly string[]): string {
  return joinNames(normalizeLocalSyncModules(modules).map((module) => MODULES[module].label));
}

const getLocalSyncMarkersKey = (storeId: string) => `local-sync-modules:${storeId.trim()}`;

/** Nothing when they can't be read: then every part counts as changed. */
export async function readLocalSyncModuleMarkers(storeId: string): Promise<LocalSyncModuleMarkers> {
  if (!storeId.trim()) return {};
  const stored = await getCachedLocalSetting(getLocalSyncMarkersKey(storeId)).catch(() => null);
  return normalizeLocalSyncMarkers((stored as LocalSyncState | null)?.modules);
}

/** Takes the whole map that the device has caught up with. Null when it wasn't kept. */
export async function saveLocalSyncModuleMarkers(storeId: string, markers: unknown): Promise<LocalSyncState | null> {
  if (!storeId.trim()) return null;
  const updatedAt = new Date().toISOString();
  const state: LocalSyncState = { schemaVersion: 1, modules: normalizeLocalSyncMarkers(markers), updatedAt };
  const saving = cacheLocalSetting(getLocalSyncMarkersKey(storeId), state, { storeId: storeId.trim(), updatedAt });
  return saving.then(
    () => state,
    () => null,
  );
}
