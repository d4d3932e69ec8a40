/** The open side menu follows a finger to the left, and closes when it was taken far or quickly enough. */
const NARROW_SCREEN_PX = 768;

/**
 * Limits how far the panel follows the finger, and is the distance over which the backdrop fades.
 */
const PANEL_WIDTH_PX = 288;
const SCROLL_PX = 12;
const START_PX = 6;
const CLOSE_PX = 72;
const CLOSE_PX_PER_MS = 0.45;
const SETTLE_MS = 220;
const FADE = 0.82;

/**
 * One touch from its start. While active is false, the direction is still undecided and the panel
 * stays where it is.
 */
interface Swipe {
  startX: number;
  startY: number;
  lastX: number;
  startedAt: number;
  active: boolean;
}

function startSwipe(x: number, y: number, startedAt: number): Swipe {
  return { startX: x, startY: y, lastX: x, startedAt, active: false };
}

/** The swipe after a move; undefined when the finger scrolls the menu instead. */
function moveSwipe(swipe: Swipe, x: number, y: number): Swipe | undefined {
  // Once active, a swipe stays one: later movement up or down no longer turns it into scrolling.
  if (swipe.active) return { ...swipe, lastX: x };
  const [moved, vertical] = [x - swipe.startX, Math.abs(y - swipe.startY)];
  if (vertical > SCROLL_PX && vertical >= Math.abs(moved)) return undefined;
  // The move has to be clearly sideways. 10 px left with 9 px down isn't enough, as 1.2 * 9 is
  // 10.8; the swipe then stays undecided and the next move is judged again from the start point.
  const isLeftward = moved < -START_PX && -moved > 1.2 * vertical;
  return isLeftward ? { ...swipe, lastX: x, active: true } : swipe;
}

function closesDrawer({ startX, startedAt, active }: Swipe, endX: number, endedAt: number): boolean {
  const distance = endX - startX;
  // The average over the whole touch, negative to the left. At least 1 ms is counted, so equal
  // timestamps don't divide by zero.
  const speed = distance / Math.max(1, endedAt - startedAt);
  return active && (distance < -CLOSE_PX || speed < -CLOSE_PX_PER_MS);
}

/** Listens while the menu is open. The returned function ends that, and leaves no trace on the elements. */
export function attachDrawerSwipe(panel: HTMLElement, backdrop: HTMLElement | null, close: () => void): () => void {
  let swipe: Swipe | undefined;
  let settling: ReturnType<typeof setTimeout> | undefined;
  // Once true it stays so for this attachment, because start then refuses every touch.
  // useMenuDrawer attaches anew at each opening.
  let isClosing = false;

  const follow = ({ startX, lastX }: Swipe) => {
    // Never right of the resting place, nor further left than the panel's width.
    const offset = Math.min(0, Math.max(-PANEL_WIDTH_PX, lastX - startX));
    const opacity = 1 - (FADE * -offset) / PANEL_WIDTH_PX;
    Object.assign(panel.style, { translate: `${offset}px`, transition: "none", willChange: "translate" });
    if (backdrop) Object.assign(backdrop.style, { opacity, transition: "none" });
  };
  const settle = () => {
    const transition = `translate ${SETTLE_MS}ms cubic-bezier(0.22, 1, 0.36, 1)`;
    Object.assign(panel.style, { translate: isClosing ? "-100%" : "0px", transition });
    if (backdrop) Object.assign(backdrop.style, { opacity: isClosing ? 0 : 1, transition: "opacity 180ms ease-out" });
    // Waits for the panel's slide: close then takes the menu away, or rest removes the inline
    // styles.
    settling = setTimeout(isClosing ? close : rest, SETTLE_MS);
  };
  const rest = () => {
    Object.assign(panel.style, { translate: "", transition: "", willChange: "" });
    if (backdrop) Object.assign(backdrop.style, { opacity: "", transition: "" });
  };

  const start = ({ target, touches: [finger, second], timeStamp }: TouchEvent) => {
    swipe = undefined;
    if (!finger || second || isClosing || window.innerWidth >= NARROW_SCREEN_PX) return;
    if (target instanceof Element && target.closest('[data-quorvi-reorder-handle="true"]')) return;
    // A touch during the slide back stops the pending rest, which would otherwise wipe the styles
    // in the middle of the new swipe.
    clearTimeout(settling);
    swipe = startSwipe(finger.clientX, finger.clientY, timeStamp);
  };
  const move = (event: TouchEvent) => {
    const [finger] = event.touches;
    // Becomes undefined when the finger scrolls, and later moves of that touch are then ignored.
    swipe = swipe && finger && moveSwipe(swipe, finger.clientX, finger.clientY);
    if (!swipe?.active) return;
    if (event.cancelable) event.preventDefault();
    follow(swipe);
  };
  const end = ({ type, changedTouches: [finger], timeStamp }: TouchEvent) => {
    const ended = swipe;
    swipe = undefined;
    if (!ended?.active) return;
    // A touchcancel means that the browser took the touch over, so the menu slides back however
    // far it was.
    isClosing = type === "touchend" && closesDrawer(ended, finger?.clientX ?? ended.lastX, timeStamp);
    settle();
  };

  const listening = new AbortController();
  const { signal } = listening;
  panel.addEventListener("touchstart", start, { passive: true, signal });
  // Must not be passive, or preventDefault would have no effect and the menu would scroll under
  // the swipe.
  panel.addEventListener("touchmove", move, { passive: false, signal });
  panel.addEventListener("touchend", end, { signal });
  panel.addEventListener("touchcancel", end, { signal });
  // Stopping the timer also keeps close from being called after the listeners are gone.
  return () => {
    listening.abort();
    clearTimeout(settling);
    rest();
  };
}
