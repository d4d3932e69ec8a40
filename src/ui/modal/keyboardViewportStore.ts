/*
 * Shares one snapshot of the on-screen keyboard among components through `useSyncExternalStore`.
 * Signs from the browser lead to `measure`, as a rule in the next frame, while events of the
 * Android shell go straight to `handleNativeKeyboard`. Both end in `publish`, which replaces
 * `current` and tells the subscribers. Unfinished states rely on the timer named "settle" to reach
 * open or closed. The first subscriber starts the listeners; when the last one leaves, timers,
 * frame and native height are reset, so that the next start finds nothing old.
 */
import { useSyncExternalStore } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { type NativeKeyboardState, subscribeNativeKeyboardVisibility } from "../../core/native/nativeKeyboard";
import { restoreNativeViewportLayout } from "../../core/native/systemBars";
import { findEditable } from "../controls/findEditable";
import { isSocialInAppBrowser, isTikTokBrowser } from "./embeddedKeyboard";
import { KEYBOARD_OPEN_PX } from "./keyboardMetrics";
import {
  buildKeyboardViewportState,
  estimateKeyboard,
  forgetClosedLayout,
  type KeyboardStateRequest,
  type KeyboardViewportState,
  noteFieldBlur,
  noteFieldFocus,
  readKeyboardMetrics,
} from "./keyboardViewportState";

/**
 * One state of the on-screen keyboard for the whole page, measured whenever the browser or the Android shell gives a sign
 * of it. It listens only while a component wants to know.
 *
 *   closed ──> opening ──> open ──> closing ──> closed      each settles a moment after the last sign
 */
const SETTLE_MS = 150;
/**
 * Used after an event that isn't the end of a movement: if no `keyboardDidShow` or
 * `keyboardDidHide` follows within this time, the state settles without it.
 */
const NATIVE_SETTLE_MS = 220;
const ORIENTATION_SETTLE_MS = 280;

/**
 * One object for every reader, since `useSyncExternalStore` compares snapshots by identity and
 * would draw again and again if each read gave a new one.
 */
const DISABLED: KeyboardViewportState = Object.freeze({
  keyboardState: "closed",
  keyboardHeight: 0,
  keyboardLayoutReserve: 0,
  layoutViewportResized: false,
  visibleViewportTop: 0,
  visibleViewportHeight: 0,
  visibleViewportBottom: 0,
  isKeyboardOpen: false,
  isStable: true,
  source: "disabled",
  sequence: 0,
});

const subscribers = new Set<() => void>();
let current: KeyboardViewportState | undefined;
let nativeHeight = 0;
let stopTracking: (() => void) | undefined;

export function useKeyboardViewportState(isEnabled = true): KeyboardViewportState {
  return useSyncExternalStore(
    isEnabled ? subscribe : subscribeToNothing,
    isEnabled ? getState : () => DISABLED,
    () => DISABLED,
  );
}

const subscribeToNothing = () => () => {};

function getState(): KeyboardViewportState {
  current ??= buildKeyboardViewportState({ source: "init" });
  return current;
}

function subscribe(onChange: () => void): () => void {
  subscribers.add(onChange);
  stopTracking ??= startTracking();
  measureSoon("start");
  return () => {
    subscribers.delete(onChange);
    if (subscribers.size) return;
    stopTracking?.();
    stopTracking = undefined;
  };
}

/** Tells the components if something changed. A different source alone isn't a change. */
function publish(request: KeyboardStateRequest): void {
  const before = getState();
  const { source, sequence, ...values } = buildKeyboardViewportState(request);
  // Compares with `===`, so a value that is an object built anew would count as a change each
  // time.
  const isSame = Object.entries(values).every(([name, value]) => Reflect.get(before, name) === value);
  if (isSame) return;
  current = { ...values, source, sequence: before.sequence + 1 };
  // A copy, so that components that come or go meanwhile don't change the round.
  for (const notify of [...subscribers]) notify();
}

function measure(source: string): void {
  const before = getState();
  // The larger height counts, so a keyboard that the shell reports isn't lost where the browser's
  // own measurement finds less.
  const height = Math.max(nativeHeight, readKeyboardMetrics().browserKeyboardHeight);
  const isOpen = height > KEYBOARD_OPEN_PX;
  // With 300 px on a closed page the first measurement gives an unsettled opening, and further
  // ones leave it so until the settling timer has run. Only then does the state stay open while
  // the height changes, say to 340. A closing keyboard that still has some height stays closing.
  const hasSettledOpen = before.keyboardState === "open" && before.isStable;
  const openState = before.keyboardState === "closing" ? "closing" : hasSettledOpen ? "open" : "opening";
  const closedState = before.isKeyboardOpen ? "closing" : "closed";
  const isStable = isOpen ? hasSettledOpen : before.keyboardState === "closed";
  publish({ keyboardState: isOpen ? openState : closedState, keyboardHeight: height, isStable, source });
  settle(isOpen, SETTLE_MS);
}

function settle(isOpen: boolean, delayMs: number): void {
  const keyboardState = isOpen ? "open" : "closed";
  // Each measurement restarts this one timer, so the state settles only after a pause.
  // `nativeHeight` is read when the timer runs, not when it is planned.
  restartTimer("settle", delayMs, () => publish({ source: "stable", keyboardState, keyboardHeight: nativeHeight }));
}

const NATIVE_STATES = {
  keyboardWillShow: "opening",
  keyboardDidShow: "open",
  keyboardWillHide: "closing",
  keyboardDidHide: "closed",
} as const;

function handleNativeKeyboard({ height, visible, source }: NativeKeyboardState): void {
  nativeHeight = height;
  // A resume tells no phase of a movement, only whether the keyboard is there.
  const keyboardState = source === "native-resume" ? (visible ? "open" : "closed") : NATIVE_STATES[source];
  const isShowing = keyboardState === "opening" || keyboardState === "open";
  const isDone = source === "keyboardDidShow" || source === "keyboardDidHide";
  publish({ keyboardState, keyboardHeight: nativeHeight, isStable: isDone, source });
  // Otherwise a timer left from `keyboardWillShow` could still publish "open" after
  // `keyboardDidHide`.
  if (isDone) clearTimer("settle");
  else settle(isShowing, NATIVE_SETTLE_MS);
  if (visible) return;
  measureAfter("native-keyboard-hide", [0, 100, 320]);
  // The long delay is for a hide whose end isn't reported. If `keyboardDidHide` comes in time, it
  // restarts the same timer with 0, and the layout is restored once.
  const restoreDelayMs = source === "keyboardDidHide" ? 0 : 360;
  if (isQuorviNativeAndroid()) restartTimer("restore", restoreDelayMs, restoreNativeLayout);
}

async function restoreNativeLayout(): Promise<void> {
  // A failure is swallowed, so that the page still hears of a resize and is measured again.
  await restoreNativeViewportLayout().catch(() => {});
  window.dispatchEvent(new Event("resize"));
  measureAfter("native-viewport-restored", [0, 100, 320]);
}

/**
 * 0 means that no frame is waiting; `requestAnimationFrame` never gives 0 as an id.
 */
let frame = 0;
let frameSource = "";

/** Measures at most once for each frame, however many events ask for it. */
function measureSoon(source: string): void {
  frameSource = source;
  frame ||= requestAnimationFrame(() => {
    frame = 0;
    measure(frameSource);
  });
}

function measureAfter(source: string, delaysMs: number[]): void {
  // The delay is part of the name, so the timers of one source run side by side, and a repeated
  // sign restarts them all.
  for (const delayMs of delaysMs) restartTimer(`${source}-${delayMs}`, delayMs, () => measureSoon(source));
}

const timers = new Map<string, ReturnType<typeof setTimeout>>();

function restartTimer(name: string, delayMs: number, run: () => void): void {
  clearTimer(name);
  timers.set(name, setTimeout(run, delayMs));
}

function clearTimer(name: string): void {
  clearTimeout(timers.get(name));
  timers.delete(name);
}

const CATALOG_MODAL = ".quorvi-public-catalog-modal";

function noteTyping(target: EventTarget | null): void {
  const field = findEditable(target);
  if (!field) return;
  clearTimer("focus-out");
  noteFieldFocus();
  measureSoon("focusin");
  measureAfter("focus-settled", [60, 220, 480, 760]);
  if (field.closest(CATALOG_MODAL)) estimateLater();
}

function handleFocusOut(): void {
  // While `focusout` is handled, the next field doesn't have the focus yet. The wait of 0 ms lets
  // it arrive, and its `focusin` then cancels this timer, so going from field to field isn't a
  // blur.
  restartTimer("focus-out", 0, () => {
    if (findEditable(document.activeElement)) return;
    clearTimer("estimate");
    noteFieldBlur();
    measureSoon("focusout");
    measureAfter("focusout-settled", [100, 320]);
  });
}

/** Browsers inside social applications say nothing of the keyboard that covers a buyer's form. */
function estimateLater(): void {
  const { userAgent } = navigator;
  if (!isSocialInAppBrowser(userAgent, document.referrer)) return;
  restartTimer("estimate", isTikTokBrowser(userAgent, document.referrer) ? 520 : 900, () => {
    // Asked again, as the focus may have moved since the timer was started.
    const isTyping = findEditable(document.activeElement)?.closest(CATALOG_MODAL);
    if (isTyping && estimateKeyboard()) measure("embedded-catalog-keyboard-fallback");
  });
}

function handleRotation(): void {
  measureSoon("orientationchange");
  restartTimer("orientation", ORIENTATION_SETTLE_MS, () => measureSoon("orientation-settled"));
}

function startTracking(): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  const onView = () => measureSoon("visualViewport");
  // A window's first field can have taken the focus before anybody listened.
  noteTyping(document.activeElement);
  document.addEventListener("focusin", ({ target }) => noteTyping(target), { capture: true, signal });
  document.addEventListener("focusout", handleFocusOut, { capture: true, signal });
  window.visualViewport?.addEventListener("resize", onView, { signal });
  window.visualViewport?.addEventListener("scroll", onView, { signal });
  if ("virtualKeyboard" in navigator) {
    (navigator.virtualKeyboard as EventTarget).addEventListener("geometrychange", onView, { signal });
  }
  window.addEventListener("resize", () => measureSoon("resize"), { signal });
  window.addEventListener("orientationchange", handleRotation, { signal });
  window.addEventListener("pageshow", () => measureAfter("pageshow", [0, 100, 320]), { signal });
  const onVisible = () => !document.hidden && measureAfter("visibilitychange", [0, 100, 320]);
  document.addEventListener("visibilitychange", onVisible, { signal });

  const native = subscribeNativeKeyboardVisibility((state) => {
    // Unsubscribing waits for a promise, so an event can still arrive after the stop; it must not
    // start new timers.
    if (!signal.aborted) handleNativeKeyboard(state);
  }).catch(() => () => {});
  return () => {
    listening.abort();
    void native.then((unsubscribe) => unsubscribe());
    for (const name of [...timers.keys()]) clearTimer(name);
    cancelAnimationFrame(frame);
    // A cancelled frame never runs its callback. With its id left here, `measureSoon` would wait
    // for it forever after the next start.
    frame = 0;
    nativeHeight = 0;
    noteFieldBlur();
    forgetClosedLayout();
    // Built only after the field and the closed layout are forgotten, so that the next component
    // doesn't begin with the last one's keyboard.
    current = buildKeyboardViewportState({ source: "stop" });
  };
}
