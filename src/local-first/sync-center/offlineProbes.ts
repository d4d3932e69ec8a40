import { openLocalDb } from "../localDatabaseConnection";

export interface OfflineWorkerStatus {
  supported: boolean;
  ready: boolean;
  controller: boolean;
  scope?: string;
}

export interface LocalDatabaseStatus {
  supported: boolean;
  ready: boolean;
  error?: string;
}

/** What of Quorvi is on this device, for the report on how ready it is for a day without a network. */
export async function probeOfflineWorker(): Promise<OfflineWorkerStatus> {
  const container = navigator.serviceWorker;
  if (!container) return { supported: false, ready: false, controller: false };
  // The browser's own `ready` waits for ever where there is none.
  const registration = await container.getRegistration("/").catch(() => undefined);
  return {
    supported: true,
    // One that is still being installed opens nothing yet.
    ready: Boolean(registration?.active),
    controller: container.controller !== null,
    scope: registration?.scope ?? "",
  };
}

/** A browser without databases keeps everything in memory, which counts as ready: the application works. */
export async function probeLocalDatabase(): Promise<LocalDatabaseStatus> {
  try {
    await openLocalDb();
    return { supported: true, ready: true };
  } catch (error) {
    const message = error instanceof Error ? error.message : "";
    return { supported: false, ready: false, error: message || "local-database-unavailable" };
  }
}

/** Which of these addresses open without a network. */
export async function probeCachedAddresses(addresses: readonly string[]) {
  const checked = [...new Set(addresses.filter(Boolean))];
  const supported = "caches" in globalThis;
  const cached: string[] = [];
  for (const address of supported ? checked : []) {
    if (await caches.match(address).catch(() => undefined)) cached.push(address);
  }
  return { supported, ...countAddresses(checked, cached) };
}

export function countAddresses(checked: readonly string[], cached: readonly string[]) {
  const missing = checked.filter((address) => !cached.includes(address));
  return { checked, cached, missing, cachedCount: cached.length, missingCount: missing.length };
}

/** As the stored files are named. Empty for another site's address. */
export function toSameOriginPath(address: string): string {
  try {
    const { origin, pathname, search } = new URL(address, location.origin);
    return origin === location.origin ? pathname + search : "";
  } catch {
    return address.startsWith("/") ? address : "";
  }
}
