import { readStoredJson, writeStored } from "../runtime/deviceStorage";

/** What touches did last, to explain a press that went wrong. It reaches the storage only with a copied report. */
const TRACE_KEY = "quorvi-gesture-trace-v1";
const MAX_ENTRIES = 180;

type Entry = object | (() => object);

const trace: Entry[] = [];

/** A function describes its entry when somebody reads it: while a finger is on its way there is no time for that. */
export function appendGestureTrace(entries: Entry | Entry[]): void {
  trace.push(...(Array.isArray(entries) ? entries : [entries]));
  trace.splice(0, trace.length - MAX_ENTRIES);
}

export function getGestureTraces(): object[] {
  return trace.map((entry) => (typeof entry === "function" ? entry() : entry));
}

export function persistGestureTraces(): void {
  if (!trace.length) return;
  const stored = readStoredJson(TRACE_KEY);
  const earlier: unknown[] = Array.isArray(stored) ? stored : [];
  writeStored(TRACE_KEY, JSON.stringify([...earlier, ...getGestureTraces()].slice(-MAX_ENTRIES)));
}
