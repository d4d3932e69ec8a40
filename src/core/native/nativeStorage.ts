/*
 * Asks the platform to keep stored data, and stores single values through the Preferences plugin.
 * The two functions share no state, and both tell a missing feature by their answer instead of
 * throwing.
 */
import { Capacitor } from "@capacitor/core";
import { isQuorviNativeAndroid, isQuorviNativePlatform, loadPluginModule } from "./nativeBridge";

/** Asks the system not to throw the device's data away when space runs out. */
export async function requestPersistentNativeStorage(): Promise<{
  requested: boolean;
  persisted: boolean;
  native: boolean;
}> {
  if (typeof window === "undefined") return { requested: false, persisted: false, native: false };
  const native = isQuorviNativeAndroid();
  if (typeof navigator.storage?.persist !== "function") return { requested: false, persisted: false, native };
  // A failure counts as a refusal: requested stays true and persisted is false.
  const persisted = await navigator.storage.persist().catch(() => false);
  return { requested: true, persisted, native };
}

/** False when the value wasn't kept. */
export async function writeNativePreference(key: string, value: unknown): Promise<boolean> {
  if (!isQuorviNativePlatform() || !Capacitor.isPluginAvailable("Preferences")) return false;
  const plugin = await loadPluginModule(() => import("@capacitor/preferences"));
  if (!plugin) return false;
  // Null and undefined are stored as empty text, 0 as "0".
  await plugin.Preferences.set({ key, value: String(value ?? "") });
  return true;
}
