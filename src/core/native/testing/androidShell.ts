import { onTestFinished, vi } from "vitest";
import { type AndroidBridge, type AndroidPlugins, installAndroidBridge } from "./androidBridge";

/**
 * Puts the rest of the test inside the Android shell. Import the module under test after it, with `await import(…)`:
 * plugins look for their native side when they are registered.
 */
export function openAndroidShell(plugins: AndroidPlugins = {}): AndroidBridge {
  vi.resetModules();
  onTestFinished(() => {
    for (const name of ["androidBridge", "Capacitor"]) Reflect.deleteProperty(globalThis, name);
    vi.resetModules();
  });
  return installAndroidBridge(plugins);
}
