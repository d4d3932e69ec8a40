/*
 * Turns touch events on a panel into swipe states and shows each one as a data attribute and CSS
 * variables. A touchstart creates the gesture, each touchmove replaces it or drops it, and
 * touchend either puts the sheet back or starts the exit, after which close is called. The rules
 * for distances and times are in the imported functions; here lie the listeners, the scroll
 * positions and the exit timer.
 */
import {
  areScrollPositionsAtTop,
  createModalSwipeState,
  type ModalSwipeState,
  shouldDismissModalSwipe,
  updateModalSwipeState,
} from "./modalSwipeState";

/** Lets a person drag an open sheet down to close it. The panel's style follows the variables that are set here. */
const WIDEST_PX = 1_023;
const EXIT_MS = 180;

/** The `data-` attribute that tells whether the panel is "idle", "dragging" or "closing". */
export type SwipeStateMark = "quorviModalSwipeState" | "publicProductDetailSwipeState";

/** Listens on the panel until the returned function is called. */
export function attachModalSwipe(
  panel: HTMLElement,
  close: () => void,
  mark: SwipeStateMark = "quorviModalSwipeState",
): () => void {
  let gesture: ModalSwipeState | undefined;
  let scrollers: Element[] = [];
  let exit: ReturnType<typeof setTimeout> | undefined;

  const show = (state: "idle" | "dragging" | "closing", offset = 0) => {
    panel.dataset[mark] = state;
    const set = (name: string, value: string) => panel.style.setProperty(`--quorvi-modal-swipe-${name}`, value);
    set("offset", `${offset}px`);
    set("opacity", state === "closing" ? "0.82" : "");
    set("transition", state === "dragging" ? "none" : "");
    set("will-change", state === "idle" ? "" : "translate, opacity");
  };
  const rest = () => {
    gesture = undefined;
    show("idle");
  };
  const readPositions = () => scrollers.map(({ scrollTop }) => scrollTop);
  const take = (event: TouchEvent) => {
    if (event.cancelable) event.preventDefault();
    event.stopPropagation();
  };

  const start = (event: TouchEvent) => {
    const [finger, second] = event.touches;
    const target = event.target as Element;
    // With one swipe panel inside another, only the innermost around the finger reacts.
    const isOurs = target.closest(".quorvi-swipe-panel") === panel;
    // A second finger ends the drag, and no later event of the first would bring the sheet back.
    if (gesture?.active) rest();
    gesture = undefined;
    // While the exit runs, a new touch must not start a drag on a sheet that is about to close.
    if (exit || !finger || second || !isOurs || window.innerWidth > WIDEST_PX) return;
    if (target.closest('[data-quorvi-modal-swipe-ignore="true"]')) return;
    // The scrolling elements are gathered once for each gesture, as reading every computed style
    // during moves would be slow; their positions are read anew on each move.
    scrollers = [panel, ...panel.querySelectorAll("*")].filter(canScroll);
    const place = { startX: finger.clientX, startY: finger.clientY, startedAt: event.timeStamp };
    gesture = createModalSwipeState({ ...place, scrollPositions: readPositions() });
  };

  const move = (event: TouchEvent) => {
    if (!gesture) return;
    const [finger, second] = event.touches;
    // A list that has scrolled since the start owns the finger, so the gesture ends.
    const isSingle = finger && !second && areScrollPositionsAtTop(readPositions());
    gesture = isSingle
      ? updateModalSwipeState(gesture, { x: finger.clientX, y: finger.clientY, at: event.timeStamp })
      : undefined;
    if (!gesture) return rest();
    // Until the drag is recognised the event is left alone, so taps and the browser's own
    // scrolling still work.
    if (!gesture.active) return;
    take(event);
    show("dragging", gesture.offset);
  };

  const release = (event: TouchEvent) => {
    if (!gesture?.active) return;
    take(event);
    const isDismissed = shouldDismissModalSwipe(gesture, { releasedAt: event.timeStamp });
    gesture = undefined;
    if (!isDismissed) return rest();
    // The sheet travels past the window and its own height: a window of 740 and a panel of 600
    // give 764 px.
    show("closing", Math.max(360, window.innerHeight + 24, panel.offsetHeight + 64));
    exit = setTimeout(() => {
      // Clearing this first lets the panel be swiped again if it stays in the page after close.
      exit = undefined;
      close();
      rest();
    }, EXIT_MS);
  };

  const cancel = (event: TouchEvent) => {
    if (gesture?.active) take(event);
    if (gesture) rest();
  };

  const listening = new AbortController();
  // preventDefault has no effect in a passive listener, so passive is off. The one signal removes
  // all four listeners together.
  const options = { capture: true, passive: false, signal: listening.signal };
  panel.addEventListener("touchstart", start, options);
  panel.addEventListener("touchmove", move, options);
  panel.addEventListener("touchend", release, options);
  panel.addEventListener("touchcancel", cancel, options);
  return () => {
    listening.abort();
    // A close that is still waiting is dropped, so close is not called after the caller has
    // stopped listening.
    clearTimeout(exit);
    rest();
  };
}

function canScroll(element: Element): boolean {
  // An overflow of up to 8 px does not count as scrolling.
  if (element.scrollHeight <= element.clientHeight + 8) return false;
  return ["auto", "scroll", "overlay"].includes(getComputedStyle(element).overflowY);
}
