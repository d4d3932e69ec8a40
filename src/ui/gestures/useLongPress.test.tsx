/*
 * Sends pointer, touch and mouse events to a button that carries the long press's props, and
 * compares what comes of them. The callbacks, the vibration and the plain click all write to the
 * shared list `told`, so one comparison shows both what happened and in which order. The device is
 * faked through `navigator`, and time passes only when a test advances the clock.
 */
import { act, StrictMode } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { LongPressContext, LongPressOptions } from "./longPressOptions";
import { useLongPress } from "./useLongPress";

let root: Root;
let told: string[];

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  setDevice({ isTouchScreen: false });
  root = createRoot(document.body.appendChild(document.createElement("div")));
  told = [];
});

afterEach(() => {
  act(() => root.unmount());
  document.body.replaceChildren();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function setDevice({ isTouchScreen }: { isTouchScreen: boolean }): void {
  vi.stubGlobal("navigator", { maxTouchPoints: isTouchScreen ? 5 : 0, vibrate: () => told.push("vibrate") });
}

/**
 * Options from a test come after the recording callbacks and can replace them. With `isShown`
 * false only the button goes, while the component and its hook stay mounted.
 */
function Card({ isShown = true, ...options }: LongPressOptions<LongPressContext> & { isShown?: boolean }) {
  const { getLongPressProps } = useLongPress({
    onStart: ({ pressType }) => told.push(`start by ${pressType}`),
    onLongPress: ({ context }) => told.push(`long press on ${context.id}`),
    onCancel: ({ reason }) => told.push(`cancel: ${reason}`),
    onEnd: () => told.push("end"),
    ...options,
  });
  const click = () => told.push("click");
  return isShown && <button type="button" onClick={click} {...getLongPressProps({ id: "soap" })} />;
}

function showCard(props: Parameters<typeof Card>[0] = {}): Element {
  const page = (
    <StrictMode>
      <Card {...props} />
    </StrictMode>
  );
  act(() => root.render(page));
  return document.querySelector("button") ?? document.body;
}

/**
 * One object describes the finger for all kinds of events, since the constructors ignore entries
 * that they don't know. Touch events are plain events that get their lists of touches afterwards.
 * The event is returned so that a test can read `defaultPrevented`.
 */
function send(element: Element, type: string, details: object = {}): Event {
  const finger = { identifier: 1, clientX: 100, clientY: 100, ...details };
  const settings = { bubbles: true, cancelable: true, pointerId: 1, pointerType: "touch", isPrimary: true, ...finger };
  const EventType = type.startsWith("pointer") ? PointerEvent : type.startsWith("touch") ? Event : MouseEvent;
  const event = new EventType(type, settings);
  if (type.startsWith("touch")) Object.assign(event, { touches: [finger], changedTouches: [finger] });
  element.dispatchEvent(event);
  return event;
}

// Each direction is measured by itself: 30 px both ways make about 42 px in a straight line and
// still count as held, while 33 px in one direction cancel. After that cancel nothing more is
// told, not even an end.
test.each([
  { name: "a tap", holdMs: 499, outcome: ["cancel: end-before-delay", "end"] },
  { name: "held still", outcome: ["long press on soap", "vibrate", "end"] },
  { name: "moved 32 pixels", to: { clientX: 132 }, outcome: ["long press on soap", "vibrate", "end"] },
  { name: "moved 30 both ways", to: { clientX: 70, clientY: 130 }, outcome: ["long press on soap", "vibrate", "end"] },
  { name: "moved 33 pixels", to: { clientY: 67 }, outcome: ["cancel: move"] },
])("$name: $outcome", ({ holdMs = 500, to = {}, outcome }) => {
  // Zero is no delay of its own.
  const card = showCard({ delay: 0 });
  send(card, "pointerdown");
  send(card, "pointermove", to);
  vi.advanceTimersByTime(holdMs);
  // The release comes outside the button and must end the press all the same.
  send(document.body, "pointerup");
  expect(told).toEqual(["start by pointer", ...outcome]);
});

test("the click that follows a long press is swallowed for 900 ms, and no other one", () => {
  const card = showCard();
  const pressLong = () => {
    send(card, "pointerdown");
    vi.advanceTimersByTime(500);
    send(card, "pointerup");
    // Emptied after the release, so that only later clicks are left to compare.
    told = [];
  };
  pressLong();
  vi.advanceTimersByTime(899);
  // A click elsewhere on the page is let through even within the 900 ms.
  expect(send(document.body, "click").defaultPrevented).toBe(false);
  send(card, "click");
  expect(told).toEqual([]);
  pressLong();
  vi.advanceTimersByTime(900);
  send(card, "click");
  expect(told).toEqual(["click"]);
  pressLong();
  // No time has passed since the long press, yet this click counts: a new press ends the
  // swallowing.
  for (const type of ["pointerdown", "pointerup", "click"]) send(card, type);
  expect(told.at(-1)).toBe("click");
});

test("one finger is one press, whatever events tell of it, and a second finger changes nothing", () => {
  const card = showCard();
  for (const type of ["pointerdown", "touchstart", "mousedown"]) send(card, type);
  // The second finger's release must not end the first one's press, which goes on to its 500 ms.
  send(card, "pointerdown", { pointerId: 2, isPrimary: false });
  send(card, "pointerup", { pointerId: 2, isPrimary: false });
  vi.advanceTimersByTime(500);
  expect(told).toEqual(["start by pointer", "long press on soap", "vibrate"]);
});

test("the other buttons of a mouse press nothing, and open no menu of the browser", () => {
  const card = showCard();
  for (const type of ["pointerdown", "mousedown"]) send(card, type, { pointerType: "mouse", button: 2 });
  // The menu is held back although no press has begun.
  expect(send(card, "contextmenu").defaultPrevented).toBe(true);
  vi.advanceTimersByTime(500);
  expect(told).toEqual([]);
});

test("where touch events are preferred, they drive the press and a tap is told only by its end", () => {
  setDevice({ isTouchScreen: true });
  const card = showCard({ preferNativeTouchOnCoarsePointer: true });
  send(card, "pointerdown");
  expect(told).toEqual([]);
  expect(send(card, "touchstart").defaultPrevented).toBe(true);
  send(card, "touchend");
  // Sent by hand, as a browser sends none after a prevented `touchstart`. It's missing from the
  // list below, so a click after a mere tap is swallowed here too.
  send(card, "click");
  expect(told).toEqual(["start by touch", "cancel: end-before-delay", "end"]);
});

test("without pointer events a mouse presses too, unless a finger has just caused its events", () => {
  vi.stubGlobal("PointerEvent", undefined);
  setDevice({ isTouchScreen: true });
  vi.stubGlobal("matchMedia", () => ({ matches: true }));
  const card = showCard();
  send(card, "touchstart");
  send(card, "touchend");
  told = [];
  // At 700 ms after the touch, a `mousedown` still passes for its echo. At 800 ms the main button
  // presses again, and the right one still doesn't.
  vi.advanceTimersByTime(700);
  send(card, "mousedown");
  expect(told).toEqual([]);
  vi.advanceTimersByTime(100);
  send(card, "mousedown", { button: 2 });
  expect(told).toEqual([]);
  send(card, "mousedown");
  expect(told).toEqual(["start by mouse"]);
});

test("a press goes on while its element is redrawn, and ends when that leaves the page", async () => {
  const card = showCard();
  // Each render of the card passes a new options object. The button must keep its listeners
  // through that, so the spy starts only after the first render.
  const bind = vi.spyOn(card, "addEventListener");
  send(card, "pointerdown");
  await act(async () => showCard({ source: "redrawn" }));
  expect(bind).not.toHaveBeenCalled();
  expect(told).toEqual(["start by pointer"]);
  // The component is still mounted here, so the cancel comes from the button's leaving and not
  // from the hook's own cleanup.
  await act(async () => showCard({ isShown: false }));
  expect(told).toEqual(["start by pointer", "cancel: unmount"]);
});
