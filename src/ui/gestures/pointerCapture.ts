import type { LongPressTrace } from "./longPressEngine";

/**
 * All events of a captured pointer go to one element. That is the one under the finger and not the pressed one around it,
 * or the click of a mouse would miss the buttons inside. Browsers refuse a pointer that is already gone.
 */
export function capturePointer({ target, pointerId }: PointerEvent): boolean {
  try {
    if (!(target instanceof Element)) return false;
    target.setPointerCapture(pointerId);
    return target.hasPointerCapture(pointerId);
  } catch {
    return false;
  }
}

export function releasePointer({ target, pointerId }: PointerEvent): void {
  if (target instanceof Element && target.hasPointerCapture?.(pointerId)) target.releasePointerCapture(pointerId);
}

const CHECK_DELAY_MS = 8;

/**
 * The same, told in the trace: what the press opens doesn't hear a pointer that stays captured. For a finger the browser
 * captures it unasked.
 */
export function releasePointerAndTrace(
  event: PointerEvent,
  trace: LongPressTrace,
  trigger: "fire" | "pointerdown-capture",
): void {
  const isFire = trigger === "fire";
  const prefix = isFire ? "" : "implicit-";
  trace.record(`${prefix}pointercapture-release-attempted`, { trigger });
  try {
    releasePointer(event);
    trace.record(`${prefix}pointercapture-released`, { trigger });
  } catch (error) {
    const reason = (error instanceof Error && (error.name || error.message)) || "release-failed";
    trace.record(`${prefix}pointercapture-release-error`, { trigger, reason });
  }
  setTimeout(() => {
    const { target, pointerId } = event;
    const hasPointerCaptureAfterFire = target instanceof Element && target.hasPointerCapture?.(pointerId);
    const phase = isFire ? "hasPointerCaptureAfterFire" : "implicit-pointercapture-verified";
    trace.record(phase, { trigger, hasPointerCaptureAfterFire });
  }, CHECK_DELAY_MS);
}
