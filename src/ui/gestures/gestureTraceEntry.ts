import { appendGestureTrace } from "../../core/diagnostics/gestureTrace";
import { toText } from "../../core/rules/text";

/**
 * One step of a gesture, for the report that a person copies when a press "doesn't work": such faults can't be repeated at
 * a desk. Entries are small and flat. Each field is a number, a flag, or a text with the most characters that it keeps.
 */
const FIELDS = {
  source: 48,
  traceId: 24,
  phase: 64,
  event: 40,
  context: 32,
  pointerType: 16,
  reason: 64,
  trigger: 32,
  outcome: 40,
  elapsedMs: "number",
  delayTargetMs: "number",
  timerDriftMs: "number",
  timestampSkewMs: "number",
  contactAt: "number",
  handlerAt: "number",
  timerArmedAt: "number",
  timerFiredAt: "number",
  callbackStartedAt: "number",
  callbackDoneAt: "number",
  domPresentAt: "number",
  domVisibleAt: "number",
  rafConfirmedAt: "number",
  releasedAt: "number",
  contactToHandlerMs: "number",
  handlerToArmedMs: "number",
  armedToFiredMs: "number",
  firedToCallbackMs: "number",
  callbackToVisibleMs: "number",
  contactToVisibleMs: "number",
  callbackDurationMs: "number",
  domVisibleDelayMs: "number",
  rafDelayMs: "number",
  inputDelayMs: "number",
  eventTimingDurationMs: "number",
  durationMs: "number",
  processingStart: "number",
  startTime: "number",
  frameGapMs: "number",
  maxFrameGapMs: "number",
  frameStallCount: "number",
  blockingTaskCount: "number",
  blockingTaskTotalMs: "number",
  diffX: "number",
  diffY: "number",
  guardMs: "number",
  ageMs: "number",
  visualTargetFound: "flag",
  visualTargetRole: 48,
  visualTargetOccluded: "flag",
  visualTopRole: 48,
  visible: "flag",
  remainedVisible: "flag",
  pointerCaptured: "flag",
  hasPointerCaptureAfterFire: "flag",
  cancelable: "flag",
  defaultPrevented: "flag",
  pageVisibility: 16,
} as const;

type Form = (typeof FIELDS)[keyof typeof FIELDS];
type ValueOf<AForm extends Form> = AForm extends "number" ? number : AForm extends "flag" ? boolean : string;

export type GestureTraceFields = { -readonly [Name in keyof typeof FIELDS]?: ValueOf<(typeof FIELDS)[Name]> };

/** Takes only the fields above, each in its form, from whatever it is given. */
export function recordGestureTrace(given: GestureTraceFields & Record<string, unknown>): void {
  const at = new Date();
  appendGestureTrace(() => {
    const named: Record<string, unknown> = { ...given, source: given.source || "longPress" };
    const fields = Object.entries(FIELDS).map(([name, form]) => [name, readField(named[name], form)]);
    return { at: at.toISOString(), ...Object.fromEntries(fields) };
  });
}

function readField(value: unknown, form: Form): string | number | boolean | undefined {
  if (form === "number") return typeof value === "number" && Number.isFinite(value) ? Math.round(value) : undefined;
  if (form === "flag") return typeof value === "boolean" ? value : undefined;
  return toText(value).slice(0, form);
}
