/**
 * Sends what waits, pass by pass, until nothing is left or nothing moves any more.
 *
 *   resting ── a local change, the network, a person ──> sending ── nothing left ──> resting
 *                                                         │   ▲
 *                                          nothing moves  │   │  after 1.8 s, 5 s, 15 s, 15 s …
 *                                                         ▼   │
 *                                                        pausing
 */
export interface SyncLoop {
  /** At once, or right after what is being sent already. */
  sendNow(): void;
  /** The same, for a person who wants to hear how it went. */
  sendForPerson(): void;
  /** For a change of which it isn't known whether somebody sends it. */
  sendSoon(): void;
  isSending(): boolean;
  /** A pass that has begun comes to its end, unheard. */
  stop(): void;
}

export interface PassCounts {
  synced: number;
  failed: number;
  conflicts: number;
  /** Nobody knows how to send them, or they were taken back meanwhile. */
  skipped: number;
}

/** What became of all passes together. Of changes that failed several times, only the last time counts. */
export interface SyncRun extends PassCounts {
  isForPerson: boolean;
}

interface SyncLoopWork {
  /** The names of the changes that a pass would take. */
  listUnsent(): Promise<string[]>;
  /** Sends some of them. */
  runPass(): Promise<PassCounts>;
  onRunEnd(run: SyncRun): void;
}

const SOON_MS = 1_800;
const LATER_MS = 5_000;
const MUCH_LATER_MS = 15_000;
const NOTHING: PassCounts = { synced: 0, failed: 0, conflicts: 0, skipped: 0 };

export function createSyncLoop({ listUnsent, runPass, onRunEnd }: SyncLoopWork): SyncLoop {
  let isSending = false;
  let isStopped = false;
  let isMoreWanted = false;
  let isForPerson = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** How often the same changes have stayed where they were. */
  let standstill = { changes: "", count: 0 };

  async function send(): Promise<void> {
    isSending = true;
    clearTimeout(timer);
    timer = undefined;
    let total = NOTHING;
    let unsent: string[] = [];
    let pass = NOTHING;
    let lastSent = "";
    do {
      const hadMoved = hasMoved(pass);
      isMoreWanted = false;
      pass = NOTHING;
      try {
        unsent = await listUnsent();
        const changes = unsent.join("|");
        // The same changes again after a pass that sent some: the device is full and can't note what has arrived.
        // Without a pause, it would send them over and over.
        const isUnnoted = hadMoved && changes === lastSent;
        lastSent = changes;
        if (unsent.length > 0 && !isUnnoted && !isStopped) pass = await runPass();
      } catch (error) {
        console.warn("What waits for the cloud could not be sent:", error);
        pass = { ...NOTHING, failed: 1 };
      }
      total = addPass(total, pass);
    } while (!isStopped && (hasMoved(pass) || isMoreWanted));
    isSending = false;
    if (!isStopped) finish(total, unsent);
  }

  function finish(total: PassCounts, unsent: readonly string[]): void {
    const isLeft = unsent.length > 0 || total.failed > 0;
    if (isLeft) pause(unsent);
    const run = { ...total, isForPerson };
    isForPerson = false;
    onRunEnd(run);
  }

  function pause(unsent: readonly string[]): void {
    const changes = [...unsent].sort().join("|");
    standstill = { changes, count: changes === standstill.changes ? standstill.count + 1 : 0 };
    sendAfter([SOON_MS, LATER_MS][standstill.count] ?? MUCH_LATER_MS);
  }

  function sendAfter(delayMs: number): void {
    timer = setTimeout(send, delayMs);
  }

  function sendNow(): void {
    isMoreWanted = true;
    if (!isSending && !isStopped) void send();
  }

  return {
    sendNow,
    sendForPerson() {
      isForPerson = true;
      standstill = { changes: "", count: 0 };
      sendNow();
    },
    sendSoon() {
      if (!isSending && !isStopped && !timer) sendAfter(SOON_MS);
    },
    isSending: () => isSending,
    stop() {
      isStopped = true;
      clearTimeout(timer);
    },
  };
}

function addPass(total: PassCounts, pass: PassCounts): PassCounts {
  return {
    synced: total.synced + pass.synced,
    failed: pass.failed,
    conflicts: total.conflicts + pass.conflicts,
    skipped: total.skipped + pass.skipped,
  };
}

/** Whether another pass may bring more. */
export const hasMoved = ({ synced, conflicts, skipped }: PassCounts) => synced + conflicts + skipped > 0;
