/*
 * Runs the reorder hook on a small list of three rows and checks what it tells its caller and what
 * order results. The test page does no layout, so the setup gives the rows made-up places that
 * follow their order in the document, and the pointer events carry matching heights. Callbacks add
 * short texts to a shared record, which the tests compare with the expected sequence. Fake timers
 * let frames run on demand, so the page has to be set up before a list is shown.
 */
import { act, StrictMode, useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { moveToTarget } from "./moveToTarget";
import type { TouchReorderOptions } from "./touchReorderOptions";
import { useTouchReorder } from "./useTouchReorder";

const ROW_PX = 40;

let root: Root;
/**
 * What the list was told, in order, such as "a at b" for a move and "release unmoved" for a press
 * that never became a drag.
 */
let told: string[];

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  // Rows of one height below each other, in the order of the page.
  vi.spyOn(Element.prototype, "getBoundingClientRect").mockImplementation(function (this: Element) {
    // The place is worked out at the time of the call, so a row that has moved also measures
    // differently: the second row lies from 40 to 80. An element that isn't a row has index -1 and
    // lies above the page, at -40.
    return new DOMRect(0, findRows().indexOf(this) * ROW_PX, 100, ROW_PX);
  });
  // The reverse of the measuring above: y 95 divided by 40 gives index 2, the third row. Below the
  // last row nothing is found.
  document.elementFromPoint = (_, y) => findRows()[Math.floor(y / ROW_PX)] ?? null;
  root = createRoot(document.body.appendChild(document.createElement("div")));
  told = [];
});

afterEach(() => {
  // Unmounting comes first, so that the hook's cleanup still runs with the fake timers and
  // measures.
  act(() => root.unmount());
  document.body.replaceChildren();
  // This was a plain assignment, not a spy, so restoring the mocks wouldn't remove it.
  Reflect.deleteProperty(document, "elementFromPoint");
  vi.restoreAllMocks();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * The overlay shown during a drag is a list item too. Counting it would shift the index of the
 * rows, and with it their measured places.
 */
const findRows = (): Element[] => [...document.querySelectorAll("li:not([data-quorvi-reorder-overlay])")];

function List(options: Partial<TouchReorderOptions>) {
  const [ids, setIds] = useState(["a", "b", "c"]);
  const { draggingId, getItemProps, getHandleProps, beginDrag } = useTouchReorder({
    listId: "list",
    axis: "y",
    // Reorders for real, as a screen would, so the next pointer event meets the new order. Without
    // precise placement there is no placement, and the record says "at".
    onMove(draggedId, targetId, placement) {
      told.push([draggedId, placement ?? "at", targetId].join(" "));
      setIds((current) => moveToTarget(current, draggedId, targetId, placement));
    },
    onDragEnd: ({ reason, wasActive }) => told.push(`${reason}${wasActive ? "" : " unmoved"}`),
    ...options,
  });
  return (
    <ul data-dragging={draggingId}>
      {ids.map((id) => (
        <li key={id} {...getItemProps(id)}>
          <button type="button" {...getHandleProps(id)} />
          <div onPointerDown={({ nativeEvent }) => beginDrag(id, nativeEvent)}>
            <span />
            <button type="button" data-delete />
          </div>
        </li>
      ))}
    </ul>
  );
}

/**
 * In development, StrictMode runs the effects' cleanup once right after mounting. So the tests
 * also show that dragging works after the controller was disposed of and kept.
 */
function show(options: Partial<TouchReorderOptions> = {}): void {
  const page = (
    <StrictMode>
      <List {...options} />
    </StrictMode>
  );
  act(() => root.render(page));
}

/**
 * Sends one pointer event and lets the next frame run, for work that waits for it. A place that
 * isn't found sends nothing. Moves may go to the body, as a finger's position counts and not the
 * element that gets the event.
 */
function send(type: string, clientY = 0, place = "li:first-child [data-quorvi-reorder-handle]", pointerId = 1): void {
  const finger = { pointerId, pointerType: "touch", isPrimary: pointerId === 1, clientX: 50, clientY };
  const event = new PointerEvent(type, { bubbles: true, cancelable: true, ...finger });
  act(() => {
    document.querySelector(place)?.dispatchEvent(event);
    vi.advanceTimersToNextFrame();
  });
}

const readOrder = () => findRows().map((row) => row.getAttribute("data-quorvi-reorder-item"));

// The press starts at 20, so 27 is a move of 7 px and starts a drag, while 26 ends as unmoved.
// Both heights lie within the first row, so no move to another row is told.
test.each([
  { press: "on the handle", place: undefined, to: 27, told: ["release"] },
  { press: "that moves less than 7 px", place: undefined, to: 26, told: ["release unmoved"] },
  { press: "on the row itself", place: "li span", to: 27, told: ["release"] },
  { press: "on another button of the row", place: "li [data-delete]", to: 27, told: [] },
])("a press $press: $told", ({ place, to, told: expected }) => {
  show();
  send("pointerdown", 20, place);
  send("pointermove", to);
  send("pointerup", to);
  expect(told).toEqual(expected);
});

test("moves are reported as they happen, and dragging back over the same row undoes one", () => {
  show();
  send("pointerdown", 20);
  // At 60 the finger is over b, and the order becomes b, a, c. At 62 it is over a itself, so
  // nothing is told. At 20 it is over b again, now the first row, and the same move puts a back.
  for (const y of [60, 62, 20]) send("pointermove", y, "body");
  send("pointerup", 20, "body");
  expect(told).toEqual(["a at b", "a at b", "release"]);
  expect(readOrder()).toEqual(["a", "b", "c"]);
});

// Row c lies from 80 to 120 with its middle at 100, so 95 falls in its first half and 105 in its
// second.
test.each([
  { half: "first", y: 95, placement: "before", order: ["b", "a", "c"] },
  { half: "second", y: 105, placement: "after", order: ["b", "c", "a"] },
])("with precise placement, the $half half of a row places $placement it", ({ y, placement, order }) => {
  show({ precisePlacement: true });
  send("pointerdown", 20);
  send("pointermove", y, "body");
  expect(told).toEqual([`a ${placement} c`]);
  expect(readOrder()).toEqual(order);
});

test.each([
  { end: "pointerup", told: ["a at c", "release"], order: ["b", "c", "a"] },
  { end: "pointercancel", told: ["cancel"], order: ["a", "b", "c"] },
])("a deferred drag over several rows that ends by $end tells $told", ({ end, told: expected, order }) => {
  show({ deferMoveUntilRelease: true, prepareLayoutOnEnable: true });
  vi.advanceTimersToNextFrame();
  send("pointerdown", 20);
  for (const y of [60, 100]) send("pointermove", y, "body");
  // Until the release, the order in the document stays the same. The rows passed by the finger are
  // just drawn one row height, 40 px, higher, and the dragged row itself isn't shifted.
  expect(findRows().map((row) => (row as HTMLElement).style.translate)).toEqual(["", "0px -40px", "0px -40px"]);
  send(end, 100, "body");
  expect(told).toEqual(expected);
  expect(readOrder()).toEqual(order);
  // A style attribute that was emptied counts the same as none.
  expect(findRows().map((row) => row.getAttribute("style") || "")).toEqual(["", "", ""]);
});

test("a second finger neither moves nor drops the row, and a list that goes away ends the drag", () => {
  show();
  send("pointerdown", 20);
  // Ten pixels are enough to start the drag, so the second finger meets one that is active.
  send("pointermove", 30, "body");
  send("pointermove", 100, "body", 2);
  send("pointerup", 100, "body", 2);
  expect(told).toEqual([]);
  expect(document.querySelector("ul")?.dataset.dragging).toBe("a");
  act(() => root.render(null));
  expect(document.querySelector("[data-quorvi-reorder-overlay]")).toBeNull();
});
