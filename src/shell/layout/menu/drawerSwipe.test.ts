// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { attachDrawerSwipe } from "./drawerSwipe";

/**
 * Fresh elements for each test, so no listener or style from one case reaches the next. They
 * needn't be in the document, because the events are dispatched on the panel itself.
 */
let panel: HTMLElement;
let backdrop: HTMLElement;
const close = vi.fn();

beforeEach(() => {
  // The drawer calls close from a timer after its slide, so the tests run the timers instead of
  // waiting.
  vi.useFakeTimers();
  vi.stubGlobal("innerWidth", 360);
  panel = document.createElement("aside");
  backdrop = document.createElement("div");
  close.mockClear();
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** One finger, from 200, 200 on. jsdom has no touch events of its own. */
function touch(type: string, x: number, y = 0, at = 0): Event {
  const finger = { clientX: 200 + x, clientY: 200 + y };
  const event = Object.assign(new Event(type, { cancelable: true }), { touches: [finger], changedTouches: [finger] });
  // An event's timeStamp has no setter, so Object.assign would throw; an own property hides it.
  Object.defineProperty(event, "timeStamp", { value: at });
  panel.dispatchEvent(event);
  return event;
}

// The cases lie on both sides of the limits. 30 px in 50 ms is 0.6 px per ms and closes, though it
// is short; 6 px in 1 ms is faster still, but a swipe begins only beyond 6 px.
test.each([
  { swipe: "73 px, slowly", x: -73, ms: 1_000, closes: true },
  { swipe: "70 px, slowly", x: -70, ms: 1_000, closes: false },
  { swipe: "a flick of 30 px", x: -30, ms: 50, closes: true },
  { swipe: "6 px at once", x: -6, ms: 1, closes: false },
  { swipe: "100 px to the right", x: 100, ms: 50, closes: false },
  { swipe: "100 px, mostly down", x: -100, y: 120, ms: 50, closes: false },
  { swipe: "100 px, taken over by the browser", x: -100, ms: 50, end: "touchcancel", closes: false },
  { swipe: "100 px on a wide screen", x: -100, ms: 50, width: 768, closes: false },
])("$swipe closes the menu: $closes", ({ x, y, ms, end = "touchend", width = 360, closes }) => {
  vi.stubGlobal("innerWidth", width);
  const detach = attachDrawerSwipe(panel, backdrop, close);
  touch("touchstart", 0);
  touch("touchmove", x, y, ms);
  touch(end, x, y, ms);
  vi.runAllTimers();
  expect(close).toHaveBeenCalledTimes(closes ? 1 : 0);
  detach();
  expect([panel.style.cssText, backdrop.style.cssText]).toEqual(["", ""]);
});

test("the menu follows the finger instead of scrolling, and a touch while it leaves doesn't hold it", () => {
  attachDrawerSwipe(panel, backdrop, close);
  touch("touchstart", 0);
  expect(touch("touchmove", -144, 0, 500).defaultPrevented).toBe(true);
  expect(panel.style.translate).toBe("-144px");
  // Half of the 288 px is 144, so the opacity is 1 - 0.82 / 2 = 0.59.
  expect(Number(backdrop.style.opacity)).toBeCloseTo(0.59);
  touch("touchend", -144, 0, 600);
  touch("touchstart", 0);
  vi.runAllTimers();
  expect(close).toHaveBeenCalledOnce();
});
