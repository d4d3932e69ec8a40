import { loadAndroidPluginModule } from "./nativeBridge";

/** Another site's page, where a store allows something. In the Android shell it lies above the application, which stays open. */
export async function openOutsidePage(
  url: string,
  location: Pick<Location, "assign"> = window.location,
): Promise<void> {
  const plugin = await loadBrowserPlugin();
  if (plugin) await plugin.Browser.open({ url, presentationStyle: "popover" });
  else location.assign(url);
}

/** Whoever is done there is back in the application. */
export async function closeOutsidePage(): Promise<void> {
  const plugin = await loadBrowserPlugin();
  // The person may have closed it.
  await plugin?.Browser.close().catch(() => undefined);
}

const loadBrowserPlugin = () => loadAndroidPluginModule("Browser", () => import("@capacitor/browser"));
