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
  const cleanCall = cleanArguments(call);
  count(getFirestoreDebugMetrics(), cleanCall, new Date().toISOString());
  recordDebugEvent({ ...cleanCall, type });
}

/** Texts go through the key rule and amounts stay at nothing or above; lists, records and flags are the tracker's own. */
function cleanArguments<Call extends object>(call: Call): Call {
  const clean = (value: unknown) => {
    if (typeof value === "string") return sanitizeDebugKey(value);
    return typeof value === "number" ? clampAmount(value) : value;
  };
  return Object.fromEntries(Object.entries(call).map(([name, value]) => [name, clean(value)])) as Call;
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
