// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { attachModalSwipe } from "./modalSwipeController";
import { createModalSwipeState, shouldDismissModalSwipe, updateModalSwipeState } from "./modalSwipeState";

/** A finger that starts at 0, 0: where it was at which millisecond, and when it was lifted. */
interface Drag {
  moves: { x?: number; y: number; at: number }[];
  releasedAt: number;
}

function follow({ moves }: Pick<Drag, "moves">) {
  let state = createModalSwipeState({});
  // Once a move ends the gesture, the state stays undefined and later moves are skipped.
  for (const move of moves) state &&= updateModalSwipeState(state, move);
  return state;
}

// The cases sit on both sides of each limit. Up to 500 ms, a distance above 144 px is enough.
// After that, only steps made past the 500 ms count: from 280 to 304 is a flick of 24 px, which is
// enough, and it must be at most 180 ms old at release, so 880 - 700 closes and 881 - 700 does
// not. In the last case the final step is -10, which cancels the flick of 40 px before it.
test.each<{ name: string; closes: boolean } & Drag>([
  { name: "150 px in half a second", moves: [{ y: 150, at: 500 }], releasedAt: 500, closes: true },
  { name: "144 px", moves: [{ y: 144, at: 300 }], releasedAt: 300, closes: false },
  { name: "300 px, held still for long", moves: [{ y: 300, at: 400 }], releasedAt: 900, closes: false },
  ...[
    { name: "slowly, with a last flick of 24 px", y: 304, releasedAt: 880, closes: true },
    { name: "slowly, with a last flick of 23 px", y: 303, releasedAt: 880, closes: false },
    { name: "slowly, let go long after the flick", y: 304, releasedAt: 881, closes: false },
  ].map(({ y, ...drag }) => ({
    ...drag,
    moves: [
      { y: 280, at: 450 },
      { y, at: 700 },
    ],
  })),
  {
    name: "slowly, and upwards at the end",
    moves: [
      { y: 280, at: 450 },
      { y: 320, at: 700 },
      { y: 310, at: 720 },
    ],
    releasedAt: 730,
    closes: false,
  },
])("a sheet dragged down $name closes: $closes", ({ closes, releasedAt, ...drag }) => {
  expect(shouldDismissModalSwipe(follow(drag), { releasedAt })).toBe(closes);
});

// An offset of 0 means that the gesture is still undecided, while undefined means that it is over.
// The jerks start from an active drag at 100 px: a step of -19 passes the limit of -18, and 31 px
// sideways against 10 px down passes both the 30 px and the ratio of 1.4.
test.each([
  { name: "9 px down wait", moves: [{ y: 9, at: 10 }], offset: 0 },
  { name: "10 px down move the sheet", moves: [{ y: 10, at: 10 }], offset: 10 },
  { name: "it never follows further than 360 px", moves: [{ y: 500, at: 10 }], offset: 360 },
  { name: "12 px sideways wait", moves: [{ x: 12, y: 5, at: 10 }], offset: 0 },
  { name: "13 px sideways are another gesture", moves: [{ x: 13, y: 5, at: 10 }], offset: undefined },
  { name: "11 px up are another gesture", moves: [{ y: -11, at: 10 }], offset: undefined },
  ...[
    { name: "a jerk upwards ends it", x: 0, y: 81 },
    { name: "a jerk sideways ends it", x: 31, y: 110 },
  ].map(({ name, ...jerk }) => ({
    name,
    moves: [
      { y: 100, at: 10 },
      { ...jerk, at: 20 },
    ],
    offset: undefined,
  })),
])("$name", ({ moves, offset }) => {
  expect(follow({ moves })?.offset).toBe(offset);
});

let close: ReturnType<typeof vi.fn<() => void>>;
let panel: HTMLElement;

beforeEach(() => {
  vi.useFakeTimers();
  // This is the widest window in which a sheet can still be swiped; the wide case below adds one
  // pixel.
  vi.stubGlobal("innerWidth", 1_023);
  vi.stubGlobal("innerHeight", 740);
  close = vi.fn();
  panel = document.body.appendChild(document.createElement("div"));
  panel.className = "quorvi-swipe-panel";
  // The list and the canvas are the two places where a drag can start: one may scroll, the other
  // opts out by its attribute.
  panel.innerHTML = '<ul style="overflow-y: auto"></ul><canvas data-quorvi-modal-swipe-ignore="true"></canvas>';
});
afterEach(() => {
  panel.remove();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Drags down by 200 px in 200 ms, and tells whether the browser still scrolls for it. */
function drag(place = "ul"): boolean {
  let scrolls = true;
  const steps = [
    { type: "touchstart", clientY: 0 },
    { type: "touchmove", clientY: 200 },
    { type: "touchend", clientY: 200 },
  ];
  for (const { type, clientY } of steps) {
    const event = new Event(type, { bubbles: true, cancelable: true });
    // The time equals the distance, so the drag takes 200 ms and counts as a quick one. The
    // property is defined on the event because timeStamp is read-only.
    Object.defineProperty(event, "timeStamp", { value: clientY });
    // A touchend lists only the fingers still on the screen, hence none here.
    Object.assign(event, { touches: type === "touchend" ? [] : [{ clientX: 0, clientY }] });
    panel.querySelector(place)?.dispatchEvent(event);
    // The controller prevents the default of a move only when it takes the drag for itself.
    if (type === "touchmove") scrolls = !event.defaultPrevented;
  }
  return scrolls;
}

function scrollList(scrollTop: number): void {
  const list = panel.querySelector("ul");
  // jsdom does no layout and reports sizes of 0, so the list counts as scrollable only with this
  // height of 400 px.
  if (list) Object.defineProperties(list, { scrollHeight: { value: 400 }, scrollTop: { value: scrollTop } });
}

// Scroll positions of 2 and 3 lie on either side of the tolerance for a list at its top.
test.each([
  { name: "a list at its top", arrange: () => scrollList(2), closes: true },
  { name: "a list that is scrolled", arrange: () => scrollList(3), closes: false },
  { name: "a drawing that takes the finger itself", place: "canvas", closes: false },
  { name: "a wide window", arrange: () => vi.stubGlobal("innerWidth", 1_024), closes: false },
])("dragged down on $name the sheet closes: $closes", ({ arrange, place, closes }) => {
  arrange?.();
  const stop = attachModalSwipe(panel, close);
  expect(drag(place)).toBe(!closes);
  // In the cases that stay open no gesture ever begins, so the panel has not been marked at all,
  // not even as idle.
  expect(panel.dataset.quorviModalSwipeState).toBe(closes ? "closing" : undefined);
  // The sheet gets 180 ms to slide out: nothing is called at 179, and close is called one
  // millisecond later.
  vi.advanceTimersByTime(179);
  expect(close).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(close).toHaveBeenCalledTimes(closes ? 1 : 0);
  stop();
});

test("a sheet that was closed otherwise meanwhile is not closed again", () => {
  const stop = attachModalSwipe(panel, close);
  drag();
  // The largest distance wins: 740 + 24 = 764, against the minimum of 360 and a panel height of 0
  // + 64.
  expect(panel.style.getPropertyValue("--quorvi-modal-swipe-offset")).toBe("764px");
  // Stopping within the 180 ms cancels the pending close and puts the panel back to idle.
  stop();
  vi.advanceTimersByTime(1_000);
  expect(close).not.toHaveBeenCalled();
  expect(panel.dataset.quorviModalSwipeState).toBe("idle");
});

test("a second finger gives the sheet back its place", () => {
  const stop = attachModalSwipe(panel, close);
  const touch = (type: string, fingers: { clientX: number; clientY: number }[]) =>
    panel.dispatchEvent(Object.assign(new Event(type, { bubbles: true, cancelable: true }), { touches: fingers }));
  const [first, second] = [
    { clientX: 0, clientY: 100 },
    { clientX: 90, clientY: 100 },
  ];
  touch("touchstart", [{ ...first, clientY: 0 }]);
  touch("touchmove", [first]);
  expect(panel.dataset.quorviModalSwipeState).toBe("dragging");
  // The second touchstart resets the sheet by itself; the two touchends after it find no gesture
  // and must leave it idle.
  touch("touchstart", [first, second]);
  touch("touchend", [first]);
  touch("touchend", []);
  expect(panel.dataset.quorviModalSwipeState).toBe("idle");
  stop();
});
