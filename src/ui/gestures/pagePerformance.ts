import { recordGestureTrace } from "./gestureTraceEntry";

/** What kept the page from answering: long tasks and frames, and how late the browser handed over a touch. */
export interface BlockingEntry {
  type: "longtask" | "long-frame";
  startTime: number;
  duration: number;
}

const MAX_ENTRIES = 180;
const PRESS_EVENTS = ["pointerdown", "touchstart", "mousedown"];
const INPUT_TIMING_REACH_MS = 500;

const blockingEntries: BlockingEntry[] = [];
const inputTimings: PerformanceEventTiming[] = [];
let isObserving = false;

export function observePagePerformance(): void {
  if (isObserving) return;
  isObserving = true;
  observe({ type: "longtask" }, (entry) => keepBlockingEntry("longtask", entry));
  observe({ type: "long-animation-frame" }, (entry) => keepBlockingEntry("long-frame", entry));
  observe({ type: "event", durationThreshold: 16 }, (entry) => {
    if (PRESS_EVENTS.includes(entry.name)) keep(inputTimings, entry as PerformanceEventTiming);
  });
}

export function getBlockingEntries(from: number, to: number): BlockingEntry[] {
  return blockingEntries.filter(({ startTime, duration }) => startTime < to && startTime + duration > from);
}

/** The browser's own account of the press that the page heard of at this moment. */
export function findInputTiming(contactAt: number): PerformanceEventTiming | undefined {
  const distance = ({ processingStart }: PerformanceEventTiming) => Math.abs(processingStart - contactAt);
  const near = inputTimings.filter((timing) => distance(timing) <= INPUT_TIMING_REACH_MS);
  return near.sort((a, b) => distance(a) - distance(b))[0];
}

/** Not every browser observes every kind of entry; missing ones are left out. */
function observe(
  options: PerformanceObserverInit & { durationThreshold?: number },
  take: (entry: PerformanceEntry) => void,
): void {
  try {
    new PerformanceObserver((list) => list.getEntries().forEach(take)).observe({ ...options, buffered: true });
  } catch {
    // This browser doesn't observe them.
  }
}

function keepBlockingEntry(type: BlockingEntry["type"], { startTime, duration }: PerformanceEntry): void {
  recordGestureTrace({ source: "performance", phase: `performance-${type}`, durationMs: duration, startTime });
  keep(blockingEntries, { type, startTime, duration });
}

function keep<Entry>(entries: Entry[], entry: Entry): void {
  entries.push(entry);
  if (entries.length > MAX_ENTRIES) entries.shift();
}
