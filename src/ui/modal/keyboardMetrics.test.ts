/*
 * Tables of window measurements run through the pure functions that work out the keyboard's height
 * and the part of the page left visible. Nothing is rendered and no state is kept, so the rows can
 * stand in any order. Values that a row leaves out take the functions' defaults.
 */
import { expect, test } from "vitest";
import { estimateEmbeddedKeyboardHeight, isSocialInAppBrowser, isTikTokBrowser } from "./embeddedKeyboard";
import {
  computeAppShellViewport,
  computeBrowserKeyboardMetrics,
  computeKeyboardVisibleViewport,
} from "./keyboardMetrics";

test.each([
  {
    browser: "a browser that shrinks what can be seen",
    given: { innerHeight: 800, visualViewportHeight: 500 },
    band: [0, 500],
    keyboard: 300,
    reserve: 300,
  },
  {
    browser: "a browser that also scrolls it",
    given: { innerHeight: 800, visualViewportHeight: 500, visualViewportOffsetTop: 120 },
    band: [120, 620],
    keyboard: 180,
    reserve: 180,
  },
  {
    browser: "a browser that shrinks the whole page",
    given: { innerHeight: 500, focusLayoutHeight: 800, hasEditableFocus: true },
    band: [0, 500],
    keyboard: 300,
    reserve: 0,
  },
  {
    browser: "a window that was made smaller while nobody types",
    given: { innerHeight: 500, focusLayoutHeight: 800 },
    band: [0, 500],
    keyboard: 0,
    reserve: 0,
  },
  {
    browser: "a browser that tells the keyboard's own place",
    given: { innerHeight: 800, virtualKeyboardRect: { height: 300, y: 490 } },
    band: [0, 490],
    keyboard: 300,
    reserve: 300,
  },
])("$browser leaves $band with a keyboard of $keyboard px", ({ given, band, keyboard, reserve }) => {
  // In the scrolled row the visible part ends at 120 + 500 = 620, which leaves 800 - 620 = 180 for
  // the keyboard. The two rows with a height of 500 differ only in the focus on a field, which
  // alone turns the lost 300 px into a keyboard.
  const metrics = computeBrowserKeyboardMetrics(given);
  expect([metrics.visibleViewportTop, metrics.visibleViewportBottom]).toEqual(band);
  expect(metrics).toMatchObject({ browserKeyboardHeight: keyboard, keyboardLayoutReserve: reserve });
});

/**
 * Rows override single values of this. No visual viewport is given, so its height falls back to
 * `innerHeight`.
 */
const OPEN = { innerHeight: 800, keyboardHeight: 300, keyboardOpen: true };

test.each([
  { page: "a closed keyboard", given: { ...OPEN, keyboardOpen: false }, band: [0, 800], resized: false },
  { page: "a bar above the system's keys", given: { ...OPEN, keyboardHeight: 80 }, band: [0, 800], resized: false },
  { page: "a keyboard over the page", given: OPEN, band: [0, 500], resized: false },
  {
    page: "a page that gave way",
    given: { ...OPEN, innerHeight: 500, closedLayoutHeight: 800 },
    band: [0, 500],
    resized: true,
  },
  {
    page: "a page that gave way in part",
    given: { ...OPEN, innerHeight: 700, closedLayoutHeight: 800 },
    band: [0, 500],
    resized: true,
  },
  {
    page: "a view that moved down to the field",
    given: { ...OPEN, visualViewportHeight: 500, visualViewportTop: 200 },
    band: [200, 500],
    resized: false,
  },
  { page: "no window", given: { ...OPEN, innerHeight: 0 }, band: [0, 0], resized: false },
])("$page leaves a band of $band", ({ given, band: [top, height], resized }) => {
  // Where the page gave way in part, 100 of the keyboard's 300 px are already gone from the
  // layout. The other 200 are taken from the 700 that remain, which again leaves 500.
  expect(computeKeyboardVisibleViewport(given)).toEqual({ top, height, layoutViewportResized: resized });
});

test.each([
  { place: "a browser", given: {}, height: 500, offset: 100, gap: 201 },
  { place: "the Android shell", given: { nativeAndroid: true }, height: 800, offset: 0, gap: 0 },
  { place: "a page that gave way", given: { layoutViewportResized: true }, height: 800, offset: 0, gap: 0 },
])("in $place the application is $height px high", ({ given, height, offset, gap }) => {
  // The half pixel shows the rounding: the height goes up from 499.5 to 500, and the gap from 800
  // - 599.5 = 200.5 to 201.
  const viewport = { innerHeight: 800, visualViewportHeight: 499.5, visualViewportOffsetTop: 100, ...given };
  expect(computeAppShellViewport(viewport)).toEqual({
    visibleHeight: height,
    appShellHeight: height,
    visibleOffsetTop: offset,
    bottomGap: gap,
    appShellTopInset: 0,
  });
});

test.each([
  { layout: 160, keyboard: 0 },
  { layout: 170, keyboard: 81 },
  { layout: 800, keyboard: 352 },
])("in a layout of $layout px the keyboard is taken for $keyboard px high", ({ layout, keyboard }) => {
  expect(estimateEmbeddedKeyboardHeight(layout)).toBe(keyboard);
});

test.each([
  { agent: "Mozilla/5.0 [FBAN/FBIOS;FBAV/400]", referrer: "", social: true, tikTok: false },
  { agent: "Mozilla/5.0 instagram 300", referrer: "", social: true, tikTok: false },
  { agent: "Mozilla/5.0 musical_ly_2022", referrer: "", social: true, tikTok: true },
  { agent: "Mozilla/5.0 Chrome/130", referrer: "https://www.tiktok.com/@tienda", social: true, tikTok: true },
  { agent: "Mozilla/5.0 Chrome/130", referrer: "https://quorvi.example/", social: false, tikTok: false },
])("$agent from '$referrer' is a social application: $social", ({ agent, referrer, social, tikTok }) => {
  // The row with a plain browser agent and a TikTok referrer is decided by the referrer alone.
  // Whatever counts as TikTok must also count as social, since the wider check includes the
  // narrower one.
  expect(isSocialInAppBrowser(agent, referrer)).toBe(social);
  expect(isTikTokBrowser(agent, referrer)).toBe(tikTok);
});
