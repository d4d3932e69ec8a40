import { useSyncExternalStore } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import {
  getNativeKeyboardHeight,
  type NativeKeyboardState,
  subscribeNativeKeyboardVisibility,
} from "../../core/native/nativeKeyboard";
import { restoreNativeViewportLayout } from "../../core/native/systemBars";
import { estimateEmbeddedKeyboardHeight, isSocialInAppBrowser, isTikTokBrowser } from "./embeddedKeyboard";
import {
  computeBrowserKeyboardMetrics,
  computeKeyboardVisibleViewport,
  KEYBOARD_OPEN_PX,
  type KeyboardMetrics,
} from "./keyboardMetrics";

/**
 * Where the on-screen keyboard is, one state for the whole page, from all that browsers and the Android shell tell. It
 * listens only while a component wants to know.
 *
 *   closed ──> opening ──> open ──> closing ──> closed      each settles a moment after the last sign
 */
export interface KeyboardViewportState {
  keyboardState: "closed" | "opening" | "open" | "closing";
  keyboardHeight: number;
  /** From the bottom of the visible band to the bottom of the window. */
  keyboardLayoutReserve: number;
  /** The page's layout itself gave way to the keyboard. */
  layoutViewportResized: boolean;
  visibleViewportTop: number;
  visibleViewportHeight: number;
  visibleViewportBottom: number;
  isKeyboardOpen: boolean;
  /** The value has settled. */
  isStable: boolean;
  source: string;
  sequence: number;
}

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

const SETTLE_MS = 150;
const NATIVE_SETTLE_MS = 220;
const ORIENTATION_SETTLE_MS = 280;
const NOT_TYPED = ["hidden", "checkbox", "radio", "button", "submit", "reset", "file"];
const TYPED_INPUT = `input${NOT_TYPED.map((type) => `:not([type="${type}"])`).join("")}`;
const EDITABLE = `${TYPED_INPUT}:enabled:read-write, textarea:enabled:read-write, [contenteditable="true"], [role="textbox"]`;
const CATALOG_MODAL = ".quorvi-public-catalog-modal";

const subscribers = new Set<() => void>();
let current: KeyboardViewportState | undefined;
let nativeHeight = 0;
/** The tallest layout seen without a keyboard: what it shrinks from. */
let closedLayoutHeight = 0;
let focusLayoutHeight = 0;
let hasEditableFocus = false;
let embeddedEstimate = 0;
let stopTracking: (() => void) | undefined;

const timers = new Map<string, ReturnType<typeof setTimeout>>();

export function useKeyboardViewportState(isEnabled = true): KeyboardViewportState {
  return useSyncExternalStore(
    isEnabled ? subscribe : subscribeToNothing,
    isEnabled ? getState : () => DISABLED,
    () => DISABLED,
  );
}

const subscribeToNothing = () => () => {};

function getState(): KeyboardViewportState {
  current ??= buildState({ source: "init" });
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

function readMetrics(): KeyboardMetrics {
  const { innerHeight, visualViewport } = window;
  const keyboard =
    "virtualKeyboard" in navigator ? (navigator.virtualKeyboard as { boundingRect?: DOMRect }) : undefined;
  const metrics = computeBrowserKeyboardMetrics({
    innerHeight,
    visualViewportHeight: visualViewport?.height,
    visualViewportOffsetTop: visualViewport?.offsetTop,
    focusLayoutHeight,
    hasEditableFocus,
    virtualKeyboardRect: keyboard?.boundingRect,
  });
  if (metrics.browserKeyboardHeight > KEYBOARD_OPEN_PX || embeddedEstimate <= KEYBOARD_OPEN_PX) return metrics;
  const top = metrics.visibleViewportTop;
  const bottom = Math.min(metrics.visibleViewportBottom, Math.max(top, innerHeight - embeddedEstimate));
  return {
    ...metrics,
    visibleViewportHeight: bottom - top,
    visibleViewportBottom: bottom,
    browserKeyboardHeight: embeddedEstimate,
    keyboardLayoutReserve: embeddedEstimate,
  };
}

interface StateRequest {
  keyboardState?: KeyboardViewportState["keyboardState"];
  keyboardHeight?: number;
  isStable?: boolean;
  source: string;
}

function buildState(request: StateRequest): KeyboardViewportState {
  const { keyboardState = "closed", keyboardHeight = 0, isStable = true, source } = request;
  const metrics = readMetrics();
  const { innerHeight } = window;
  const height = Math.ceil(keyboardHeight || getNativeKeyboardHeight() || metrics.browserKeyboardHeight);
  const isOpen = height > KEYBOARD_OPEN_PX;
  const hasShrunk = hasEditableFocus && focusLayoutHeight > 0 && innerHeight < focusLayoutHeight - KEYBOARD_OPEN_PX;
  if (!isOpen && isStable && !hasShrunk) closedLayoutHeight = Math.max(closedLayoutHeight, innerHeight);
  const layoutViewportResized =
    metrics.layoutKeyboardHeight > KEYBOARD_OPEN_PX ||
    (isOpen && closedLayoutHeight > 0 && innerHeight < closedLayoutHeight - KEYBOARD_OPEN_PX);

  const band = isOpen
    ? computeKeyboardVisibleViewport({
        innerHeight,
        visualViewportHeight: metrics.visibleViewportHeight,
        visualViewportTop: metrics.visibleViewportTop,
        keyboardHeight: height,
        keyboardOpen: true,
        layoutViewportResized,
        closedLayoutHeight,
      })
    : { top: metrics.visibleViewportTop, height: metrics.visibleViewportHeight };
  const bottom = band.top + band.height;
  const closedState = keyboardState === "closing" ? "closing" : "closed";
  return {
    keyboardState: isOpen ? keyboardState : closedState,
    keyboardHeight: isOpen ? height : 0,
    keyboardLayoutReserve: isOpen ? Math.max(0, Math.ceil(innerHeight - bottom)) : 0,
    layoutViewportResized,
    visibleViewportTop: Math.round(band.top),
    visibleViewportHeight: Math.round(band.height),
    visibleViewportBottom: Math.round(bottom),
    isKeyboardOpen: isOpen,
    isStable,
    source,
    sequence: 0,
  };
}

/** Tells the components when something changed; another source alone is no change. */
function publish(request: StateRequest): void {
  const before = getState();
  const { source, sequence, ...values } = buildState(request);
  const isSame = Object.entries(values).every(([name, value]) => Reflect.get(before, name) === value);
  if (isSame) return;
  current = { ...values, source, sequence: before.sequence + 1 };
  for (const notify of [...subscribers]) notify();
}

function measure(source: string): void {
  const before = getState();
  const height = Math.max(nativeHeight, readMetrics().browserKeyboardHeight);
  const isOpen = height > KEYBOARD_OPEN_PX;
  const hasSettledOpen = before.keyboardState === "open" && before.isStable;
  const openState = before.keyboardState === "closing" ? "closing" : hasSettledOpen ? "open" : "opening";
  const closedState = before.isKeyboardOpen ? "closing" : "closed";
  const isStable = isOpen ? hasSettledOpen : before.keyboardState === "closed";
  publish({ keyboardState: isOpen ? openState : closedState, keyboardHeight: height, isStable, source });
  settle(isOpen, SETTLE_MS);
}

function settle(isOpen: boolean, delayMs: number): void {
  const request = { keyboardState: isOpen ? "open" : "closed", source: "stable" } as const;
  restartTimer("settle", delayMs, () => publish({ ...request, keyboardHeight: nativeHeight }));
}

function handleNativeKeyboard({ height, visible, source }: NativeKeyboardState): void {
  nativeHeight = Math.max(0, height);
  const isShowing = visible || source === "keyboardWillShow" || source === "keyboardDidShow";
  const isDone = source === "keyboardDidShow" || source === "keyboardDidHide";
  const settledState = isShowing ? "open" : "closed";
  const passingStates = { keyboardWillShow: "opening", keyboardWillHide: "closing" } as const;
  const keyboardState = source in passingStates ? passingStates[source as "keyboardWillShow"] : settledState;
  publish({ keyboardState, keyboardHeight: nativeHeight, isStable: isDone, source });
  if (isDone) clearTimer("settle");
  else settle(isShowing, NATIVE_SETTLE_MS);
  if (isShowing) return;
  measureAfter("native-keyboard-hide", [0, 100, 320]);
  if (isQuorviNativeAndroid()) restartTimer("restore", isDone ? 0 : 360, restoreNativeLayout);
}

async function restoreNativeLayout(): Promise<void> {
  await restoreNativeViewportLayout().catch(() => {});
  window.dispatchEvent(new Event("resize"));
  measureAfter("native-viewport-restored", [0, 100, 320]);
}

let frame = 0;
let frameSource = "";

/** At most one measurement for each frame, however many events ask for it. */
function measureSoon(source: string): void {
  frameSource = source;
  frame ||= requestAnimationFrame(() => {
    frame = 0;
    measure(frameSource);
  });
}

function measureAfter(source: string, delaysMs: number[]): void {
  for (const delayMs of delaysMs) restartTimer(`${source}-${delayMs}`, delayMs, () => measureSoon(source));
}

function restartTimer(name: string, delayMs: number, run: () => void): void {
  clearTimer(name);
  timers.set(name, setTimeout(run, delayMs));
}

function clearTimer(name: string): void {
  clearTimeout(timers.get(name));
  timers.delete(name);
}

function findEditable(target: EventTarget | null): Element | null {
  return target instanceof Element ? target.closest(EDITABLE) : null;
}

function handleFocusIn({ target }: FocusEvent): void {
  const field = findEditable(target);
  if (!field) return;
  clearTimer("focus-out");
  hasEditableFocus = true;
  closedLayoutHeight = Math.max(closedLayoutHeight, window.innerHeight);
  focusLayoutHeight = Math.max(focusLayoutHeight, closedLayoutHeight);
  measureSoon("focusin");
  measureAfter("focus-settled", [60, 220, 480, 760]);
  if (field.closest(CATALOG_MODAL)) armEmbeddedEstimate();
}

function handleFocusOut(): void {
  restartTimer("focus-out", 0, () => {
    if (findEditable(document.activeElement)) return;
    hasEditableFocus = false;
    focusLayoutHeight = 0;
    dropEmbeddedEstimate();
    measureSoon("focusout");
    measureAfter("focusout-settled", [100, 320]);
  });
}

function armEmbeddedEstimate(): void {
  clearTimer("estimate");
  const { userAgent } = navigator;
  if (embeddedEstimate > KEYBOARD_OPEN_PX || !isSocialInAppBrowser(userAgent, document.referrer)) return;
  restartTimer("estimate", isTikTokBrowser(userAgent, document.referrer) ? 520 : 900, () => {
    const isTyping = findEditable(document.activeElement)?.closest(CATALOG_MODAL);
    if (!isTyping || readMetrics().browserKeyboardHeight > KEYBOARD_OPEN_PX) return;
    const layoutHeight = Math.max(focusLayoutHeight, closedLayoutHeight, window.innerHeight);
    embeddedEstimate = estimateEmbeddedKeyboardHeight(layoutHeight);
    if (embeddedEstimate > KEYBOARD_OPEN_PX) measure("embedded-catalog-keyboard-fallback");
  });
}

function dropEmbeddedEstimate(): void {
  clearTimer("estimate");
  embeddedEstimate = 0;
}

function startTracking(): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  const onView = () => measureSoon("visualViewport");
  document.addEventListener("focusin", handleFocusIn, { capture: true, signal });
  document.addEventListener("focusout", handleFocusOut, { capture: true, signal });
  window.visualViewport?.addEventListener("resize", onView, { signal });
  window.visualViewport?.addEventListener("scroll", onView, { signal });
  if ("virtualKeyboard" in navigator) {
    (navigator.virtualKeyboard as EventTarget).addEventListener("geometrychange", onView, { signal });
  }
  window.addEventListener("resize", () => measureSoon("resize"), { signal });
  window.addEventListener("orientationchange", handleOrientationChange, { signal });
  window.addEventListener("pageshow", () => measureAfter("pageshow", [0, 100, 320]), { signal });
  const onVisible = () => !document.hidden && measureAfter("visibilitychange", [0, 100, 320]);
  document.addEventListener("visibilitychange", onVisible, { signal });

  const native = subscribeNativeKeyboardVisibility((state) => {
    if (!signal.aborted) handleNativeKeyboard(state);
  }).catch(() => () => {});
  return () => {
    listening.abort();
    void native.then((unsubscribe) => unsubscribe());
    for (const name of [...timers.keys()]) clearTimer(name);
    cancelAnimationFrame(frame);
    frame = 0;
    nativeHeight = closedLayoutHeight = focusLayoutHeight = embeddedEstimate = 0;
    hasEditableFocus = false;
    current = buildState({ source: "stop" });
  };
}

/** The other way round, every height is another. */
function handleOrientationChange(): void {
  closedLayoutHeight = 0;
  dropEmbeddedEstimate();
  measureSoon("orientationchange");
  restartTimer("orientation", ORIENTATION_SETTLE_MS, () => measureSoon("orientation-settled"));
}
