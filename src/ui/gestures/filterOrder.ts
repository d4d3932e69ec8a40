import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";

/** The saved order of those that still exist, followed by the new ones. */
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
