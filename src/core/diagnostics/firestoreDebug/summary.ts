/*
 * Turns the live debug counters into a report for the console: keyed maps become lists, mostly
 * with the largest figures first, and the event log shrinks to its newest part.
 * `getFirestoreDebugSummary` prints that report and hands the same object back. Building it
 * changes no counter.
 */
import { type FirestoreDebugMetrics, getFirestoreDebugMetrics, isFirestoreDebugEnabled } from "./metrics";

declare global {
  interface Window {
    /** For support work in the browser's console; the technical report holds what it answers. */
    quorviFirestoreDebugSummary?: typeof getFirestoreDebugSummary;
  }
}

const RECENT_EVENTS = 30;

type FirestoreDebugSummary = ReturnType<typeof summarize>;

/** Prints the counters to the developer console and returns them; nothing while the switch is off. */
export function getFirestoreDebugSummary(): FirestoreDebugSummary | undefined {
  if (!isFirestoreDebugEnabled()) return undefined;
  const summary = summarize(getFirestoreDebugMetrics());
  console.groupCollapsed("[Quorvi Firestore debug] resumen local");
  console.table(summary.activeListeners);
  console.table(summary.listenerTotals);
  console.table(summary.writeTotals);
  console.table(summary.localFirstTotals);
  console.table(summary.localFirstSyncTotals);
  console.table(summary.localFirstRefreshTotals);
  console.table(summary.localSummaryTotals);
  console.info(summary);
  console.groupEnd();
  return summary;
}

/**
 * Taking `events` out of the rest keeps the full log out of the report. The log is newest first,
 * so a cut from its start gives the latest 30. The copy is shallow: the entries are still the live
 * ones, and changing them would change the counters.
 */
function summarize({ events, ...metrics }: FirestoreDebugMetrics) {
  return {
    ...metrics,
    activeListeners: Object.values(metrics.activeListeners),
    listenerTotals: largestFirst(metrics.listenerTotals, ({ estimatedReads }) => estimatedReads),
    writeTotals: largestFirst(metrics.writeTotals, ({ count }) => count),
    localFirstTotals: largestFirst(metrics.localFirstTotals, ({ recordsLoaded }) => recordsLoaded),
    localFirstSyncTotals: largestFirst(metrics.localFirstSyncTotals, ({ records }) => records),
    localFirstRefreshTotals: largestFirst(metrics.localFirstRefreshTotals, ({ records }) => records),
    localSummaryTotals: largestFirst(metrics.localSummaryTotals, ({ records }) => records),
    recentEvents: events.slice(0, RECENT_EVENTS),
  };
}

/**
 * `Object.values` makes a new array, so sorting leaves the map alone. Figures of 3, 10 and 7 come
 * out as 10, 7, 3, and equal ones keep the map's order.
 */
function largestFirst<Entry>(entries: Record<string, Entry>, figure: (entry: Entry) => number): Entry[] {
  return Object.values(entries).sort((a, b) => figure(b) - figure(a));
}
