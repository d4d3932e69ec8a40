// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "./testing/androidShell";

// These sizes set the highest believable keyboard: 0.78 times the larger one, 800, is 624.
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("innerHeight", 780);
  vi.stubGlobal("screen", { height: 800 });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  document.body.replaceChildren();
});

/** What the shell answers when it is asked about the keyboard; nothing, at first. */
async function openKeyboard(getSystemBars: () => unknown = () => ({})) {
  const shell = openAndroidShell({ QuorviSystemBars: { getSystemBars }, Keyboard: {}, App: {} });
  const keyboard = await import("./nativeKeyboard");
  const listener = vi.fn();
  const unsubscribe = await keyboard.subscribeNativeKeyboardVisibility(listener);
  // Lets the first reading of the system bars finish. It publishes a state of its own, which is
  // then cleared so that the tests count only what they cause.
  await vi.advanceTimersByTimeAsync(0);
  listener.mockClear();
  return { ...keyboard, shell, listener, unsubscribe };
}

const root = document.documentElement;
const isMarkedOpen = () =>
  [root, document.body].every((element) => element.classList.contains("quorvi-native-keyboard-open"));

// 301.2 is rounded up to 302 and 900 is cut to 624. A show event with height 0 counts as closed,
// and a hide event gives 0 whatever height it reports.
test.each([
  { event: "keyboardWillShow", reported: 301.2, height: 302 },
  { event: "keyboardDidShow", reported: 900, height: 624 },
  { event: "keyboardDidShow", reported: 0, height: 0 },
  { event: "keyboardWillHide", reported: 300, height: 0 },
  { event: "keyboardDidHide", reported: undefined, height: 0 },
])("$event with $reported px tells scripts and styles of $height px", async ({ event, reported, height }) => {
  const { shell, listener, getNativeKeyboardHeight } = await openKeyboard();
  shell.emit("Keyboard", event, { keyboardHeight: reported });
  expect(listener.mock.calls).toEqual([[{ height, visible: height > 0, source: event }]]);
  expect(getNativeKeyboardHeight()).toBe(height);
  expect(root.style.getPropertyValue("--quorvi-native-keyboard-height")).toBe(`${height}px`);
  expect(isMarkedOpen()).toBe(height > 0);
});

/**
 * The wait covers both delays on the way back: 220 ms until a return counts as lasting and 150 ms
 * until the bars are read again.
 */
async function comeBack(shell: { emit(plugin: string, event: string): void }): Promise<void> {
  shell.emit("App", "pause");
  shell.emit("App", "resume");
  await vi.advanceTimersByTimeAsync(1_000);
}

test("a keyboard that closed in the background is known to be closed on return", async () => {
  // The shell's answer reads this variable at each call, so assigning a new object changes what
  // the next reading finds.
  let metrics: object = { keyboardVisible: true, keyboardHeightCssPx: 300 };
  const { shell, listener, getNativeKeyboardHeight, unsubscribe } = await openKeyboard(() => ({ metrics }));
  // This height comes from the reading at the start; no keyboard event has been sent.
  expect(getNativeKeyboardHeight()).toBe(300);
  metrics = { keyboardVisible: false };
  await comeBack(shell);
  expect(listener.mock.calls).toEqual([[{ height: 0, visible: false, source: "native-resume" }]]);

  unsubscribe();
  await comeBack(shell);
  expect(listener).toHaveBeenCalledTimes(1);
  expect(shell.listenerCount("Keyboard", "keyboardDidShow")).toBe(0);
});

test("a shell that can't see the keyboard leaves it open only while somebody types", async () => {
  // The default answer has no metrics, so the focused element decides. With the field focused
  // nothing is published and 300 stays; after the blur the keyboard is published as closed.
  const { shell, listener, getNativeKeyboardHeight } = await openKeyboard();
  const field = document.body.appendChild(document.createElement("input"));
  field.focus();
  shell.emit("Keyboard", "keyboardDidShow", { keyboardHeight: 300 });
  await comeBack(shell);
  expect(getNativeKeyboardHeight()).toBe(300);
  field.blur();
  await comeBack(shell);
  expect(listener).toHaveBeenLastCalledWith({ height: 0, visible: false, source: "native-resume" });
});

test("an old answer about the keyboard loses against a newer event", async () => {
  // Holds the resolver of the pending reading, so that the test can answer after the event. The
  // event raises the count that the reading noted at its start, and the late answer is dropped.
  let answer = (_bars: object) => {};
  const { shell, listener } = await openKeyboard(() => new Promise<object>((resolve) => (answer = resolve)));
  shell.emit("Keyboard", "keyboardDidShow", { keyboardHeight: 300 });
  answer({ metrics: { keyboardVisible: false } });
  await vi.advanceTimersByTimeAsync(0);
  expect(listener).toHaveBeenCalledTimes(1);
});
