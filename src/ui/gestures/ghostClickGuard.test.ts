// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { armGhostClickGuard } from "./ghostClickGuard";

/**
 * `cancelable` matters: without it `preventDefault` would leave no mark, and the tests below could
 * not see a swallowed click.
 */
const PLACE = { pointerId: 1, clientX: 100, clientY: 100, bubbles: true, cancelable: true };

/** As the browser made it, however much later the page hears of it. */
const createEvent = (type: string, madeAt: number, details: PointerEventInit) =>
  Object.defineProperty(new PointerEvent(type, { ...PLACE, ...details }), "timeStamp", { value: madeAt });

/**
 * The press is never dispatched and so has no target, which makes the guard listen on `document`.
 */
const press = (clientX = 100) => {
  const event = createEvent("pointerdown", 0, { clientX });
  armGhostClickGuard(event);
  return event;
};

/**
 * `dispatchEvent` returns false once a listener has prevented the event, hence the negation.
 */
const isSwallowed = (details: PointerEventInit = {}, afterMs = 0): boolean =>
  !document.body.dispatchEvent(createEvent("click", afterMs, details));

// The limits are 800 ms and 24 px: 110 lies 10 px from the press, 130 lies 30 px away.
test.each([
  { name: "soon and near", afterMs: 500, click: { clientX: 110 }, swallowed: true },
  { name: "too late", afterMs: 900, click: {}, swallowed: false },
  { name: "too far", afterMs: 0, click: { clientX: 130 }, swallowed: false },
  { name: "by another finger", afterMs: 0, click: { pointerId: 2 }, swallowed: false },
])("of a press that closed something, the click that comes $name is swallowed: $swallowed", (given) => {
  expect(press().defaultPrevented).toBe(true);
  expect(isSwallowed(given.click, given.afterMs)).toBe(given.swallowed);
  // It waits for one click, whichever that is.
  expect(isSwallowed()).toBe(false);
});

// Five seconds pass on the fake clock, yet the click's own time stamp is only 80 ms after the
// press, and that is what counts.
test("on a busy phone the click of a press is swallowed too, seconds after it was made", () => {
  vi.useFakeTimers();
  press();
  vi.advanceTimersByTime(5_000);
  vi.useRealTimers();
  expect(isSwallowed({}, 80)).toBe(true);
});

test("only the last press is guarded", () => {
  press(300);
  press();
  // This click is 200 px from the second press, so it passes, but it uses up the guard. The next
  // one therefore passes as well.
  expect(isSwallowed({ clientX: 300 })).toBe(false);
  expect(isSwallowed()).toBe(false);
});
