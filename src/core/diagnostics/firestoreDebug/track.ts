import {
  clampAmount,
  type FirestoreDebugMetrics,
  getFirestoreDebugMetrics,
  isFirestoreDebugEnabled,
  recordDebugEvent,
  sanitizeDebugKey,
} from "./metrics";

/** Counts one call and logs it under this type with its cleaned arguments; nothing at all while the switch is off. */
export function track<Call extends object>(
  type: string,
  call: Call,
  count: (metrics: FirestoreDebugMetrics, call: Call, at: string) => void,
): void {
  if (!isFirestoreDebugEnabled()) return;
  const cleanCall = clean(call) as Call;
  const at = new Date().toISOString();
  count(getFirestoreDebugMetrics(), cleanCall, at);
  recordDebugEvent({ at, type, ...cleanCall });
}

/** Texts go through the key rule, and amounts stay at nothing or above. */
function clean(value: unknown): unknown {
  if (typeof value === "string") return sanitizeDebugKey(value);
  if (typeof value === "number") return clampAmount(value);
  if (typeof value !== "object" || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [sanitizeDebugKey(name), clean(member)]));
}

/** The entry of a map under the key that these texts form, made from `initial` when it is new. */
export function entryOf<Entry extends { key: string }>(
  entries: Record<string, Entry>,
  names: string[],
  initial: Omit<Entry, "key">,
): Entry {
  const key = sanitizeDebugKey(names.join(":"));
  const entry = entries[key] ?? ({ key, ...initial } as Entry);
  entries[key] = entry;
  return entry;
}
