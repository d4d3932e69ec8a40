import { toFields } from "../core/rules/cloudValues";
import { toLowerText } from "../core/rules/text";

const GIGABYTE = 1024 ** 3;

/** The space that a store's photos may take on a buyer's device. */
export interface CatalogOfflineStorageLimit {
  unlimited: boolean;
  limitGb: number;
  limitBytes: number;
}

/**
 * The settings have had different names over the years. The first one that exists is used, and the record's own fields
 * come before its `settings`.
 */
const PREFIXES = ["catalogOffline", "publicCatalogOffline", "offline"];

export function resolveCatalogOfflineStorageLimit(catalog: object): CatalogOfflineStorageLimit {
  const record = toFields(catalog);
  const places = [record, toFields(record.settings)];
  const read = (name: string) =>
    places.flatMap((place) => PREFIXES.map((prefix) => place[prefix + name])).find((value) => value != null);
  const limitGb = clampOfflineLimitGb(read("StorageLimitGb"));
  return {
    unlimited: ["true", "unlimited", "ilimitado"].includes(toLowerText(read("StorageUnlimited")).trim()),
    limitGb,
    limitBytes: Math.round(limitGb * GIGABYTE),
  };
}

export function clampOfflineLimitGb(value: unknown): number {
  const limit = Number(value);
  return limit > 0 ? Math.min(100, Math.max(0.25, limit)) : 5;
}

export function formatOfflineMediaLimit(bytes: unknown): string {
  const gigabytes = Number(bytes) / GIGABYTE;
  if (!(gigabytes > 0)) return "5 GB";
  const maximumFractionDigits = gigabytes >= 10 ? 0 : 2;
  return `${gigabytes.toLocaleString("es-CO", { maximumFractionDigits })} GB`;
}

/** Tells a buyer that the catalog's pictures don't all fit on the device. */
export function buildOfflineStorageLimitMessage({
  offlineMediaLimitBytes,
}: {
  offlineMediaLimitBytes?: unknown;
}): string {
  const limit = formatOfflineMediaLimit(offlineMediaLimitBytes);
  return `Límite de almacenamiento offline alcanzado. Tu catálogo es muy pesado y ya ocupa ${limit}; lo limitamos para no abusar de tu almacenamiento. Algunos productos no se mostrarán completos sin internet. Puedes dejarlo así o desbloquear el límite en ajustes del catálogo.`;
}
