/*
 * Holds in module variables what the page, the current screen and the open modals want, and sends
 * the shell one complete description after each change. A setter updates its variable first and
 * then calls `applySystemBars`, which works out the whole result anew, so callers needn't know of
 * each other. The bar heights in the answer become CSS properties for the styles. Viewport modes
 * have owner counts of their own and go through a queue; bar colours join that queue only when the
 * layout is restored. Each request made with true needs one with false later, or it stays in
 * force.
 */
import { registerPlugin } from "@capacitor/core";
import { callNativePlugin, isQuorviNativeAndroid } from "./nativeBridge";

/**
 * The phone's own bars around the page, which the Android shell draws over its edges. Screens and modals ask for what
 * they need while they are open; requests are counted, and a solid bar beats a transparent one.
 */
interface SystemBarsSpec {
  statusBarColor: string;
  navigationBarColor: string;
  surfaceColor: string;
  darkIcons: boolean;
  edgeToEdge: true;
}

interface SystemBarsMetrics {
  statusBarHeightCssPx?: number;
  navigationBarHeightCssPx?: number;
  keyboardVisible?: boolean;
  keyboardHeightCssPx?: number;
}

interface SystemBarsPlugin {
  setSystemBars(spec: SystemBarsSpec): Promise<{ metrics?: SystemBarsMetrics }>;
  getSystemBars(): Promise<{ metrics?: SystemBarsMetrics }>;
  setEmbeddedPortalKeyboardMode(mode: { active: boolean }): Promise<unknown>;
  setStoreSettingsViewportMode(mode: { active: boolean }): Promise<unknown>;
}

export const QuorviSystemBars = registerPlugin<SystemBarsPlugin>("QuorviSystemBars");

const TRANSPARENT = "#00000000";
/**
 * Both limits are in CSS pixels and exclusive: a status bar of exactly 96 is already refused.
 */
const MAX_STATUS_BAR_PX = 96;
const MAX_NAVIGATION_BAR_PX = 128;

interface ScreenSurface {
  surfaceColor?: string;
  navigationBarColor?: string;
}

let isBaseDark = false;
let transparentRequests = 0;
let solidRequests = 0;
/**
 * Undefined means that no solid modal has named a theme, so the page's own applies.
 */
let isModalDark: boolean | undefined;
/**
 * One slot without a count: a later screen replaces the earlier one's surface, and any call with
 * false clears it.
 */
let screenSurface: ScreenSurface | undefined;

export function setNativeSystemBars({ darkMode = false } = {}): Promise<boolean> {
  isBaseDark = darkMode;
  return applySystemBars();
}

export function setNativeScreenSystemBarSurface(isActive = false, surface: ScreenSurface = {}): Promise<boolean> {
  screenSurface = isActive ? surface : undefined;
  return applySystemBars();
}

export function setNativeModalStatusBarTransparent(isActive = false): Promise<boolean> {
  transparentRequests = count(transparentRequests, isActive);
  return applySystemBars();
}

export function setNativeModalSystemBarsSolid(
  isActive = false,
  options: { darkMode?: boolean } = {},
): Promise<boolean> {
  solidRequests = count(solidRequests, isActive);
  // A modal that names no theme keeps the one set by a solid modal still open below it. It is
  // forgotten when the last one closes.
  if (isActive && options.darkMode !== undefined) isModalDark = options.darkMode;
  if (!solidRequests) isModalDark = undefined;
  return applySystemBars();
}

/** Viewport modes of the shell that several owners can want at once. The shell hears only the first and the last. */
function createViewportMode(send: (isActive: boolean) => Promise<unknown>) {
  let owners = 0;
  return {
    isActive: () => owners > 0,
    async set(isActive: boolean): Promise<boolean> {
      if (!isQuorviNativeAndroid()) return false;
      const wasActive = owners > 0;
      // Counted at once, before the queue is reached, so that calls made in the same moment see
      // each other. With one owner already there, a second makes it 2, nothing changes for the
      // shell, and the answer is true without waiting.
      owners = count(owners, isActive);
      const isNowActive = owners > 0;
      return wasActive === isNowActive || inTurn(() => send(isNowActive).then(() => true));
    },
  };
}

const embeddedPortalMode = createViewportMode((active) =>
  callNativePlugin(() => QuorviSystemBars.setEmbeddedPortalKeyboardMode({ active }), null),
);
const storeSettingsMode = createViewportMode((active) =>
  callNativePlugin(() => QuorviSystemBars.setStoreSettingsViewportMode({ active }), null),
);

export const setNativeEmbeddedPortalKeyboardMode = (isActive = false) => embeddedPortalMode.set(isActive);
export const setNativeStoreSettingsViewportMode = (isActive = false) => storeSettingsMode.set(isActive);

/** Restores the layout when the application returns to the foreground, since Android may have forgotten it. */
export function restoreNativeViewportLayout(): Promise<boolean> {
  if (!isQuorviNativeAndroid()) return Promise.resolve(false);
  return inTurn(async () => {
    // Read when its turn comes, not when the restore was asked for, so a change made meanwhile is
    // included. It is sent even if unchanged, as the shell may have lost it.
    const active = embeddedPortalMode.isActive();
    await callNativePlugin(() => QuorviSystemBars.setEmbeddedPortalKeyboardMode({ active }), null);
    return applySystemBars();
  });
}

let lastCall: Promise<unknown> = Promise.resolve();

/** Runs one call after the other, whether or not the one before worked. */
function inTurn<Answer>(call: () => Promise<Answer>): Promise<Answer> {
  // The catch only keeps an earlier failure from stopping this call. The caller of the failed one
  // still gets its rejection, since `next` itself is returned.
  const next = lastCall.catch(() => {}).then(call);
  lastCall = next;
  return next;
}

async function applySystemBars(): Promise<boolean> {
  const answer = await callNativePlugin(() => QuorviSystemBars.setSystemBars(describeBars()), null);
  if (!answer) return false;
  // An answer without metrics still counts as success and leaves the published heights as they
  // are.
  const { statusBarHeightCssPx, navigationBarHeightCssPx } = answer.metrics ?? {};
  publishSafeArea("top", statusBarHeightCssPx, MAX_STATUS_BAR_PX);
  publishSafeArea("bottom", navigationBarHeightCssPx, MAX_NAVIGATION_BAR_PX);
  return true;
}

function describeBars(): SystemBarsSpec {
  const isSolid = solidRequests > 0;
  // `??` lets a modal that is explicitly light win over a dark page; `||` would lose that false.
  const isDark = isModalDark ?? isBaseDark;
  const baseColor = isDark ? "#000000" : "#ffffff";
  const surface = isSolid ? undefined : screenSurface;
  const isUnderModal = transparentRequests > 0 && !isSolid;
  return {
    statusBarColor: isSolid ? baseColor : TRANSPARENT,
    navigationBarColor: pickColor(surface?.navigationBarColor, TRANSPARENT),
    surfaceColor: pickColor(surface?.surfaceColor, baseColor),
    darkIcons: !isUnderModal && !isDark,
    edgeToEdge: true,
  };
}

function pickColor(color: string | undefined, otherwise: string): string {
  // Accepts # with six or eight hex digits, so "#fff" and "f9fafb" give the fallback.
  const trimmed = color?.trim() ?? "";
  return /^#([\da-f]{6}|[\da-f]{8})$/i.test(trimmed) ? trimmed : otherwise;
}

/** A height that no bar has is a mistake of the device, and changes nothing. */
function publishSafeArea(side: "top" | "bottom", height: number | undefined, limit: number): void {
  if (!height || !(height > 0 && height < limit)) return;
  // Rounded up, so that 24.2 reserves 25px and no fraction of the bar covers the page.
  document.documentElement.style.setProperty(`--quorvi-native-safe-${side}`, `${Math.ceil(height)}px`);
}

function count(requests: number, isAdded: boolean): number {
  // Never below zero: after one release too many, the next request would otherwise bring the count
  // from -1 to 0 and go unnoticed.
  return Math.max(0, requests + (isAdded ? 1 : -1));
}
