// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { find } from "../../ui/controls/testing/testPage";
import { installTouchKeyboardDismissal } from "./touchKeyboardDismissal";

/**
 * Holds the current installation's removal, so that afterEach takes away whichever was made last.
 */
let uninstall = () => {};
beforeEach(() => {
  vi.useFakeTimers();
  // Stands in for a touch screen. It has to be there before the installation, which asks about the
  // pointer only once.
  vi.stubGlobal("matchMedia", () => ({ matches: true }));
  uninstall = installTouchKeyboardDismissal();
  // The page comes after the installation without harm: the listeners sit on window and look up
  // elements when an event arrives.
  document.body.innerHTML = `
    <p id="page"></p>
    <input id="name"><input id="accept" type="checkbox"><textarea id="note"></textarea>
    <div class="quorvi-modal-panel"><input id="field"><p id="window"></p></div>
    <div data-quorvi-preserve-keyboard="true"><input id="search"><p id="results"></p></div>`;
  // jsdom does no layout and reports heights of 0, so 400 makes the note a text that scrolls.
  Object.defineProperty(find("#note"), "scrollHeight", { value: 400 });
});
afterEach(() => {
  uninstall();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const isFocused = (field: string) => document.activeElement === find(field);

/**
 * One move is enough, because each is compared with the start and not with the move before. With x
 * 0 and y -60 the finger goes from (100, 300) to (100, 240).
 */
function swipe(selector: string, x: number, y: number): void {
  // A plain event with touches added is all that the handlers read. It must bubble to reach
  // window.
  const touch = (type: string, clientX: number, clientY: number) =>
    find(selector).dispatchEvent(
      Object.assign(new Event(type, { bubbles: true }), { touches: [{ clientX, clientY }] }),
    );
  touch("touchstart", 100, 300);
  touch("touchmove", 100 + x, 300 + y);
}

// The cases sit on the limits: 60 px upwards closes the keyboard and exactly 58 doesn't, while 42
// px sideways is already too much even with those 60 upwards.
test.each([
  { what: "scrolling the page", field: "#name", on: "#page", closes: true },
  { what: "a short movement", field: "#name", on: "#page", y: -58, closes: false },
  { what: "a sideways swipe", field: "#name", on: "#page", x: 42, closes: false },
  { what: "scrolling the window that holds the field", field: "#field", on: "#window", closes: false },
  { what: "scrolling a long text", field: "#note", on: "#note", closes: false },
  { what: "scrolling what was searched", field: "#search", on: "#results", closes: false },
  { what: "scrolling with a checkbox in focus", field: "#accept", on: "#page", closes: false },
])("$what closes the keyboard: $closes", ({ field, on, x = 0, y = -60, closes }) => {
  find(field).focus();
  swipe(on, x, y);
  expect(isFocused(field)).toBe(!closes);
});

// Unlike a swipe, a tap on another text field is spared because it is a field, whether or not its
// text scrolls.
test.each([
  { field: "#name", on: "#page", closes: true },
  { field: "#name", on: "#note", closes: false },
  { field: "#name", on: "#results", closes: false },
  { field: "#field", on: "#window", closes: false },
])("a tap on $on leaves $field: $closes", ({ field, on, closes }) => {
  find(field).focus();
  find(on).dispatchEvent(new Event("pointerup", { bubbles: true }));
  // The tap takes the focus away in a timeout, which the fake timers run here.
  vi.runAllTimers();
  expect(isFocused(field)).toBe(!closes);
});

test("with a mouse, or once it is taken away, nothing closes", () => {
  // The touch installation from beforeEach goes first, or its listeners would still close the
  // keyboard.
  uninstall();
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  uninstall = installTouchKeyboardDismissal();
  find("#name").focus();
  swipe("#page", 0, -200);
  expect(isFocused("#name")).toBe(true);
});
