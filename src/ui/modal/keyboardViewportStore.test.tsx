/*
 * Draws two components that follow the keyboard store, in a page whose sizes, media query and
 * clock the test controls, and checks the states the store hands out. A test opens the page,
 * changes sizes or focus or sends an event, lets time pass, and then reads the newest state with
 * `now` or the new ones with `look`. Sizes have to change before their event goes out, since the
 * store measures in answer to it.
 */
import { act, useEffect } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";
import type { useKeyboardViewportState } from "./keyboardViewportStore";

let root: Root;
let view: EventTarget & { height: number; offsetTop: number; scale: number };

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  vi.stubGlobal("innerWidth", 360);
  vi.stubGlobal("innerHeight", 800);
  view = Object.assign(new EventTarget(), { height: 800, offsetTop: 0, scale: 1 });
  vi.stubGlobal("visualViewport", view);
  vi.stubGlobal("matchMedia", () => ({ matches: true }));
  root = createRoot(document.body.appendChild(document.createElement("div")));
});
afterEach(() => {
  act(() => root.unmount());
  // Has to be counted while the fake clock is still in place. The check itself comes last, so that
  // a failure doesn't leave stubs behind for the next test.
  const timersLeft = vi.getTimerCount();
  document.body.replaceChildren();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  expect(timersLeft, "timers that outlive the last follower").toBe(0);
});

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

interface FollowerProps {
  useKeyboard: typeof useKeyboardViewportState;
  isEnabled?: boolean;
  onState?: (state: KeyboardState) => void;
}

type KeyboardState = ReturnType<typeof useKeyboardViewportState>;

function Follower({ useKeyboard, isEnabled, onState }: FollowerProps) {
  const state = useKeyboard(isEnabled);
  useEffect(() => onState?.(state), [state, onState]);
  return null;
}

/** A buyer's form, beside two components: one follows the keyboard, the other one is asked for what it sees. */
async function openPage({ isEnabled = true, autoFocus = false } = {}) {
  const { useKeyboardViewportState: useKeyboard } = await import("./keyboardViewportStore");
  const states: KeyboardState[] = [];
  // `void` makes the effect return nothing; React would take the number from `push` for a clean-up
  // function and complain.
  const keep = (state: KeyboardState) => void states.push(state);
  await act(() =>
    root.render(
      <>
        <Follower useKeyboard={useKeyboard} />
        <Follower useKeyboard={useKeyboard} isEnabled={isEnabled} onState={keep} />
        <div className="quorvi-public-catalog-modal">
          {/* biome-ignore lint/a11y/noAutofocus: screens do so for the one field of a question */}
          <input autoFocus={autoFocus} />
        </div>
      </>,
    ),
  );
  // Long enough for the store's latest steps: its last measurement is planned 760 ms after a
  // focus, then come a frame and 150 ms to settle.
  await pass(1_000);
  return {
    now: () => states.at(-1),
    /** Each state since the last look, as "open 300", with an "…" while it hasn't settled. */
    look: () => {
      // Empties the list that `now` reads as well, so a test that wants both has to ask `now`
      // first.
      const seen = states.splice(0);
      return seen.map((state) => `${state.keyboardState} ${state.keyboardHeight}${state.isStable ? "" : "…"}`);
    },
  };
}

/** The keyboard of a browser that shrinks what can be seen. */
async function showKeyboard(height: number): Promise<void> {
  // Only the visual viewport shrinks while the window stays 800 px high, so the keyboard is the
  // difference between them: 300 px leave 500 in sight.
  view.height = 800 - height;
  view.dispatchEvent(new Event("resize"));
  await pass(1_000);
}

async function resizeWindow(height: number, width = window.innerWidth): Promise<void> {
  vi.stubGlobal("innerWidth", width);
  vi.stubGlobal("innerHeight", height);
  // Window and visual viewport stay equally high, so a keyboard can be told only by what the
  // window has lost since before.
  view.height = height;
  window.dispatchEvent(new Event("resize"));
  await pass(1_000);
}

async function focusField(): Promise<void> {
  document.querySelector("input")?.focus();
  await pass(1_000);
}

test("a keyboard opens and closes, and settles a moment later", async () => {
  const { look, now } = await openPage();
  look();
  await showKeyboard(300);
  expect(now()).toMatchObject({ visibleViewportBottom: 500, keyboardLayoutReserve: 300, isKeyboardOpen: true });
  // The measurement after the event gives an unsettled opening; 150 ms without another one turn it
  // into open. Closing takes the same two steps.
  expect(look()).toEqual(["opening 300…", "open 300"]);
  await showKeyboard(0);
  expect(look()).toEqual(["closing 0…", "closed 0"]);
});

test.each([
  { height: 80, isKeyboardOpen: false },
  { height: 81, isKeyboardOpen: true },
])("$height px less are a keyboard: $isKeyboardOpen", async ({ height, isKeyboardOpen }) => {
  const { now } = await openPage();
  await showKeyboard(height);
  expect(now()).toMatchObject({ isKeyboardOpen });
});

test("a sign that changes nothing draws nothing", async () => {
  const { look } = await openPage();
  await showKeyboard(300);
  look();
  window.dispatchEvent(new Event("resize"));
  view.dispatchEvent(new Event("scroll"));
  await pass(1_000);
  expect(look()).toEqual([]);
});

// With `autoFocus` the field has the focus before the store listens, so no `focusin` reaches it;
// the store has to look at the active element when it starts.
test.each([
  { name: "somebody types", autoFocus: false },
  { name: "a field has the focus from the start", autoFocus: true },
])("a page that gets smaller while $name gives way to a keyboard", async ({ autoFocus }) => {
  const { now } = await openPage({ autoFocus });
  if (!autoFocus) await focusField();
  await resizeWindow(500);
  // The 300 px are 800 - 500. The page itself is already lower, so nothing is left to reserve.
  expect(now()).toMatchObject({
    keyboardState: "open",
    keyboardHeight: 300,
    layoutViewportResized: true,
    keyboardLayoutReserve: 0,
    visibleViewportBottom: 500,
  });
});

test("on a computer a lower window is no keyboard", async () => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  const { now } = await openPage();
  await focusField();
  await resizeWindow(500);
  expect(now()).toMatchObject({ isKeyboardOpen: false, layoutViewportResized: false, visibleViewportBottom: 500 });
});

test("a page that is enlarged with two fingers shows less, and has no keyboard", async () => {
  const { now } = await openPage();
  // The view loses about 267 px, far more than a keyboard needs, but the scale of 1.5 explains it,
  // and the whole window counts as visible.
  Object.assign(view, { height: 800 / 1.5, offsetTop: 90, scale: 1.5 });
  view.dispatchEvent(new Event("resize"));
  await pass(1_000);
  expect(now()).toMatchObject({ isKeyboardOpen: false, visibleViewportTop: 0, visibleViewportBottom: 800 });
});

test("a phone that is turned while somebody types has no keyboard for that, until one opens", async () => {
  const { now } = await openPage();
  await focusField();
  window.dispatchEvent(new Event("orientationchange"));
  // Phones tell their new height late.
  await pass(100);
  // The height falls by 440 px while a field has the focus, and still isn't a keyboard. From then
  // on 360 is what counts, so 160 gives 200 px.
  await resizeWindow(360, 800);
  expect(now()).toMatchObject({ keyboardState: "closed", visibleViewportBottom: 360 });
  await resizeWindow(160);
  expect(now()).toMatchObject({ keyboardState: "open", keyboardHeight: 200, visibleViewportBottom: 160 });
});

test("where a social application hides the keyboard, a buyer's form counts on one", async () => {
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue("Mozilla/5.0 BytedanceWebview");
  const { now } = await openPage();
  // Not `focusField`, which would let a whole second pass and miss the edge at 520 ms.
  document.querySelector("input")?.focus();
  await pass(519);
  expect(now()).toMatchObject({ keyboardHeight: 0 });
  await pass(1);
  expect(now()).toMatchObject({ keyboardHeight: 352, visibleViewportTop: 0, visibleViewportHeight: 448 });
  document.querySelector("input")?.blur();
  await pass(1_000);
  expect(now()).toMatchObject({ keyboardState: "closed", keyboardHeight: 0 });
});

test("a component that doesn't follow the keyboard sees none, though others do", async () => {
  const { look, now } = await openPage({ isEnabled: false });
  await showKeyboard(300);
  expect(now()).toMatchObject({ source: "disabled", isKeyboardOpen: false });
  expect(look()).toEqual(["closed 0"]);
});

test("in the Android shell its own events count, and the page gets its room back", async () => {
  const shell = openAndroidShell({
    Keyboard: {},
    QuorviSystemBars: { getSystemBars: {}, setSystemBars: {}, setEmbeddedPortalKeyboardMode: {} },
  });
  const { look } = await openPage();
  look();
  shell.calls.length = 0;
  const emit = async (event: string, keyboardHeight = 0) => {
    // No time passes between the events, so each has to change the state by itself, without help
    // from a settling timer.
    act(() => shell.emit("Keyboard", event, { keyboardHeight }));
    return look();
  };
  expect(await emit("keyboardWillShow", 300)).toEqual(["opening 300…"]);
  expect(await emit("keyboardDidShow", 300)).toEqual(["open 300"]);
  expect(await emit("keyboardWillHide")).toEqual(["closing 0…"]);
  expect(await emit("keyboardDidHide")).toEqual(["closed 0"]);
  const handleResize = vi.fn();
  window.addEventListener("resize", handleResize, { once: true });
  await pass(1_000);
  // The restoration is planned under one timer name, so several hide events still end in a single
  // call.
  expect(shell.calls.filter(({ method }) => method === "setSystemBars")).toHaveLength(1);
  expect(handleResize).toHaveBeenCalled();
});
