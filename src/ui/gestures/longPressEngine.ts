/*
 * Builds the running record of one press. Each step goes to `recordGestureTrace` at once, stamped
 * with the press's id and names, while `facts` gathers what the closing summary will tell. Other
 * modules write their times into `facts` as the press goes on, and `complete` reads them once, so
 * whatever the summary should contain must be there before that call. A frame loop runs beside
 * this from creation until completion, counting the gaps in which the page stood still. A trace
 * left open therefore keeps asking for frames.
 */
import { type GestureTraceFields, recordGestureTrace } from "./gestureTraceEntry";
import { type BlockingEntry, findInputTiming, getBlockingEntries, observePagePerformance } from "./pagePerformance";

/** Writes each step of a press into the page's gesture trace, from the first sign of a finger to one summary. */
export interface LongPressTrace {
  /** What the summary will tell. Times are on the page's clock. */
  readonly facts: GestureTraceFields;
  /**
   * Turns true before the summary is written, and `record` does not look at it: a caller that must
   * stay silent after the summary has to check it first.
   */
  readonly isComplete: boolean;
  /** Since the first sign of the finger. */
  readElapsedMs(): number;
  record(phase: LongPressPhase, fields?: GestureTraceFields & Record<string, unknown>): void;
  /** Counts the tasks that kept the page busy since then, or since the first sign of the finger; each once. */
  recordBlockingEntries(trigger: string, from?: number): void;
  /** The first outcome counts. */
  complete(outcome: string): void;
}

/**
 * The template with three endings stands for six names, such as "pointercapture-released" and
 * "implicit-pointercapture-released".
 */
export type LongPressPhase =
  | "contact-capture"
  | "secondary-contact"
  | "contact-without-timer"
  | "handler-entered"
  | "start-ignored"
  | "mousedown-ignored"
  | "timer-armed"
  | "start-callback-returned"
  | "move-observed"
  | "cancel"
  | "native-cancel-observed"
  | "lostpointercapture-observed"
  | "timer-fired"
  | "callback-started"
  | "callback-returned"
  | `${"" | "implicit-"}pointercapture-${"release-attempted" | "released" | "release-error"}`
  | "implicit-pointercapture-verified"
  | "hasPointerCaptureAfterFire"
  | "dom-present"
  | "dom-visible"
  | "cue-visible"
  | "modal-visible"
  | "visual-occlusion-check"
  | "visual-lost"
  | "raf-confirmed"
  | "visual-timeout"
  | "release-after-fire"
  | "post-release-visible"
  | "post-release-hidden"
  | "compat-click-consumed"
  | "contextmenu-blocked"
  | "frame-stall"
  | "input-event-timing"
  | `performance-${BlockingEntry["type"]}`
  | "trace-summary";

const STALL_MS = 50;
/**
 * Limits the entries only; later stalls still raise the count and the longest gap in the summary.
 */
const MAX_STALL_ENTRIES = 8;

/**
 * Shared by all traces of the page, so that two controllers never give out the same id.
 */
let traceCount = 0;

export function createLongPressTrace(
  { type, cancelable, defaultPrevented, timeStamp }: Event,
  { delayTargetMs, ...names }: Pick<GestureTraceFields, "source" | "context" | "pointerType" | "delayTargetMs">,
): LongPressTrace {
  observePagePerformance();
  const traceId = `lp-${++traceCount}`;
  // Taken when the handler runs, not from the event. An event stamped 1000 and handled at 1012
  // gives a skew of -12.
  const contactAt = performance.now();
  const facts: GestureTraceFields = {
    event: type,
    delayTargetMs,
    contactAt,
    visualTargetFound: false,
    visible: false,
    remainedVisible: false,
  };
  // Holds the entry objects themselves, so ranges that overlap between two calls don't count a
  // task twice.
  const counted = new Set<BlockingEntry>();
  let frameStallCount = 0;
  let maxFrameGapMs = 0;
  let isComplete = false;
  const pageVisibility = document.visibilityState;
  const timestampSkewMs = timeStamp - contactAt;
  record("contact-capture", { event: type, cancelable, defaultPrevented, pageVisibility, timestampSkewMs });
  watchFrames(contactAt);

  function readElapsedMs(): number {
    return Math.round(performance.now() - contactAt);
  }

  function record(phase: LongPressPhase, fields: GestureTraceFields = {}): void {
    // The order decides who wins: `fields` may replace the elapsed time, but never the names, the
    // id or the phase.
    recordGestureTrace({ elapsedMs: readElapsedMs(), ...fields, ...names, traceId, phase });
  }

  function recordBlockingEntries(trigger: string, from = contactAt): void {
    for (const entry of getBlockingEntries(from, performance.now())) {
      if (counted.has(entry)) continue;
      counted.add(entry);
      const { type, startTime, duration: durationMs } = entry;
      record(`performance-${type}`, { startTime, durationMs, trigger, event: facts.event });
    }
  }

  function complete(outcome: string): void {
    if (isComplete) return;
    // Set first, so that a second call returns at once and the frame loop ends at its next frame.
    isComplete = true;
    // Must come before the summary, which reads its totals from `counted`.
    recordBlockingEntries("complete-trace");
    recordInputTiming();
    record("trace-summary", {
      ...facts,
      ...measureIntervals(facts),
      outcome,
      frameStallCount,
      maxFrameGapMs,
      blockingTaskCount: counted.size,
      blockingTaskTotalMs: [...counted].reduce((total, { duration }) => total + duration, 0),
      pageVisibility: document.visibilityState,
    });
  }

  function recordInputTiming(): void {
    const timing = findInputTiming(contactAt);
    if (!timing) return;
    const { name: event, startTime, processingStart, duration: eventTimingDurationMs } = timing;
    const inputDelayMs = Math.max(0, processingStart - startTime);
    record("input-event-timing", { event, startTime, processingStart, inputDelayMs, eventTimingDurationMs });
  }

  function watchFrames(previousAt: number): void {
    requestAnimationFrame((now) => {
      if (isComplete) return;
      // Frames at 100, 116 and 196 give gaps of 16 and 80, and only the second is a stall. The
      // first gap is measured from the contact and can even be negative, as a frame's time may lie
      // before it.
      const frameGapMs = now - previousAt;
      if (frameGapMs > STALL_MS) {
        frameStallCount++;
        maxFrameGapMs = Math.max(maxFrameGapMs, frameGapMs);
        if (frameStallCount <= MAX_STALL_ENTRIES) record("frame-stall", { frameGapMs });
      }
      watchFrames(now);
    });
  }

  return {
    facts,
    readElapsedMs,
    record,
    recordBlockingEntries,
    complete,
    // A getter, because a plain property would keep the false it was given at creation.
    get isComplete() {
      return isComplete;
    },
  };
}

/** How long each step took, where both of its ends are known. */
function measureIntervals(facts: GestureTraceFields): GestureTraceFields {
  const { contactAt, handlerAt, timerArmedAt, timerFiredAt, callbackStartedAt, callbackDoneAt, rafConfirmedAt } = facts;
  // A missing end becomes NaN, and so does the difference, instead of passing for a real duration.
  // Contact at 1000 and confirmation at 1560 give 560.
  const between = (from = Number.NaN, to = Number.NaN) => to - from;
  return {
    contactToHandlerMs: between(contactAt, handlerAt),
    handlerToArmedMs: between(handlerAt, timerArmedAt),
    armedToFiredMs: between(timerArmedAt, timerFiredAt),
    firedToCallbackMs: between(timerFiredAt, callbackStartedAt),
    callbackToVisibleMs: between(callbackDoneAt, rafConfirmedAt),
    contactToVisibleMs: between(contactAt, rafConfirmedAt),
  };
}
