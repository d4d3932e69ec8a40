// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createModalKeyboardController } from "./modalKeyboardController";
import { getModalKeyboardOverflow } from "./modalKeyboardGeometry";

const CLOSED = {
  keyboardState: "closed",
  keyboardHeight: 0,
  keyboardLayoutReserve: 0,
  layoutViewportResized: false,
  visibleViewportTop: 0,
  visibleViewportHeight: 740,
  visibleViewportBottom: 740,
  isKeyboardOpen: false,
  isStable: true,
  source: "stable",
  sequence: 1,
} as const;
/**
 * The window stays 740 px high and 300 of them are covered, which leaves 440 in sight.
 */
const OPEN = {
  ...CLOSED,
  keyboardState: "open",
  keyboardHeight: 300,
  keyboardLayoutReserve: 300,
  visibleViewportHeight: 440,
  visibleViewportBottom: 440,
  isKeyboardOpen: true,
} as const;
/**
 * Has its full height already but isn't settled, to show that a modal doesn't wait for the end of
 * the movement.
 */
const OPENING = { ...OPEN, keyboardState: "opening", isStable: false } as const;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("innerWidth", 360);
  vi.stubGlobal("innerHeight", 740);
});
afterEach(() => {
  document.body.replaceChildren();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function find(selector: string): HTMLElement {
  const found = document.querySelector<HTMLElement>(selector);
  if (!found) throw new Error(`Nothing on the page is ${selector}`);
  return found;
}

/** A form in a modal, and a field outside it. */
function openForm({ focused = "" } = {}) {
  document.body.innerHTML = `
    <input id="outside">
    <section>
      <header data-quorvi-modal-header="true"></header>
      <div class="quorvi-modal-body" data-quorvi-modal-body="true" style="overflow-y: auto">
        <input id="name"><input id="price">
        <footer></footer>
      </div>
    </section>`;
  const panel = find("section");
  // Comes before the controller is made, which therefore hears no `focusin` and has to find the
  // focused field itself.
  if (focused) find(focused).focus();
  // Holds only what the controller reports. As long as it has reported nothing, the modal counts
  // as not compact.
  const changes: boolean[] = [];
  const controller = createModalKeyboardController(panel, CLOSED, (isCompact) => changes.push(isCompact));
  return { panel, controller, isCompact: () => changes.at(-1) ?? false };
}

test.each([
  { width: 767, isCompact: true },
  { width: 768, isCompact: false },
])("typing with a keyboard on a screen $width px wide makes a modal compact: $isCompact", ({ width, isCompact }) => {
  vi.stubGlobal("innerWidth", width);
  const form = openForm();
  find("#name").focus();
  // The focus alone isn't enough; a keyboard has to be there too.
  expect(form.isCompact()).toBe(false);
  form.controller.updateViewport(OPENING, 740);
  expect(form.isCompact()).toBe(isCompact);
  form.controller.updateViewport(OPEN, 740);
  expect(form.isCompact()).toBe(isCompact);
});

test("a modal stays compact from field to field, and until the focus has left it for a moment", () => {
  const { controller, isCompact, panel } = openForm();
  find("#name").focus();
  controller.updateViewport(OPEN, 740);
  find("#name").blur();
  // One millisecond short of the 180 after which the modal would stop being compact. The focus on
  // the second field has to cancel that wait, which the full second afterwards proves.
  vi.advanceTimersByTime(179);
  find("#price").focus();
  vi.advanceTimersByTime(1_000);
  expect(isCompact()).toBe(true);
  find("#outside").focus();
  vi.advanceTimersByTime(179);
  expect(isCompact()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(isCompact()).toBe(false);

  // The keyboard is still open as far as the controller knows, so the focus alone makes the modal
  // compact again, without another `updateViewport`.
  find("#name").focus();
  expect(isCompact()).toBe(true);
  expect(panel.style.getPropertyValue("--quorvi-modal-keyboard-reserve")).toBe("300px");
  // Stopping takes back both the compact form and the reserve on the panel.
  controller.stop();
  vi.advanceTimersByTime(1_000);
  expect(isCompact()).toBe(false);
  expect(panel.style.getPropertyValue("--quorvi-modal-keyboard-reserve")).toBe("");
});

/** Gives an element its place on the screen; content that scrolls moves with its container. */
function place(element: HTMLElement, top: number, bottom: number, container?: HTMLElement): void {
  // jsdom lays nothing out and would answer with zeros. The place is worked out at each call, so a
  // field at 600 is found at 380 once its container has scrolled by 220.
  element.getBoundingClientRect = () => {
    const scrolled = container?.scrollTop ?? 0;
    return new DOMRect(0, top - scrolled, 360, bottom - top);
  };
}

// The field reaches from 600 to 644. To end 16 px above the keyboard at 440 it has to scroll by
// 220, and above buttons that begin at 380 by 280. The one from 118 to 162 is in sight already and
// must not move.
test.each([
  { field: "behind the keyboard", top: 600, bar: undefined, ends: 440 - 16 },
  { field: "that took the focus as the modal opened", focused: "#price", top: 600, bar: undefined, ends: 440 - 16 },
  { field: "behind the buttons", top: 600, bar: 380, ends: 380 - 16 },
  { field: "in sight near the top", top: 118, bar: undefined, ends: 118 + 44 },
])("a field $field ends at $ends px once the keyboard is open", ({ focused, top, bar, ends }) => {
  const { panel, controller } = openForm({ focused });
  const [body, field, footer] = [find(".quorvi-modal-body"), find("#price"), find("footer")];
  // Leaves 560 px to scroll, more than the 280 that the farthest case needs.
  Object.defineProperties(body, { scrollHeight: { value: 1_200 }, clientHeight: { value: 640 } });
  place(panel, 100, 740);
  place(body, 100, 740);
  place(field, top, top + 44, body);
  if (bar) {
    footer.dataset.quorviModalActions = "true";
    footer.style.position = "sticky";
    // Placed without a container, as a sticky bar doesn't move while the content scrolls.
    place(footer, bar, 440);
  }
  field.focus();
  controller.updateViewport(OPEN, 740);
  vi.advanceTimersByTime(1_000);
  expect(field.getBoundingClientRect().bottom).toBe(ends);
});

// In the first case the field is far above the visible part after scrolling 900 px, and must not
// be fetched back. In the second it ends at 734, nearer to the window's edge at 740 than the 16 px
// kept elsewhere, but the press on another element comes before any scrolling.
test.each([
  { who: "scrolls on from a field, with no keyboard in the way", top: 200, scrolled: 900 },
  { who: "presses something else", top: 690, presses: "#name", scrolled: 0 },
])("whoever $who isn't called back", ({ top, presses, scrolled }) => {
  const { panel } = openForm();
  const [body, field] = [find(".quorvi-modal-body"), find("#price")];
  Object.defineProperties(body, { scrollHeight: { value: 2_000 }, clientHeight: { value: 640 } });
  place(panel, 100, 740);
  place(body, 100, 740);
  place(field, top, top + 44, body);
  field.focus();
  body.scrollTop = scrolled;
  if (presses) find(presses).dispatchEvent(new Event("pointerdown", { bubbles: true }));
  vi.advanceTimersByTime(1_000);
  expect(body.scrollTop).toBe(scrolled);
});

// The 400 px are 338 of content, 60 for the header and 2 that the panel's outer height has more
// than its inner one. An excess of 2 px is let pass, one of 3 isn't.
test.each([
  { available: 398, overflows: false },
  { available: 397, overflows: true },
])("content of 400 px in $available px overflows: $overflows", ({ available, overflows }) => {
  const { panel } = openForm();
  Object.defineProperties(panel, { offsetHeight: { value: 300 }, clientHeight: { value: 298 } });
  Object.defineProperty(find(".quorvi-modal-body"), "scrollHeight", { value: 338 });
  // A hidden header still counts, or it would come and go.
  expect(getModalKeyboardOverflow(panel, available, 60)).toBe(overflows);
});
