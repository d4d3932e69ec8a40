/*
 * Keeps the latest slow operations in memory and reports each as a diagnostic warning. Durations
 * come from timing a promise or from two marks on the page's timeline, and both ways end in
 * `recordSlowOperation`.
 */
import { recordDiagnosticEvent } from "./quorviLogger";

interface SlowOperationRecord {
  name: string;
  durationMs: number;
  context: object;
  timestamp: string;
}

const SLOW_MS = 1_200;
const MAX_RECORDS = 40;

const records: SlowOperationRecord[] = [];

export function recordSlowOperation(name: string, durationMs: number, context: object = {}): SlowOperationRecord {
  const record = { name, durationMs: Math.round(durationMs), context, timestamp: new Date().toISOString() };
  records.push(record);
  // Below the limit the count is negative and nothing is removed; with 41 records the oldest one
  // goes.
  records.splice(0, records.length - MAX_RECORDS);
  recordDiagnosticEvent("warn", `Operacion lenta: ${name}`, record);
  return record;
}

/** Runs the step and leaves a record when it took long, also when it failed. */
export async function measureSlowOperation<Result>(
  name: string,
  step: () => Promise<Result>,
  options: { thresholdMs?: number } & Record<string, unknown> = {},
): Promise<Result> {
  const start = performance.now();
  try {
    // The `await` is needed: with a bare `return`, `finally` would run before the step has settled
    // and measure next to nothing.
    return await step();
  } finally {
    const durationMs = performance.now() - start;
    // A threshold of 0 counts as not given, so 1,200 ms applies. The options themselves become the
    // record's context.
    if (durationMs >= (options.thresholdMs || SLOW_MS)) recordSlowOperation(name, durationMs, options);
  }
}

/** Takes the time between two marks of the page's timeline, and returns 0 when one is missing. */
export function recordSlowMeasure(name: string, startMark: string, endMark: string, context: object = {}): number {
  const durationMs = measureMarks(`quorvi:${name}`, `quorvi:${startMark}`, `quorvi:${endMark}`);
  if (durationMs >= SLOW_MS) recordSlowOperation(name, durationMs, context);
  return durationMs;
}

function measureMarks(name: string, startMark: string, endMark: string): number {
  try {
    // The browser throws when a mark with this name doesn't exist.
    return performance.measure(name, startMark, endMark).duration;
  } catch {
    return 0;
  }
}

export function getSlowOperations(): SlowOperationRecord[] {
  return [...records];
}
