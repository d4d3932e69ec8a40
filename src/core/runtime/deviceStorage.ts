/** Browsers can refuse storage altogether, or be full: then nothing is found, and nothing kept. */
export type StorageArea = "localStorage" | "sessionStorage";

/** Whether the browser refuses even the look at it, as it does once somebody has blocked all cookies. */
export function isStorageRefused(): boolean {
  try {
    return globalThis.localStorage === null;
  } catch {
    return true;
  }
}

export function readStored(key: string, area: StorageArea = "localStorage"): string | null {
  try {
    return globalThis[area].getItem(key);
  } catch {
    return null;
  }
}

export function writeStored(key: string, value: string, area: StorageArea = "localStorage"): boolean {
  try {
    globalThis[area].setItem(key, value);
    return true;
  } catch {
    return false;
  }
}

export function removeStored(key: string, area: StorageArea = "localStorage"): void {
  try {
    globalThis[area].removeItem(key);
  } catch {
    // Storage that can't be reached counts as empty.
  }
}

/** A stored JSON value of any form, or undefined when there is none that can be read. */
export function readStoredJson(key: string, area: StorageArea = "localStorage"): unknown {
  const text = readStored(key, area);
  // Most often there is none, and an error takes long to make.
  if (!text) return undefined;
  try {
    return JSON.parse(text) as unknown;
  } catch {
    return undefined;
  }
}

export function listStoredKeys(area: StorageArea = "localStorage"): string[] {
  try {
    const storage = globalThis[area];
    return Array.from({ length: storage.length }, (_, index) => storage.key(index) ?? "");
  } catch {
    return [];
  }
}
