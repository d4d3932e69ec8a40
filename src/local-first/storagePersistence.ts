/*
 * Asks the browser how much room is used and whether it promises to keep the data, and words the
 * answers for the person. The estimate and the present state are read side by side, and the
 * promise itself is requested afterwards, only if the caller wants that. A browser function that
 * is absent or rejects becomes null or zero, so the rest of the result still arrives.
 */
import { withTimeout } from "../core/runtime/timeLimits";

const MIB = 1024 * 1024;
const UNKNOWN = "No disponible";

export type StorageHealth = Awaited<ReturnType<typeof checkStoragePersistence>>;

/** Whether the browser keeps this device's data when room gets scarce, and how much room there is. */
export async function checkStoragePersistence({ requestPersistence = false } = {}) {
  const [estimate, state] = await Promise.all([getStorageEstimate(), getStoragePersistedState()]);
  const persistence = requestPersistence ? await requestStoragePersistence() : state;
  // A request without an answer leaves null, and then the state read before it counts. False is an
  // answer, so it stays.
  const persisted = persistence.persisted ?? state.persisted;
  const checkedAt = new Date().toISOString();
  return { checkedAt, estimate, persistence, persisted, recommendation: getRecommendation(persisted) };
}

function getRecommendation(persisted: boolean | null): string {
  if (persisted) return "Este dispositivo acepto proteger los datos locales de Quorvi.";
  const problem =
    persisted === false
      ? "El navegador no garantizo persistencia."
      : "Este navegador no permite verificar persistencia.";
  return `${problem} Exporta copias de seguridad con frecuencia.`;
}

async function getStorageEstimate() {
  const supported = typeof navigator.storage?.estimate === "function";
  const found: StorageEstimate = supported ? await navigator.storage.estimate().catch(() => ({})) : {};
  const { usage = 0, quota = 0 } = found;
  // Usage 1 of quota 4 gives 25. Without a quota there is no percentage, which also avoids
  // dividing by zero, and a usage above the quota stops at 100.
  const percent = quota > 0 ? Math.min(100, Math.round((usage / quota) * 100)) : null;
  return {
    supported,
    usage,
    quota,
    percent,
    usageLabel: formatStorageSize(usage),
    quotaLabel: quota > 0 ? formatStorageSize(quota) : UNKNOWN,
    percentLabel: percent === null ? UNKNOWN : `${percent}%`,
  };
}

interface PersistedState {
  supported: boolean;
  /** Null when the browser doesn't say. */
  persisted: boolean | null;
  requested?: true;
}

async function getStoragePersistedState(): Promise<PersistedState> {
  const supported = typeof navigator.storage?.persisted === "function";
  return { supported, persisted: supported ? await navigator.storage.persisted().catch(() => null) : null };
}

/** Firefox asks the person, and answers only once they do. */
const QUESTION_LIMIT_MS = 5_000;

async function requestStoragePersistence(): Promise<PersistedState> {
  const supported = typeof navigator.storage?.persist === "function";
  const persisted = supported
    ? await withTimeout(navigator.storage.persist(), QUESTION_LIMIT_MS).catch(() => null)
    : null;
  return { supported, persisted, requested: true };
}

/** "5.0 MB", "12 MB", "3.00 GB" */
export function formatStorageSize(bytes: number): string {
  const size = bytes / MIB;
  // Put as a negation so that NaN ends here too, with zero and negative counts.
  if (!(size > 0)) return "0 MB";
  if (size < 1024) return `${size.toFixed(size < 10 ? 1 : 0)} MB`;
  const largeSize = size / 1024;
  return `${largeSize.toFixed(largeSize < 10 ? 2 : 1)} GB`;
}
