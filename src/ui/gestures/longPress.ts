/*
 * Runs one press as a race between a timer and whatever the finger does first. Moving too far,
 * lifting early or a browser takeover cancels it; otherwise the timer fires and calls the caller's
 * long press callback, and the later release only ends it. `phase` decides which of these still
 * count, and every ending goes through `stop`, which clears the timer and the listeners. Options
 * are read again for each callback, so a caller that has redrawn meanwhile gets its newest
 * functions called.
 */
import { followFinger } from "./followFinger";
import type { PressTarget } from "./longPressBindings";
import type { LongPressTrace } from "./longPressEngine";
import type { Contact, PressEvent, PressPoint } from "./longPressInput";
import { DEFAULT_CANCEL_PX, type LongPressOptions, type PressStart, readDelay } from "./longPressOptions";
import { type OutcomeWatch, watchLongPressOutcome } from "./longPressOutcome";
import { capturePointer, releasePointer, releasePointerAndTrace } from "./pointerCapture";

/**
 * One press, from the accepted start to the release:
 *
 *   pressing ── 500 ms ──> fired ──> released
 *      └── moved, lifted, scrolled, removed ──> cancelled
 */
export interface LongPress<Context> {
  element: HTMLElement;
  pressType: Contact["pressType"];
  trace: LongPressTrace;
  start: PressStart<Context>;
  /** Does nothing once the press has fired. */
  cancel(reason: string, event?: Event): void;
  /** Ends the press in any state, without a word to the caller. */
  abandon(outcome: string): void;
}

interface PressSettings<Context> {
  target: PressTarget<Context>;
  contact: Contact;
  trace: LongPressTrace;
  getOptions(): LongPressOptions<Context>;
  onOver(): void;
  /** The browser may still send a click for this press, which has already done its work. */
  onWorkDone(element: HTMLElement, trace: LongPressTrace): void;
}

const ARMED_CLASS = "quorvi-long-press-armed";
const VIBRATION_MS = 45;

export function beginLongPress<Context>(event: PressEvent, settings: PressSettings<Context>): LongPress<Context> {
  const { target, contact, trace, getOptions, onOver, onWorkDone } = settings;
  const { element, context, usesTouchEvents } = target;
  const { cancelDistance = DEFAULT_CANCEL_PX, disablePointerCapture, getDebugPayload } = getOptions();
  // Undefined for touch and mouse events, which have no pointer to capture or release.
  const pointerEvent = "pointerId" in event ? event : undefined;
  // The same start, with its token, goes into `onLongPress` and `onVisualOpen`, so a caller can
  // tell that both belong to one press.
  const start = { context, event, point: contact.point, token: createToken() };
  const startedAt = performance.now();
  // The deadline is set before any other work. If the steps up to the timer take 20 ms of a 500 ms
  // delay, the timer gets the remaining 480.
  const deadlineAt = startedAt + readDelay(getOptions());
  let diffX = 0;
  let diffY = 0;
  let hasMoved = false;
  let phase: "pressing" | "fired" | "over" = "pressing";
  let outcome: OutcomeWatch | undefined;

  element.classList.add(ARMED_CLASS);
  const pointerCaptured = !disablePointerCapture && pointerEvent !== undefined && capturePointer(pointerEvent);
  const stopFollowing = followFinger(contact, usesTouchEvents, { move, release, takeOver });
  const timer = setTimeout(fire, Math.max(0, deadlineAt - performance.now()));
  // These facts must be in place before the record below, which spreads them over the caller's
  // payload; where names are equal, the facts win.
  Object.assign(trace.facts, { event: event.type, handlerAt: startedAt, timerArmedAt: performance.now() });
  trace.record("timer-armed", { ...getDebugPayload?.(context), ...trace.facts, pointerCaptured });
  return { element, pressType: contact.pressType, trace, start, cancel, abandon };

  function move(event: PressEvent, point: PressPoint): void {
    if (phase !== "pressing") return;
    diffX = Math.abs(point.x - start.point.x);
    diffY = Math.abs(point.y - start.point.y);
    // The larger of the two axes, not the diagonal: 8 px across and 8 px down count as 8. A
    // distance equal to `cancelDistance` is still allowed.
    const distance = Math.max(diffX, diffY);
    const willCancel = distance > cancelDistance;
    if (distance > 1 && !hasMoved) {
      hasMoved = true;
      trace.record("move-observed", { diffX, diffY, reason: willCancel ? "threshold-exceeded" : "within-threshold" });
    }
    // The caller hears of the movement that ends the press too, with `willCancel` true, before
    // `onCancel`.
    getOptions().onMove?.({ context, event, point, diffX, diffY, willCancel });
    if (willCancel) cancel("move", event);
  }

  function fire(): void {
    const firedAt = performance.now();
    // For a start at 1000, a delay of 500 and a timer that runs at 1512, the drift is 12 and the
    // elapsed time 512.
    const timerDriftMs = Math.max(0, firedAt - deadlineAt);
    // Set before the callback runs, so that a `cancel` from inside it does nothing. From here on
    // movement is ignored as well.
    phase = "fired";
    element.classList.remove(ARMED_CLASS);
    Object.assign(trace.facts, { timerFiredAt: firedAt, timerDriftMs });
    trace.record("timer-fired", trace.facts);
    trace.recordBlockingEntries("before-timer-fired");
    if (pointerEvent) releasePointerAndTrace(pointerEvent, trace, "fire");

    const callbackStartedAt = performance.now();
    trace.facts.callbackStartedAt = callbackStartedAt;
    trace.record("callback-started");
    const elapsedMs = Math.round(firedAt - startedAt);
    getOptions().onLongPress?.({ ...start, elapsedMs, timerDriftMs, trigger: "timeout" });
    vibrate();
    const callbackDoneAt = performance.now();
    trace.facts.callbackDoneAt = callbackDoneAt;
    trace.record("callback-returned", { callbackDurationMs: callbackDoneAt - callbackStartedAt });
    trace.recordBlockingEntries("callback", callbackStartedAt);

    // Looked up only after the callback, which may have changed the options. The watch gets
    // functions rather than an element, because what the press opens may not be drawn yet.
    const { getVisualTarget } = getOptions();
    const openVisual = () => getOptions().onVisualOpen?.({ ...start, elapsedMs: trace.readElapsedMs() });
    if (getVisualTarget) outcome = watchLongPressOutcome(trace, () => getVisualTarget(context), openVisual);
    else trace.complete("visual-target-unconfigured");
  }

  function release(event: PressEvent): void {
    // Remembered now, because `stop` and `cancel` below both set the phase to "over".
    const wasLongPressed = phase === "fired";
    if (wasLongPressed) {
      const { visualTargetFound, visible } = trace.facts;
      trace.facts.releasedAt = performance.now();
      trace.record("release-after-fire", { event: event.type, visualTargetFound, visible });
      outcome?.noteRelease(event.type);
      stop();
    } else {
      // A press lifted early gets `onCancel` and then `onEnd`. One cancelled by movement gets no
      // `onEnd`, as its finger is no longer followed.
      cancel("end-before-delay", event);
    }
    // With touch events, the browser's own tap was prevented, and the caller acts on the tap in `onEnd`.
    if (wasLongPressed || usesTouchEvents) onWorkDone(element, trace);
    getOptions().onEnd?.({ context, event, wasLongPressed });
  }

  function takeOver(event: PressEvent): void {
    // Losing the capture is only noted: the listeners are on the window and still hear the finger.
    // Firing gives up the capture itself, too.
    const isOnlyCapture = event.type === "lostpointercapture";
    trace.record(isOnlyCapture ? "lostpointercapture-observed" : "native-cancel-observed", { reason: phase });
    if (isOnlyCapture) return;
    // After firing, a takeover by the browser counts as the release, so the caller still gets
    // `onEnd` with `wasLongPressed` true.
    if (phase === "fired") release(event);
    else cancel(event.type, event);
  }

  function cancel(reason: string, event?: Event): void {
    if (phase !== "pressing") return;
    // Comes before `onCancel`, so that the timer is already cleared if the callback throws, and a
    // second `cancel` from inside it finds the press over.
    stop();
    const elapsedMs = trace.readElapsedMs();
    trace.record("cancel", { reason, diffX, diffY });
    getOptions().onCancel?.({ context, event, reason, diffX, diffY, elapsedMs });
    trace.complete(`cancelled:${reason}`);
  }

  // Has no check of the phase, unlike `cancel`, so it also ends a press that has fired and whose
  // finger is still down.
  function abandon(outcome: string): void {
    stop();
    trace.complete(outcome);
  }

  function stop(): void {
    phase = "over";
    clearTimeout(timer);
    stopFollowing();
    element.classList.remove(ARMED_CLASS);
    if (pointerEvent) releasePointer(pointerEvent);
    onOver();
  }
}

function createToken(): string {
  // The time with a random part, so that two presses within the same millisecond still differ.
  return `${Date.now()}-${Math.random().toString(16).slice(2)}`;
}

/** Vibrates, on devices that can. */
function vibrate(): void {
  try {
    navigator.vibrate?.(VIBRATION_MS);
  } catch {
    // The press counts all the same.
  }
}
