type PointerDown = Pick<
  PointerEvent,
  | "type"
  | "target"
  | "cancelable"
  | "preventDefault"
  | "stopPropagation"
  | "pointerId"
  | "clientX"
  | "clientY"
  | "timeStamp"
>;

const GUARD_MS = 800;
const REACH_PX = 24;

let disarm = () => {};

/**
 * For what closes on a press beside it: the click that the browser makes of the same press would land on whatever lies
 * beneath, and is swallowed.
 */
export function armGhostClickGuard(press: PointerDown): void {
  // Where a finger only leaves, browsers complain instead.
  if (press.cancelable && press.type !== "pointerup") press.preventDefault();
  press.stopPropagation();
  disarm();
  const listening = new AbortController();
  disarm = () => listening.abort();
  const takeClick = (click: MouseEvent) => {
    disarm();
    if (!isSamePress(press, click)) return;
    click.preventDefault();
    click.stopImmediatePropagation();
  };
  // The press can have been in a frame of the page.
  const page = (press.target as Node | null)?.ownerDocument ?? document;
  page.addEventListener("click", takeClick, { capture: true, signal: listening.signal });
}

/**
 * By when the finger did it, since a busy phone hands out a click seconds later. Not every browser tells which pointer made a
 * click.
 */
function isSamePress(press: PointerDown, click: MouseEvent & { pointerId?: number }): boolean {
  const isSamePointer = (click.pointerId ?? press.pointerId) === press.pointerId;
  const isNear = Math.hypot(click.clientX - press.clientX, click.clientY - press.clientY) <= REACH_PX;
  return isSamePointer && isNear && click.timeStamp - press.timeStamp <= GUARD_MS;
}
