import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";

/** What was saved, as far as it still exists, and after it what is new. */
export function mergeFilterOrder(savedIds: string[], ids: string[]): string[] {
  const known = new Set(ids);
  return [...new Set([...savedIds.filter((id) => known.has(id)), ...ids])];
}

export function readFilterOrder(storageKey: string): string[] {
  const saved = storageKey ? readStoredJson(storageKey) : undefined;
  return Array.isArray(saved) ? saved.map(String) : [];
}

export function writeFilterOrder(storageKey: string, ids: string[]): void {
  if (storageKey) writeStored(storageKey, JSON.stringify(ids));
}
