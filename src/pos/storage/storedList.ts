import { isRecord } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { readStored, removeStored, type StorageArea, writeStored } from "../../core/runtime/deviceStorage";

const KEPT_FOR_MS = 21 * 24 * 60 * 60 * 1_000;

const changes = new EventTarget();
const keyStarts: string[] = [];

interface StoredListRules<Entry> {
  name: string;
  limit: number;
  /** Names an entry; an empty name drops it. Of several with one name, a single one stays. */
  getIdentity: (entry: Entry) => string;
  /** When it began to age. */
  getTime?: (entry: Entry) => unknown;
}

/**
 * A short list of the sale screen that this device keeps for a store, newest first. What is old, unreadable or beyond the
 * limit goes when the list is next read or written.
 */
export function createStoredList<Entry extends object>({ name, limit, getIdentity, getTime }: StoredListRules<Entry>) {
  const keyStart = `quorvi-pos-${name}-v1:`;
  keyStarts.push(keyStart);

  function load(storeId: string): Entry[] {
    const stored = readOrRemoveJson(getKey(storeId));
    const entries = choose(asArray(stored).filter(isRecord) as Entry[]);
    if (stored !== undefined && entries.length !== asArray(stored).length) write(storeId, entries);
    return entries;
  }

  function save(storeId: string, entries: readonly Entry[]): boolean {
    const isWritten = write(storeId, entries);
    if (isWritten) changes.dispatchEvent(new Event("change"));
    return isWritten;
  }

  function write(storeId: string, entries: readonly Entry[]): boolean {
    const key = getKey(storeId);
    return key !== "" && writeStored(key, JSON.stringify(choose(entries)));
  }

  function getKey(storeId: string): string {
    const id = toText(storeId).trim();
    return id && keyStart + id;
  }

  function choose(entries: readonly Entry[]): Entry[] {
    const seen = new Set([""]);
    return entries
      .filter((entry) => {
        const identity = getIdentity(entry);
        if (seen.has(identity) || !isWithinRetention(getTime?.(entry))) return false;
        return seen.add(identity);
      })
      .slice(0, limit);
  }

  return { load, save, getKey };
}

/** Calls after each change of such a list, in this window or another, whose cart changes with every tap. */
export function onStoredListChange(follow: () => void): () => void {
  const followOther = ({ key }: StorageEvent) => {
    if (!key || keyStarts.some((start) => key.startsWith(start))) follow();
  };
  changes.addEventListener("change", follow);
  window.addEventListener("storage", followOther);
  return () => {
    changes.removeEventListener("change", follow);
    window.removeEventListener("storage", followOther);
  };
}

/** Whether the time is recent enough. One that can't be read never expires. */
function isWithinRetention(time: unknown): boolean {
  const age = Date.now() - Date.parse(toText(time));
  return Number.isNaN(age) || age < KEPT_FOR_MS;
}

/** A text that isn't JSON would only fail again. */
export function readOrRemoveJson(key: string, area?: StorageArea): unknown {
  const text = key ? readStored(key, area) : null;
  if (text === null) return undefined;
  try {
    return JSON.parse(text) as unknown;
  } catch {
    removeStored(key, area);
    return undefined;
  }
}
