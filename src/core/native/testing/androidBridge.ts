/** An answer for every call, or a function that works it out and may throw. */
type PluginAnswer = unknown | ((options: unknown) => unknown);

/** Plugins by name, each with the methods it has. What is left out is missing in the shell too. */
export type AndroidPlugins = Record<string, Record<string, PluginAnswer>>;

export interface AndroidBridge {
  /** What the plugins were asked, oldest first; listeners aside. */
  calls: { plugin: string; method: string; options: unknown }[];
  /** Raises an event of a plugin, as the shell would. */
  emit(plugin: string, eventName: string, payload?: unknown): void;
  listenerCount(plugin: string, eventName: string): number;
}

/**
 * Stands in for the Android shell's side of the bridge. It must be there before a plugin is registered, so a unit test
 * opens it with `openAndroidShell`, and a browser test hands it to `addInitScript`: hence no reference to anything
 * outside the function.
 */
export function installAndroidBridge(plugins: AndroidPlugins, host: object = globalThis): AndroidBridge {
  const calls: AndroidBridge["calls"] = [];
  const listeners = new Map<string, { plugin: string; eventName: string; listener: (payload: unknown) => void }>();

  const nativePromise = async (plugin: string, method: string, options: unknown) => {
    calls.push({ plugin, method, options });
    const answer = plugins[plugin]?.[method];
    return typeof answer === "function" ? answer(options) : answer;
  };
  const nativeCallback = async (
    plugin: string,
    method: string,
    options: { eventName: string; callbackId?: string },
    listener: (payload: unknown) => void,
  ) => {
    if (method === "removeListener") return void listeners.delete(options.callbackId ?? "");
    const callbackId = String(Math.random());
    listeners.set(callbackId, { plugin, eventName: options.eventName, listener });
    return callbackId;
  };
  const PluginHeaders = Object.entries(plugins).map(([name, methods]) => ({
    name,
    methods: [
      ...Object.keys(methods).map((method) => ({ name: method, rtype: "promise" })),
      { name: "addListener" },
      { name: "removeListener" },
    ],
  }));
  const convertFileSrc = (address: string) => address.replace("content://", "https://localhost/_capacitor_content_/");
  Object.assign(host, {
    androidBridge: {},
    Capacitor: { PluginHeaders, nativePromise, nativeCallback, convertFileSrc },
  });

  const listenersOf = (plugin: string, eventName: string) =>
    [...listeners.values()].filter((entry) => entry.plugin === plugin && entry.eventName === eventName);
  return {
    calls,
    emit: (plugin, eventName, payload) => {
      for (const { listener } of listenersOf(plugin, eventName)) listener(payload);
    },
    listenerCount: (plugin, eventName) => listenersOf(plugin, eventName).length,
  };
}
