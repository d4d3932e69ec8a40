import type { PressEvent, PressPoint } from "./longPressInput";
import type { VisualTarget } from "./visualTarget";

/** What a press is about. The caller gets it back with each event. */
export interface LongPressContext {
  id?: string;
  /** Names the kind of element in the gesture trace. */
  context?: string;
}

export interface LongPressOptions<Context> {
  /** Names the gesture's user in the trace and in the markup. */
  source?: string;
  delay?: number;
  /** How far the finger may move along either axis, in pixels. */
  cancelDistance?: number;
  disablePointerCapture?: boolean;
  /**
   * On a touch screen, drives the press from the element's own touch events and keeps the browser from doing anything with
   * the finger: no scrolling, no click. A tap then reaches the caller only through `onEnd`.
   */
  preferNativeTouchOnCoarsePointer?: boolean;
  /** Fields that the gesture trace should tell besides its own. */
  getDebugPayload?: (context: Context) => Record<string, unknown>;
  /** The element that the press should open. The trace reports whether it was really seen. */
  getVisualTarget?: (context: Context) => VisualTarget;
  onStart?: (press: PressStart<Context> & { pressType: "pointer" | "touch" | "mouse" }) => void;
  onMove?: (move: PressMove<Context>) => void;
  onLongPress?: (press: FiredPress<Context>) => void;
  /** Called when that element was seen on two frames in a row. */
  onVisualOpen?: (press: PressStart<Context> & { elapsedMs: number }) => void;
  onCancel?: (cancel: CancelledPress<Context>) => void;
  /** The finger has left the screen, after a tap as after a long press. */
  onEnd?: (end: { context: Context; event: Event; wasLongPressed: boolean }) => void;
}

export interface PressStart<Context> {
  context: Context;
  event: PressEvent;
  /** Where the press began, in the window. */
  point: PressPoint;
  /** Tells one press from the next. */
  token: string;
}

interface PressMove<Context> {
  context: Context;
  event: Event;
  point: PressPoint;
  diffX: number;
  diffY: number;
  willCancel: boolean;
}

interface FiredPress<Context> extends PressStart<Context> {
  elapsedMs: number;
  /** The delay of the page's timer. */
  timerDriftMs: number;
  trigger: "timeout";
}

interface CancelledPress<Context> {
  context: Context;
  reason: string;
  diffX: number;
  diffY: number;
  elapsedMs: number;
  /** Missing when no event was the cause. */
  event?: Event;
}

export const DEFAULT_DELAY_MS = 500;
export const DEFAULT_CANCEL_PX = 32;

export function readDelay({ delay }: { delay?: number }): number {
  return Math.max(0, delay || DEFAULT_DELAY_MS);
}
