import { type PluginListenerHandle, registerPlugin } from "@capacitor/core";
import { subscribeNativeAppState } from "./appState";
import { callNativePlugin, isQuorviNativeAndroid, subscribeToPlugin } from "./nativeBridge";
import { QuorviSystemBars } from "./systemBars";

/** The on-screen keyboard as the Android shell reports it, for scripts and, as a variable and a class, for styles. */
export interface NativeKeyboardState {
  height: number;
  visible: boolean;
  source: NativeKeyboardSource;
}

type NativeKeyboardSource =
  "keyboardWillShow" | "keyboardDidShow" | "keyboardWillHide" | "keyboardDidHide" | "native-resume";

interface KeyboardPlugin {
  addListener(event: string, listener: (info?: { keyboardHeight?: number }) => void): Promise<PluginListenerHandle>;
}

/** Of the package `@capacitor/keyboard`. The shell gets its native half; its other one is no more than this line. */
const Keyboard = registerPlugin<KeyboardPlugin>("Keyboard");

const EDITABLE = 'input, textarea, [contenteditable="true"], [role="textbox"]';
const REREAD_DELAY_MS = 150;

let lastHeight = 0;

export function getNativeKeyboardHeight(): number {
  return lastHeight;
}

/** The listener hears of each change once it is published. */
export async function subscribeNativeKeyboardVisibility(
  listener: (state: NativeKeyboardState) => void,
): Promise<() => void> {
  if (!isQuorviNativeAndroid()) return () => {};
  let isOver = false;
  let eventCount = 0;
  let reread: ReturnType<typeof setTimeout> | undefined;

  const publish = (source: NativeKeyboardSource, visible: boolean, height = 0) => {
    eventCount++;
    listener(publishKeyboard(source, visible, height));
  };

  /** Events can get lost while the application is in the background. A newer event is always right. */
  const readFromBars = async () => {
    const eventsBefore = eventCount;
    const answer = await callNativePlugin(() => QuorviSystemBars.getSystemBars(), null).catch(() => null);
    if (!answer || isOver || eventCount !== eventsBefore || document.hidden) return;
    const { keyboardVisible, keyboardHeightCssPx } = answer.metrics ?? {};
    if (typeof keyboardVisible === "boolean") publish("native-resume", keyboardVisible, keyboardHeightCssPx);
    else if (!document.activeElement?.matches(EDITABLE)) publish("native-resume", false);
  };

  const listen = (source: NativeKeyboardSource, visible: boolean) =>
    subscribeToPlugin(() => Keyboard.addListener(source, (info) => publish(source, visible, info?.keyboardHeight)));
  const subscriptions = await Promise.all([
    listen("keyboardWillShow", true),
    listen("keyboardDidShow", true),
    listen("keyboardWillHide", false),
    listen("keyboardDidHide", false),
    subscribeNativeAppState(({ state }) => {
      clearTimeout(reread);
      if (state === "active") reread = setTimeout(readFromBars, REREAD_DELAY_MS);
    }),
  ]);
  void readFromBars();
  return () => {
    isOver = true;
    clearTimeout(reread);
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

function publishKeyboard(source: NativeKeyboardSource, isVisible: boolean, givenHeight: number): NativeKeyboardState {
  const height = isVisible ? Math.min(getHighestKeyboard(), Math.max(0, Math.ceil(givenHeight) || 0)) : 0;
  lastHeight = height;
  document.documentElement.style.setProperty("--quorvi-native-keyboard-height", `${height}px`);
  for (const element of [document.documentElement, document.body]) {
    element.classList.toggle("quorvi-native-keyboard-open", height > 0);
  }
  return { height, visible: height > 0, source };
}

/** The largest height that is believed: some phones report more than any keyboard takes. */
function getHighestKeyboard(): number {
  return Math.round(0.78 * Math.max(window.innerHeight, window.screen.height)) || 640;
}
