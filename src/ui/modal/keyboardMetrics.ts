/**
 * How much of the page the on-screen keyboard leaves visible. Browsers tell it in different ways: some shrink the visual
 * viewport, some the whole layout, some report the keyboard's own rectangle. All lengths are CSS pixels.
 */
export const KEYBOARD_OPEN_PX = 80;

export interface KeyboardMetrics {
  visibleViewportTop: number;
  visibleViewportHeight: number;
  visibleViewportBottom: number;
  browserKeyboardHeight: number;
  keyboardLayoutReserve: number;
  layoutKeyboardHeight: number;
}

/**
 * Undefined, NaN and negative numbers all become 0, which the code below takes as "not reported".
 */
const atLeastZero = (value: unknown) => Math.max(0, Number(value) || 0);
const roundUp = (value: unknown) => Math.ceil(atLeastZero(value));

export function computeBrowserKeyboardMetrics({
  innerHeight = 0,
  visualViewportHeight = 0,
  visualViewportOffsetTop = 0,
  focusLayoutHeight = 0,
  hasEditableFocus = false,
  virtualKeyboardRect = undefined as { height: number; y?: number } | undefined,
}): KeyboardMetrics {
  const inner = atLeastZero(innerHeight);
  const top = atLeastZero(visualViewportOffsetTop);
  const visualBottom = top + (atLeastZero(visualViewportHeight) || inner);
  const gap = roundUp(inner - visualBottom);
  // A layout that shrinks without a focused field is a resized window, not a keyboard.
  const layoutKeyboardHeight = hasEditableFocus && focusLayoutHeight > 0 ? roundUp(focusLayoutHeight - inner) : 0;
  const virtualHeight = roundUp(virtualKeyboardRect?.height);
  const hasVirtualKeyboard = virtualHeight > KEYBOARD_OPEN_PX;
  const keyboardTop = hasVirtualKeyboard ? (virtualKeyboardRect?.y ?? inner - virtualHeight) : visualBottom;
  // The lower edge is the higher of the two limits, but never above `top`, so the height can't be
  // negative.
  const bottom = Math.min(visualBottom, Math.max(top, keyboardTop));
  // When the layout itself shrank, its bottom edge already stands above the keyboard, and
  // reserving space would count it twice. From 800 to 500 px, the keyboard is 300 and the reserve
  // 0.
  return {
    visibleViewportTop: top,
    visibleViewportHeight: bottom - top,
    visibleViewportBottom: bottom,
    browserKeyboardHeight: Math.max(gap, layoutKeyboardHeight, virtualHeight),
    keyboardLayoutReserve: layoutKeyboardHeight > KEYBOARD_OPEN_PX ? 0 : Math.max(gap, virtualHeight),
    layoutKeyboardHeight,
  };
}

/** The band above an open keyboard, whichever part of its height the layout has already given up. */
export function computeKeyboardVisibleViewport({
  innerHeight = 0,
  visualViewportHeight = 0,
  visualViewportTop = 0,
  keyboardHeight = 0,
  keyboardOpen = false,
  layoutViewportResized = false,
  closedLayoutHeight = 0,
}): { top: number; height: number; layoutViewportResized: boolean } {
  const inner = roundUp(innerHeight);
  if (!inner) return { top: 0, height: 0, layoutViewportResized: false };
  const keyboard = roundUp(keyboardHeight);
  const lostHeight = Math.max(inner, roundUp(closedLayoutHeight)) - inner;
  const isResized = layoutViewportResized || (keyboardOpen && lostHeight > KEYBOARD_OPEN_PX);
  // The threshold is exclusive: a keyboard of exactly 80 px leaves the whole height.
  if (!keyboardOpen || keyboard <= KEYBOARD_OPEN_PX) return { top: 0, height: inner, layoutViewportResized: isResized };

  // What still covers the page after the layout gave up its share: 300 px of keyboard with 100
  // lost leaves 200.
  const rest = Math.max(0, keyboard - lostHeight);
  const visualTop = roundUp(visualViewportTop);
  if (isResized && rest <= KEYBOARD_OPEN_PX) {
    // Staying one pixel short of the bottom leaves room for the minimum height of 1.
    const top = Math.min(visualTop, inner - 1);
    return { top, height: Math.max(1, inner - top - rest), layoutViewportResized: true };
  }
  const visual = roundUp(visualViewportHeight) || inner;
  const isShort = visual < inner - KEYBOARD_OPEN_PX;
  const top = isShort && visualTop > KEYBOARD_OPEN_PX ? Math.min(inner, visualTop) : 0;
  const visualBottom = isShort ? Math.min(inner, top + visual) : inner;
  // A view that moved down over an unresized page already ends above the keyboard. With a top of
  // 200 and 500 px visible it ends at 700; a limit of 800 - 300 = 500 would cut the band to 300.
  const limit = top > 0 && !isResized ? inner : Math.max(0, inner - rest);
  const bottom = Math.max(top, Math.min(inner, visualBottom, limit));
  return { top, height: bottom - top, layoutViewportResized: isResized };
}

/** The height and place of the signed-in application's frame. */
export function computeAppShellViewport({
  innerHeight = 0,
  visualViewportHeight = 0,
  visualViewportOffsetTop = 0,
  nativeAndroid = false,
  layoutViewportResized = false,
}) {
  const inner = atLeastZero(innerHeight);
  // Here the layout's own height is used, and the visual viewport is ignored.
  if (nativeAndroid || layoutViewportResized) {
    const height = Math.ceil(inner);
    return { visibleHeight: height, visibleOffsetTop: 0, bottomGap: 0, appShellHeight: height, appShellTopInset: 0 };
  }
  const visual = atLeastZero(visualViewportHeight) || inner;
  // The offset can't push the visible part past the window's bottom: with 700 of 800 px visible,
  // an offset of 150 becomes 100.
  const offset = Math.min(atLeastZero(visualViewportOffsetTop), inner - Math.min(inner, visual));
  const bottom = inner ? Math.min(inner, offset + visual) : offset + visual;
  const height = Math.ceil(visual);
  return {
    visibleHeight: height,
    visibleOffsetTop: Math.ceil(offset),
    bottomGap: roundUp(inner - bottom),
    appShellHeight: height,
    appShellTopInset: 0,
  };
}
