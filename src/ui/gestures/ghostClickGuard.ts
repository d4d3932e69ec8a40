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
 * Swallows the click that the browser makes of a press, when that press has just closed something. The click would land
 * on whatever lies beneath.
 */
export function armGhostClickGuard(press: PointerDown): void {
  // For the end of a touch, browsers complain about this call.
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
 * Whether a click belongs to this press. The time of the press counts, since a busy phone delivers a click seconds
 * later, and not every browser says which pointer made it.
 */
function isSamePress(press: PointerDown, click: MouseEvent & { pointerId?: number }): boolean {
  const isSamePointer = (click.pointerId ?? press.pointerId) === press.pointerId;
  const isNear = Math.hypot(click.clientX - press.clientX, click.clientY - press.clientY) <= REACH_PX;
  return isSamePointer && isNear && click.timeStamp - press.timeStamp <= GUARD_MS;
}
