import { isAndroidBrowser, isIosBrowser } from "../../core/native/mobileBrowsers";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import type { Language } from "../../core/preferences/language";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";

/** How Quorvi gets onto the home screen of this device. */
export type InstallPlatform = "installed" | "android-apk" | "android-pwa" | "ios-pwa" | "desktop-pwa";

const DISMISSED_KEY = "quorvi:install-notice:dismissed:v1";

interface Installable {
  isInstalled: boolean;
  /** Whether this site has the Android application as a file. Undefined until it has answered. */
  isApkPublished?: boolean;
}

export function getInstallPlatform({ isInstalled, isApkPublished }: Installable): InstallPlatform {
  if (isQuorviNativeAndroid() || isInstalled) return "installed";
  if (isAndroidBrowser()) return isApkPublished ? "android-apk" : "android-pwa";
  return isIosBrowser() ? "ios-pwa" : "desktop-pwa";
}

type Labels = Record<Language, string>;

const ACTION_LABELS: Record<InstallPlatform, Labels> = {
  installed: { es: "Instalar", en: "Install" },
  "android-apk": { es: "Descargar APK", en: "Download APK" },
  "android-pwa": { es: "Instalar", en: "Install" },
  "ios-pwa": { es: "Ver instrucciones", en: "View steps" },
  "desktop-pwa": { es: "Instalar PWA", en: "Install PWA" },
};

const BUTTON_LABELS: Record<InstallPlatform, Labels> = {
  installed: { es: "Descarga App", en: "Install app" },
  "android-apk": { es: "Descargar APK Android", en: "Download Android APK" },
  "android-pwa": { es: "Instalar en Android", en: "Install on Android" },
  "ios-pwa": { es: "Instalar en iPhone", en: "Install on iPhone" },
  "desktop-pwa": { es: "Instalar PWA", en: "Install PWA" },
};

/** The button's label in the dialog, where the platform has been explained. */
export function getInstallActionLabel(platform: InstallPlatform, language: Language = "es"): string {
  return ACTION_LABELS[platform][language];
}

/** The label of the button that opens the dialog. */
export function getInstallButtonLabel(platform: InstallPlatform, language: Language = "es"): string {
  return BUTTON_LABELS[platform][language];
}

export const isInstallNoticeDismissed = () => readStored(DISMISSED_KEY) === "1";
export const dismissInstallNotice = () => void writeStored(DISMISSED_KEY, "1");
