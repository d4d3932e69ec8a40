/**
 * Browsers tell of one finger in up to three ways: by pointer, touch and mouse events. Here is decided which of them
 * drives a press; the others are refused, so that one finger is one press.
 */
export type PressEvent = PointerEvent | TouchEvent | MouseEvent;

export interface PressPoint {
  x: number;
  y: number;
}

export interface Contact {
  pressType: "pointer" | "touch" | "mouse";
  pointerType: string;
  /** Tells the later events of this finger from those of another. A mouse needs no id. */
  contactId: number;
  point: PressPoint;
  isPrimary: boolean;
  button: number;
}

export function readContact(event: PressEvent): Contact {
  if ("touches" in event) {
    const [finger] = event.changedTouches;
    const point = { x: finger?.clientX ?? 0, y: finger?.clientY ?? 0 };
    const isPrimary = event.touches.length === 1;
    return {
      pressType: "touch",
      pointerType: "touch",
      contactId: finger?.identifier ?? 0,
      point,
      isPrimary,
      button: 0,
    };
  }
  const { button } = event;
  const point = { x: event.clientX, y: event.clientY };
  if (!("pointerId" in event)) {
    return { pressType: "mouse", pointerType: "mouse", contactId: 0, point, isPrimary: true, button };
  }
  const { pointerType, pointerId: contactId, isPrimary } = event;
  return { pressType: "pointer", pointerType, contactId, point, isPrimary, button };
}

/** The finger's place; undefined if the event is about another finger. */
export function findPoint(event: PressEvent, contactId: number): PressPoint | undefined {
  if ("touches" in event) {
    const finger = [...event.changedTouches].find(({ identifier }) => identifier === contactId);
    return finger && { x: finger.clientX, y: finger.clientY };
  }
  if ("pointerId" in event && event.pointerId !== contactId) return undefined;
  return { x: event.clientX, y: event.clientY };
}

export interface Refusal {
  reason: string;
  /** For a mouse event caused by a finger: how long ago the touch was, and how long such events are ignored. */
  ageMs?: number;
  guardMs?: number;
}

/** The pointer event is refused because the touch event that follows it is awaited. */
export const TOUCH_EVENT_AWAITED = "native-touch-path-preferred";

const MIN_TOUCH_GUARD_MS = 500;
const TOUCH_GUARD_MARGIN_MS = 260;

/** One time for all presses of the page, since a finger's mouse events can land on another element. */
let lastFingerAt = Number.NEGATIVE_INFINITY;

export function noteAcceptedContact({ pointerType }: Contact): void {
  if (pointerType === "touch" || pointerType === "pen") lastFingerAt = performance.now();
}

export function findRefusal(
  { pressType, pointerType, isPrimary, button }: Contact,
  given: { usesTouchEvents: boolean; isPointerPressActive: boolean; delay: number },
): Refusal | undefined {
  if (button !== 0) return { reason: "non-primary-button" };
  if (!isPrimary) return { reason: "non-primary-pointer" };
  if (pressType === "pointer" && pointerType !== "mouse" && given.usesTouchEvents) {
    return { reason: TOUCH_EVENT_AWAITED };
  }
  if (pressType !== "mouse") return undefined;
  if (given.isPointerPressActive) return { reason: "mouse-after-active-pointer" };
  const ageMs = performance.now() - lastFingerAt;
  const guardMs = Math.max(MIN_TOUCH_GUARD_MS, given.delay) + TOUCH_GUARD_MARGIN_MS;
  if (isCoarsePointerEnvironment() && ageMs < guardMs) return { reason: "coarse-pointer-compat-mouse", ageMs, guardMs };
  return isFinePointerEnvironment() ? undefined : { reason: "mouse-not-fine-pointer" };
}

export function hasPointerEvents(): boolean {
  return typeof PointerEvent !== "undefined";
}

export function isCoarsePointerEnvironment(): boolean {
  return navigator.maxTouchPoints > 0 || matchesMedia("(any-pointer: coarse)");
}

function isFinePointerEnvironment(): boolean {
  return matchesMedia("(hover: hover) and (pointer: fine)") || !isCoarsePointerEnvironment();
}

export function matchesMedia(query: string): boolean {
  return typeof matchMedia === "function" && matchMedia(query).matches;
}
