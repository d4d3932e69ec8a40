import { readStoredJson, writeStored } from "../runtime/deviceStorage";

/** What touches did last, to explain a press that went wrong. It reaches the storage only with a copied report. */
const TRACE_KEY = "quorvi-gesture-trace-v1";
const MAX_ENTRIES = 180;

let trace: object[] = [];

export function appendGestureTrace(entries: object | object[]): void {
  trace = [...trace, ...(Array.isArray(entries) ? entries : [entries])].slice(-MAX_ENTRIES);
}

export function getGestureTraces(): object[] {
  return [...trace];
}

export function persistGestureTraces(): void {
  if (!trace.length) return;
  const stored = readStoredJson(TRACE_KEY);
  const earlier: unknown[] = Array.isArray(stored) ? stored : [];
  writeStored(TRACE_KEY, JSON.stringify([...earlier, ...trace].slice(-MAX_ENTRIES)));
}
