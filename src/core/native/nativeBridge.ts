import { Capacitor, type PluginListenerHandle } from "@capacitor/core";
import { withTimeout } from "../runtime/timeLimits";

/**
 * The way to the Android shell that can host the application. Everything in this folder also works in a browser: there
 * each function gives its neutral answer, so no caller asks about the platform first.
 */
export function isQuorviNativePlatform(): boolean {
  return typeof window !== "undefined" && Capacitor.isNativePlatform();
}

export function isQuorviNativeAndroid(): boolean {
  return isQuorviNativePlatform() && Capacitor.getPlatform() === "android";
}

export function getQuorviRuntimeMode(): "android_apk" | "web" {
  return isQuorviNativeAndroid() ? "android_apk" : "web";
}

/**
 * Asks a plugin of the shell. Outside the shell, and in an older one that lacks the plugin or the method, the answer is
 * the neutral one; any other failure reaches the caller.
 */
export async function callNativePlugin<Answer, Neutral>(
  call: () => Promise<Answer>,
  neutral: Neutral,
): Promise<Answer | Neutral> {
  if (!isQuorviNativeAndroid()) return neutral;
  try {
    return await call();
  } catch (error) {
    if (isNativePluginNotImplemented(error)) return neutral;
    throw error;
  }
}

interface LimitedCall<Answer, Neutral, Late> {
  /** Names the call in the error when nobody catches it. */
  label: string;
  call: () => Promise<Answer>;
  neutral: Neutral;
  /** The answer when the plugin doesn't give one in time. */
  late: Late;
  limitMs?: number;
}

/** Calls a plugin with a time limit, so that one that hangs doesn't keep a person waiting. */
export async function callNativePluginInTime<Answer, Neutral, Late>({
  label,
  call,
  neutral,
  late,
  limitMs,
}: LimitedCall<Answer, Neutral, Late>): Promise<Answer | Neutral | Late> {
  try {
    return await callNativePlugin(() => withNativePluginTimeout(call(), limitMs, label), neutral);
  } catch (error) {
    if (isNativePluginTimeout(error)) return late;
    throw error;
  }
}

/** The function that ends the subscription; one that couldn't begin has nothing to end. */
export async function subscribeToPlugin(subscribe: () => Promise<PluginListenerHandle>): Promise<() => void> {
  try {
    const handle = await subscribe();
    return () => void handle.remove().catch(() => {});
  } catch {
    return () => {};
  }
}

/**
 * A plugin's module, or nothing when it doesn't arrive. The module and not the plugin: that one answers to any name,
 * `then` included, and whoever awaits it waits for ever.
 */
export function loadPluginModule<Module>(load: () => Promise<Module>): Promise<Module | undefined> {
  return load().catch(() => undefined);
}

/** Loads a plugin that only the Android shell has, and an older shell may lack. */
export async function loadAndroidPluginModule<Module>(
  pluginName: string,
  load: () => Promise<Module>,
): Promise<Module | undefined> {
  return isQuorviNativeAndroid() && Capacitor.isPluginAvailable(pluginName) ? loadPluginModule(load) : undefined;
}

const PLUGIN_TIMEOUT_CODE = "quorvi-native-plugin-timeout";

/** A plugin can hang for good. The call itself goes on; its late answer is dropped. */
export function withNativePluginTimeout<Answer>(
  call: Promise<Answer>,
  limitMs = 9_000,
  label = "native-plugin",
): Promise<Answer> {
  return withTimeout(call, limitMs, Object.assign(new Error(`${label}-timeout`), { code: PLUGIN_TIMEOUT_CODE }));
}

export function isNativePluginTimeout(error: unknown): boolean {
  return readErrorField(error, "code") === PLUGIN_TIMEOUT_CODE;
}

export function isNativePluginNotImplemented(error: unknown): boolean {
  return /not implemented|unimplemented|plugin_not_implemented/.test(describePluginError(error));
}

export function isNativeCancellation(error: unknown): boolean {
  return /abort|cancel/.test(describePluginError(error));
}

/** Everything an error says, in lower case. Plugins reject with errors, plain records or texts. */
export function describePluginError(error: unknown): string {
  const fields = ["name", "code", "message", "errorMessage", "localizedMessage"].map((field) =>
    readErrorField(error, field),
  );
  return [...fields, String(error)].join(" ").toLowerCase();
}

function readErrorField(error: unknown, field: string): string {
  return typeof error === "object" && error !== null ? String(Reflect.get(error, field) ?? "") : "";
}
