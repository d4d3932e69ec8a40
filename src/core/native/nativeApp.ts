import { toPositiveInteger } from "../rules/wholeNumbers";
import { readStored, writeStored } from "../runtime/deviceStorage";
import { callNativePlugin, loadAndroidPluginModule, subscribeToPlugin } from "./nativeBridge";

/** The installed application around the page: its version, the addresses that open it, and its way to the background. */
interface NativeAppBuildInfo {
  /** 0 when the shell doesn't tell. */
  build: number;
  version: string;
  name: string;
  id: string;
}

interface NativeAppUrl {
  url: string;
  source: "launch" | "appUrlOpen";
}

/**
 * Marks the launch address as told while the page's window exists: a page that is loaded again has moved on from it.
 */
const LAUNCH_TOLD_KEY = "quorvi:launch-address-told";
let wasLaunchAddressTold = readStored(LAUNCH_TOLD_KEY, "sessionStorage") !== null;

export function loadAppPlugin() {
  return loadAndroidPluginModule("App", () => import("@capacitor/app"));
}

export async function getNativeAppBuildInfo(): Promise<NativeAppBuildInfo | null> {
  const plugin = await loadAppPlugin();
  const info = await plugin?.App.getInfo().catch(() => undefined);
  if (!info) return null;
  const { version = "", name = "", id = "" } = info;
  return { build: toPositiveInteger(info.build), version, name, id };
}

export async function minimizeNativeAppIfAvailable(): Promise<boolean> {
  const plugin = await loadAppPlugin();
  if (!plugin) return false;
  return callNativePlugin(() => plugin.App.minimizeApp().then(() => true), false);
}

/** The address that started the application comes once, to whoever asks first. */
export async function subscribeNativeAppUrls(listener: (event: NativeAppUrl) => void): Promise<() => void> {
  const plugin = await loadAppPlugin();
  if (!plugin) return () => {};
  const { App } = plugin;
  const tell = (address: string | undefined, source: NativeAppUrl["source"]) => {
    const url = address?.trim();
    if (url) listener({ url, source });
  };
  if (!wasLaunchAddressTold) {
    wasLaunchAddressTold = true;
    writeStored(LAUNCH_TOLD_KEY, "1", "sessionStorage");
    const launch = await App.getLaunchUrl().catch(() => undefined);
    tell(launch?.url, "launch");
  }
  return subscribeToPlugin(() => App.addListener("appUrlOpen", ({ url }) => tell(url, "appUrlOpen")));
}
