/*
 * Counts open Firestore listeners and the documents they deliver, under a key that the caller
 * picks. Opening, snapshot and closing go through `track`, which does nothing while the debug
 * switch is off and otherwise hands over cleaned arguments. An active entry lives until its last
 * close, while its sums in `listenerTotals` stay. One listener must use the same key for all its
 * steps, or its closing misses the entry that its opening made.
 */
import type { ActiveListener } from "./metrics";
import { entryOf, track } from "./track";

const MAX_WARNINGS = 60;

export function trackFirestoreListenerOpen({ key = "", module = "unknown", collectionPath = "" }): void {
  if (!key) return;
  track("listener-open", { key, module, collectionPath }, (metrics, call, at) => {
    const earlier = metrics.activeListeners[call.key];
    if (earlier) {
      const { module, collectionPath, activeCount } = earlier;
      // This goes up before the entry is spread into its successor below, so the new entry carries
      // the raised number. After two openings of one key it reads 1 with an `activeCount` of 2,
      // while the warning shows the earlier count of 1.
      earlier.duplicates++;
      metrics.duplicateWarnings = [
        { at, key: call.key, module, collectionPath, activeCount },
        ...metrics.duplicateWarnings,
      ].slice(0, MAX_WARNINGS);
      console.warn("[Quorvi Firestore debug] listener duplicado", call.key, module, collectionPath);
    }
    metrics.activeListeners[call.key] = {
      ...(earlier ?? createListener(call.key)),
      module: call.module,
      collectionPath: call.collectionPath,
      openedAt: at,
      activeCount: (earlier?.activeCount ?? 0) + 1,
    };
  });
}

/** Each document of a snapshot counts as one read. */
export function trackFirestoreSnapshot({ key = "", module = "unknown", size = 0 }): void {
  if (!key) return;
  track("snapshot", { key, module, size }, (metrics, call, at) => {
    // A snapshot can arrive for a key with no entry, for example when the switch came on after the
    // opening. It then gets an entry that counts as opened once.
    const listener = metrics.activeListeners[call.key] ?? {
      ...createListener(call.key),
      module: call.module,
      openedAt: at,
      activeCount: 1,
    };
    metrics.activeListeners[call.key] = listener;
    listener.lastSnapshotSize = call.size;
    listener.lastSnapshotAt = at;
    listener.estimatedReads += call.size;

    const { module, collectionPath } = listener;
    const total = entryOf(metrics.listenerTotals, [call.key], {
      module,
      collectionPath,
      estimatedReads: 0,
      snapshots: 0,
      lastSnapshotSize: 0,
      lastSnapshotAt: "",
    });
    Object.assign(total, { module, collectionPath, lastSnapshotSize: call.size, lastSnapshotAt: at });
    total.estimatedReads += call.size;
    total.snapshots++;
    metrics.totalEstimatedReads += call.size;
  });
}

export function trackFirestoreListenerClose({ key = "", module = "unknown" }): void {
  if (!key) return;
  track("listener-close", { key, module }, (metrics, call, at) => {
    const listener = metrics.activeListeners[call.key];
    // After two openings, the first close leaves the entry at 1 and the second removes it. Closing
    // an unknown key changes no counter.
    if (listener && listener.activeCount > 1) {
      listener.activeCount--;
      listener.closedAt = at;
    } else {
      delete metrics.activeListeners[call.key];
    }
  });
}

interface CountedRead {
  key: string;
  module: string;
  collectionPath: string;
}

/** One listener, from when it is opened until it is closed. */
export function countFirestoreListener(listener: CountedRead) {
  trackFirestoreListenerOpen(listener);
  return {
    countSnapshot: (size: number) => trackFirestoreSnapshot({ ...listener, size }),
    close: () => trackFirestoreListenerClose(listener),
  };
}

/** One question to the cloud, from when it is asked until it is answered. */
export async function trackFirestoreRead<Answer>(
  reading: CountedRead,
  ask: () => Promise<Answer>,
  countDocuments: (answer: Answer) => number,
): Promise<Answer> {
  trackFirestoreListenerOpen(reading);
  try {
    const answer = await ask();
    // A rejected `ask` skips this line, so a failed read adds no documents, and `finally` still
    // closes the entry. `countDocuments` runs even while the switch is off.
    trackFirestoreSnapshot({ ...reading, size: countDocuments(answer) });
    return answer;
  } finally {
    trackFirestoreListenerClose(reading);
  }
}

function createListener(key: string): ActiveListener {
  return {
    key,
    module: "",
    collectionPath: "",
    openedAt: "",
    activeCount: 0,
    duplicates: 0,
    lastSnapshotSize: 0,
    lastSnapshotAt: "",
    estimatedReads: 0,
    closedAt: "",
  };
}
