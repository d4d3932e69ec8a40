/** How much of a buyer's device a catalog's photos may take. */
import { isCacheablePublicResponse, isMissingFile } from "./storedFiles";

const PUBLIC_CATALOG_OFFLINE_STORAGE_LIMIT_BYTES_DEFAULT = 5 * 1024 ** 3;

export interface BudgetOptions {
  limitBytes?: unknown;
  /** The store lifted the limit. */
  unlimited?: boolean;
  /** A product's first photo is kept beyond the limit too. */
  required?: boolean;
}

interface StorageEstimate {
  usageBytes: number;
  quotaBytes: number;
}

interface MediaWriteResult {
  cached: boolean;
  /** The budget is used up. */
  limited: boolean;
  skipped: boolean;
  sizeBytes: number;
  limitBytes: number;
  estimatedUsageBytes: number;
  estimatedQuotaBytes: number;
}

export function normalizePublicCatalogOfflineLimitBytes(bytes?: unknown): number {
  const limit = Number(bytes);
  const isLimit = Number.isFinite(limit) && limit > 0;
  return isLimit ? Math.max(1, Math.round(limit)) : PUBLIC_CATALOG_OFFLINE_STORAGE_LIMIT_BYTES_DEFAULT;
}

/** How much the site keeps on this device in all. Zeros where the browser doesn't tell. */
export async function getPublicCatalogStorageEstimate(): Promise<StorageEstimate> {
  const { usage = 0, quota = 0 } = (await navigator.storage?.estimate?.().catch(() => undefined)) ?? {};
  return { usageBytes: Math.max(0, usage), quotaBytes: Math.max(0, quota) };
}

/** The device may have less room than the store allows. */
export function getPublicCatalogEffectiveStorageLimitBytes(
  limitBytes: unknown,
  { quotaBytes }: StorageEstimate,
): number {
  const limit = normalizePublicCatalogOfflineLimitBytes(limitBytes);
  return quotaBytes > 0 ? Math.min(limit, quotaBytes) : limit;
}

async function getPublicCatalogResponseSizeBytes(response: Response): Promise<number> {
  if (response.type === "opaque") return 0;
  const stated = Number(response.headers.get("Content-Length"));
  if (stated > 0) return stated;
  const body = await response
    .clone()
    .blob()
    .catch(() => undefined);
  return body?.size ?? 0;
}

/** Keeps a copy of a catalog's photo, if there is room for it. */
export async function putPublicCatalogMediaResponse(
  cache: Cache,
  address: string,
  response: Response,
  { limitBytes, unlimited = false, required = false }: BudgetOptions = {},
): Promise<MediaWriteResult> {
  const limit = normalizePublicCatalogOfflineLimitBytes(limitBytes);
  const sizeBytes = await getPublicCatalogResponseSizeBytes(response);
  const measure = async () => (unlimited ? { usageBytes: 0, quotaBytes: 0 } : getPublicCatalogStorageEstimate());
  const before = await measure();
  const describe = ({ usageBytes, quotaBytes }: StorageEstimate) => ({
    sizeBytes,
    limitBytes: limit,
    estimatedUsageBytes: usageBytes,
    estimatedQuotaBytes: quotaBytes,
  });
  if (!isCacheablePublicResponse(response) || isMissingFile(address, response)) {
    return { cached: false, limited: false, skipped: false, ...describe(before) };
  }

  const effectiveLimit = getPublicCatalogEffectiveStorageLimitBytes(limit, before);
  const isFull = before.usageBytes > 0 && before.usageBytes + sizeBytes >= effectiveLimit;
  if (isFull && !unlimited && !required) return { cached: false, limited: true, skipped: true, ...describe(before) };
  try {
    await cache.put(address, response.clone());
  } catch {
    const cached = Boolean(await cache.match(address, { ignoreVary: true }));
    return { cached, limited: !unlimited, skipped: true, ...describe(before) };
  }
  const after = await measure();
  return {
    cached: true,
    limited: !unlimited && after.usageBytes >= effectiveLimit,
    skipped: false,
    ...describe(after),
  };
}
