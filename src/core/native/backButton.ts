import { loadAppPlugin } from "./nativeApp";
import { isQuorviNativeAndroid, subscribeToPlugin } from "./nativeBridge";

declare global {
  interface Window {
    /** Called by the shell for a press on "back". */
    __quorviHandleNativeBackButton?: (source?: string) => boolean;
  }
}

const REPEATED_PRESS_MS = 120;
const BACK_EVENT = "quorvi:native-back-button";

/** The press that closes a file picker must not also close the screen beneath it. */
export function isNativeFilePickerBackBlocked(): boolean {
  if (typeof window === "undefined") return false;
  const blockedUntil = Number(window.__quorviNativeFilePickerBackBlockUntil);
  return window.__quorviNativeFilePickerOpen === true || (Number.isFinite(blockedUntil) && blockedUntil > Date.now());
}

/**
 * Hands presses on Android's back button to the page. The shell can report one press in three ways (the plugin's event,
 * a function on the window, an event on the window); however many it uses, the handler is called once.
 */
export async function installNativeBackButtonBridge(handlePress: () => void): Promise<() => void> {
  if (!isQuorviNativeAndroid()) return () => {};
  let lastPressAt = Number.NEGATIVE_INFINITY;

  const press = (event?: unknown): boolean => {
    if (event instanceof Event) event.preventDefault();
    if (event instanceof CustomEvent && typeof event.detail === "object" && event.detail) event.detail.handled = true;
    // Not the time of day: if the phone's clock is put back, the button would be ignored until that hour returns.
    const now = performance.now();
    if (now - lastPressAt >= REPEATED_PRESS_MS) {
      lastPressAt = now;
      if (!isNativeFilePickerBackBlocked()) handlePress();
    }
    return true;
  };
  const pressFromShell = () => press();

  const earlierFunction = window.__quorviHandleNativeBackButton;
  window.__quorviHandleNativeBackButton = pressFromShell;
  window.addEventListener(BACK_EVENT, press);
  const unsubscribe = await subscribeToPluginPresses(press);

  return () => {
    window.removeEventListener(BACK_EVENT, press);
    if (window.__quorviHandleNativeBackButton === pressFromShell) {
      if (earlierFunction) window.__quorviHandleNativeBackButton = earlierFunction;
      else delete window.__quorviHandleNativeBackButton;
    }
    unsubscribe();
  };
}

async function subscribeToPluginPresses(press: () => void): Promise<() => void> {
  const plugin = await loadAppPlugin();
  if (!plugin) return () => {};
  const { App } = plugin;
  const unsubscribe = await subscribeToPlugin(() => App.addListener("backButton", () => press()));
  // Otherwise Android itself acts on the press, and may close the application.
  await App.toggleBackButtonHandler({ enabled: true }).catch(() => {});
  return unsubscribe;
}
