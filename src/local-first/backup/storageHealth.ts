export interface StorageEstimateSummary {
  supported: boolean;
  /** In bytes; nothing where the browser doesn't tell. */
  usage: number;
  quota: number;
  usageLabel: string;
  quotaLabel: string;
  percent: number | null;
  percentLabel: string;
}

interface StoragePersistence {
  supported: boolean;
  /** Null where the browser doesn't tell. */
  persisted: boolean | null;
  requested?: boolean;
}

export interface StorageHealth {
  checkedAt: string;
  estimate: StorageEstimateSummary;
  persistence: StoragePersistence;
  persisted: boolean | null;
  recommendation: string;
}

/** Whether the browser keeps the device's data when it runs out of room. */
export async function checkStoragePersistence({ requestPersistence = false } = {}): Promise<StorageHealth> {
  const [estimate, state] = await Promise.all([getStorageEstimate(), getStoragePersistedState()]);
  const persistence = requestPersistence ? await requestStoragePersistence() : state;
  const persisted = persistence.persisted ?? state.persisted;
  const checkedAt = new Date().toISOString();
  return { checkedAt, estimate, persistence, persisted, recommendation: recommend(persisted) };
}

function recommend(persisted: boolean | null): string {
  if (persisted) return "Este dispositivo acepto proteger los datos locales de Quorvi.";
  return persisted === false
    ? "El navegador no garantizo persistencia. Exporta copias de seguridad con frecuencia."
    : "Este navegador no permite verificar persistencia. Exporta copias de seguridad con frecuencia.";
}

export async function getStorageEstimate(): Promise<StorageEstimateSummary> {
  const supported = typeof navigator.storage?.estimate === "function";
  const answer: StorageEstimate = supported ? await navigator.storage.estimate().catch(() => ({})) : {};
  const { usage = 0, quota = 0 } = answer;
  const percent = quota > 0 ? Math.min(100, Math.round((usage / quota) * 100)) : null;
  return {
    ...{ supported, usage, quota, percent },
    usageLabel: formatStorageSize(usage),
    quotaLabel: quota > 0 ? formatStorageSize(quota) : "No disponible",
    percentLabel: percent === null ? "No disponible" : `${percent}%`,
  };
}

export async function getStoragePersistedState(): Promise<StoragePersistence> {
  const supported = typeof navigator.storage?.persisted === "function";
  return { supported, persisted: supported ? await navigator.storage.persisted().catch(() => null) : null };
}

export async function requestStoragePersistence(): Promise<StoragePersistence> {
  const supported = typeof navigator.storage?.persist === "function";
  const persisted = supported ? await navigator.storage.persist().catch(() => null) : null;
  return { supported, persisted, requested: supported };
}

const MEBIBYTE = 1024 * 1024;

export function formatStorageSize(bytes: number): string {
  if (!(bytes > 0)) return "0 MB";
  const megabytes = bytes / MEBIBYTE;
  if (megabytes < 1024) return `${megabytes.toFixed(megabytes < 10 ? 1 : 0)} MB`;
  const gigabytes = megabytes / 1024;
  return `${gigabytes.toFixed(gigabytes < 10 ? 2 : 1)} GB`;
}
