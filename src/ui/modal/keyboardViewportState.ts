import { getNativeKeyboardHeight } from "../../core/native/nativeKeyboard";
import { matchesMedia } from "../gestures/longPressInput";
import { estimateEmbeddedKeyboardHeight } from "./embeddedKeyboard";
import {
  computeBrowserKeyboardMetrics,
  computeKeyboardVisibleViewport,
  KEYBOARD_OPEN_PX,
  type KeyboardMetrics,
} from "./keyboardMetrics";

/** Where the on-screen keyboard is, and what it leaves of the page. All lengths are whole CSS pixels. */
export interface KeyboardViewportState {
  keyboardState: "closed" | "opening" | "open" | "closing";
  keyboardHeight: number;
  /** The distance from the bottom of the visible part to the bottom of the window. */
  keyboardLayoutReserve: number;
  /** The page's layout itself gave way to the keyboard. */
  layoutViewportResized: boolean;
  visibleViewportTop: number;
  visibleViewportHeight: number;
  visibleViewportBottom: number;
  isKeyboardOpen: boolean;
  /** The value has settled. */
  isStable: boolean;
  /** The event that caused the measurement. */
  source: string;
  /** Counts the changes. */
  sequence: number;
}

/** The tallest layout seen without a keyboard: what it shrinks from. */
let closedLayoutHeight = 0;
let layoutWidth = 0;
let isTyping = false;
/** The assumed height, for browsers that report none. */
let estimatedHeight = 0;

export function noteFieldFocus(): void {
  isTyping = true;
  closedLayoutHeight = Math.max(closedLayoutHeight, window.innerHeight);
}

export function noteFieldBlur(): void {
  isTyping = false;
  estimatedHeight = 0;
}

export function forgetClosedLayout(): void {
  closedLayoutHeight = 0;
  estimatedHeight = 0;
}

/** Whether the browser leaves the keyboard to be guessed, and it is high enough to matter. */
export function estimateKeyboard(): boolean {
  if (readKeyboardMetrics().browserKeyboardHeight > KEYBOARD_OPEN_PX) return false;
  const layoutHeight = Math.max(closedLayoutHeight, window.innerHeight);
  estimatedHeight = estimateEmbeddedKeyboardHeight(layoutHeight);
  return estimatedHeight > KEYBOARD_OPEN_PX;
}

/** The visible part of the page. Somebody who zooms in with two fingers also sees less, without any keyboard. */
export function readVisualViewport() {
  const { height = 0, offsetTop = 0, scale = 1 } = window.visualViewport ?? {};
  if (scale > 1) return { visualViewportHeight: Math.round(height * scale), visualViewportOffsetTop: 0 };
  return { visualViewportHeight: height, visualViewportOffsetTop: offsetTop };
}

export function readKeyboardMetrics(): KeyboardMetrics {
  const { innerWidth, innerHeight } = window;
  // A keyboard never changes the width. What does, such as a turned phone, makes every height another.
  if (innerWidth !== layoutWidth) forgetClosedLayout();
  layoutWidth = innerWidth;
  const keyboard =
    "virtualKeyboard" in navigator ? (navigator.virtualKeyboard as { boundingRect?: DOMRect }) : undefined;
  const metrics = computeBrowserKeyboardMetrics({
    innerHeight,
    ...readVisualViewport(),
    focusLayoutHeight: closedLayoutHeight,
    // On a computer, it is the person who makes the window lower.
    hasEditableFocus: isTyping && matchesMedia("(pointer: coarse)"),
    virtualKeyboardRect: keyboard?.boundingRect,
  });
  if (metrics.browserKeyboardHeight > KEYBOARD_OPEN_PX || estimatedHeight <= KEYBOARD_OPEN_PX) return metrics;
  const top = metrics.visibleViewportTop;
  const bottom = Math.min(metrics.visibleViewportBottom, Math.max(top, innerHeight - estimatedHeight));
  return {
    ...metrics,
    visibleViewportHeight: bottom - top,
    visibleViewportBottom: bottom,
    browserKeyboardHeight: estimatedHeight,
    keyboardLayoutReserve: estimatedHeight,
  };
}

export interface KeyboardStateRequest {
  source: string;
  keyboardState?: KeyboardViewportState["keyboardState"];
  /** Measured, when it isn't known. */
  keyboardHeight?: number;
  isStable?: boolean;
}

export function buildKeyboardViewportState({
  source,
  keyboardState = "closed",
  keyboardHeight = 0,
  isStable = true,
}: KeyboardStateRequest): KeyboardViewportState {
  const metrics = readKeyboardMetrics();
  const { innerHeight } = window;
  const height = Math.ceil(keyboardHeight || getNativeKeyboardHeight() || metrics.browserKeyboardHeight);
  const isOpen = height > KEYBOARD_OPEN_PX;
  if (!isOpen && isStable) closedLayoutHeight = Math.max(closedLayoutHeight, innerHeight);
  const layoutViewportResized =
    metrics.layoutKeyboardHeight > KEYBOARD_OPEN_PX || (isOpen && innerHeight < closedLayoutHeight - KEYBOARD_OPEN_PX);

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
