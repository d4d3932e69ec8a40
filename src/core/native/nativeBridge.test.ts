/*
 * Checks the way to the shell's plugins in three situations: a plain browser, an Android shell
 * whose plugin lacks one of the two declared methods, and a plugin promise that never settles. The
 * browser case uses the bridge imported at the top, while the shell case imports its own copy once
 * the shell is open.
 */
import { expect, test, vi } from "vitest";
import {
  callNativePlugin,
  getQuorviRuntimeMode,
  isNativeCancellation,
  isNativePluginTimeout,
  withNativePluginTimeout,
} from "./nativeBridge";
import { openAndroidShell } from "./testing/androidShell";

interface Greeter {
  greet(options: { name: string }): Promise<{ text: string }>;
  leave(): Promise<void>;
}

test("in a browser a plugin is never asked", async () => {
  const call = vi.fn();
  expect(getQuorviRuntimeMode()).toBe("web");
  expect(await callNativePlugin(call, false)).toBe(false);
  expect(call).not.toHaveBeenCalled();
});

test("in the Android shell plugins answer, and what an older shell lacks gives the neutral answer", async () => {
  const bridge = openAndroidShell({
    Greeter: { greet: ({ name }: { name: string }) => ({ text: `Hola, ${name}` }) },
  });
  const { registerPlugin } = await import("@capacitor/core");
  const { callNativePlugin, getQuorviRuntimeMode } = await import("./nativeBridge");
  const greeter = registerPlugin<Greeter>("Greeter");

  expect(getQuorviRuntimeMode()).toBe("android_apk");
  expect(await callNativePlugin(() => greeter.greet({ name: "Ana" }), null)).toEqual({ text: "Hola, Ana" });
  // The shell was given no leave method, so this call turns into the neutral answer and leaves no
  // trace in the recorded calls.
  expect(await callNativePlugin(() => greeter.leave(), "neutral")).toBe("neutral");
  expect(bridge.calls).toEqual([{ plugin: "Greeter", method: "greet", options: { name: "Ana" } }]);
});

test("a plugin that hangs ends in a time-out of its own kind", async () => {
  const failure = await withNativePluginTimeout(new Promise(() => {}), 1, "scan").catch((error: Error) => error);
  expect(failure).toMatchObject({ message: "scan-timeout" });
  expect(isNativePluginTimeout(failure)).toBe(true);
  // The time-out's name, code and message contain neither abort nor cancel. The upper-case code in
  // the next check does match, because the text is lower-cased first.
  expect(isNativeCancellation(failure)).toBe(false);
  expect(isNativeCancellation({ code: "FILE_SAVE_CANCELLED" })).toBe(true);
});
