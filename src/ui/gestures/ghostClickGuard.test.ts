// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { armGhostClickGuard } from "./ghostClickGuard";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.runAllTimers();
  vi.useRealTimers();
});

const press = (clientX = 100) => {
  const event = new PointerEvent("pointerdown", { pointerId: 1, clientX, clientY: 100, cancelable: true });
  armGhostClickGuard(event);
  return event;
};

function isSwallowed(details: PointerEventInit = {}): boolean {
  const place = { pointerId: 1, clientX: 100, clientY: 100, bubbles: true, cancelable: true };
  return !document.body.dispatchEvent(new PointerEvent("click", { ...place, ...details }));
}

test.each([
  { name: "soon and near", afterMs: 500, click: { clientX: 110 }, swallowed: true },
  { name: "too late", afterMs: 900, click: {}, swallowed: false },
  { name: "too far", afterMs: 0, click: { clientX: 130 }, swallowed: false },
  { name: "by another finger", afterMs: 0, click: { pointerId: 2 }, swallowed: false },
])("of a press that closed something, the click that comes $name is swallowed: $swallowed", (given) => {
  expect(press().defaultPrevented).toBe(true);
  vi.advanceTimersByTime(given.afterMs);
  expect(isSwallowed(given.click)).toBe(given.swallowed);
  // It waits for one click, whichever that is.
  expect(isSwallowed()).toBe(false);
});

test("only the last press is guarded", () => {
  press(300);
  press();
  expect(isSwallowed({ clientX: 300 })).toBe(false);
  expect(isSwallowed()).toBe(false);
});
