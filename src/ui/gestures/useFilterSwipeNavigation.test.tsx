/*
 * Mounts a small page that spreads the hook's props on its main element, sends it made-up pointer
 * events and compares what was recorded. Selections and clicks go into one shared list, `told`, so
 * an empty list rules out both. The clock is faked, so that the time for which clicks are
 * swallowed can be measured to the millisecond.
 */
import { act, StrictMode } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { useFilterSwipeNavigation } from "./useFilterSwipeNavigation";

let root: Root;
let told: string[];

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  root = createRoot(document.body.appendChild(document.createElement("div")));
  told = [];
});

afterEach(() => {
  act(() => root.unmount());
  document.body.replaceChildren();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function Orders({ activeId = "paid", items = ["new", "paid", "sent"], disabled = false }) {
  const { transitionTargetRef, ...swipeProps } = useFilterSwipeNavigation({
    items,
    activeId,
    listId: "filters",
    disabled,
    // From "paid" in the middle, a swipe to the left records "sent 1" and one to the right "new
    // -1".
    onSelect: (id, direction) => told.push(`${id} ${direction}`),
  });
  return (
    <main {...swipeProps}>
      <div data-quorvi-reorder-scroll="filters" />
      <input />
      <ul ref={transitionTargetRef}>
        <button type="button" onClick={() => told.push("click")} />
      </ul>
    </main>
  );
}

function show(props: Parameters<typeof Orders>[0] = {}): void {
  // StrictMode runs the cleanup of the effects once right after mounting, so each test also shows
  // that the swipe still works after its `dispose`.
  const page = (
    <StrictMode>
      <Orders {...props} />
    </StrictMode>
  );
  act(() => root.render(page));
}

function send(type: string, place = "button", details: PointerEventInit = {}): void {
  const finger = { pointerId: 1, pointerType: "touch", isPrimary: true, clientX: 200, clientY: 200 };
  // The later spread wins, so `details` can change the finger's type, number or place.
  const event = new PointerEvent(type, { bubbles: true, cancelable: true, ...finger, ...details });
  document.querySelector(place)?.dispatchEvent(event);
}

function swipe(x: number, y = 0, place = "button", details: PointerEventInit = {}): void {
  send("pointerdown", place, details);
  send("pointermove", place, { clientX: 200 + x, clientY: 200 + y, ...details });
  // The release is reported back at the starting point, so the distance can come only from the
  // move.
  send("pointerup", place, details);
}

// The first rows stand at the limits: 47 px are too few, 48 are enough. With 48 px sideways, 30 px
// down still make a swipe, but 40 px don't.
test.each([
  { x: -47, y: 0, selected: [] },
  { x: -48, y: 30, selected: ["sent 1"] },
  { x: 48, y: -30, selected: ["new -1"] },
  { x: -48, y: 40, selected: [] },
  { x: -60, y: 0, place: "input", selected: [] },
  { x: -60, y: 0, place: "[data-quorvi-reorder-scroll]", selected: [] },
  { x: -60, y: 0, details: { pointerType: "mouse" }, selected: [] },
  { x: -60, y: 0, details: { pointerType: "pen" }, selected: ["sent 1"] },
  { x: -60, y: 0, props: { disabled: true }, selected: [] },
  { x: -60, y: 0, props: { items: ["paid"] }, selected: [] },
])("$x px sideways and $y px down ($place, $details, $props) selects $selected", (given) => {
  show(given.props);
  swipe(given.x, given.y, given.place, given.details);
  expect(told).toEqual(given.selected);
});

test.each([
  { end: "last", activeId: "sent", x: -60 },
  { end: "first", activeId: "new", x: 60 },
])("past the $end filter there is none, and the click after the swipe is swallowed for 420 ms", ({ activeId, x }) => {
  show({ activeId });
  swipe(x);
  // The limit itself still belongs to the time: the click at 420 ms is lost, the one at 421 ms
  // arrives.
  vi.advanceTimersByTime(420);
  send("click");
  expect(told).toEqual([]);
  vi.advanceTimersByTime(1);
  send("click");
  expect(told).toEqual(["click"]);
});

// Going 36 px down, or a second finger, spoils the press for good: the 100 px to the left that
// follow select nothing.
test.each([
  { name: "went down first", interrupt: () => send("pointermove", "button", { clientY: 236 }) },
  { name: "got company", interrupt: () => send("pointerdown", "button", { pointerId: 2, isPrimary: false }) },
])("a finger that $name swipes no more", ({ interrupt }) => {
  show();
  send("pointerdown");
  interrupt();
  send("pointermove", "button", { clientX: 100 });
  expect(told).toEqual([]);
});
