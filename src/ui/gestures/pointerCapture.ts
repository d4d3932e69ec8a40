import type { LongPressTrace } from "./longPressEngine";

/**
 * Directs all events of a pointer to one element: the one under the finger, and not the pressed one around it.
 * Otherwise a mouse click would miss the buttons inside. Browsers refuse a pointer that is already gone.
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
 * Releases a pointer and records it in the trace. What the press opens wouldn't hear a captured pointer, and a finger
 * is captured by the browser without being asked to.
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
