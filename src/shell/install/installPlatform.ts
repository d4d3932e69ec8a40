import { isAndroidBrowser, isIosBrowser } from "../../core/native/mobileBrowsers";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import type { Language } from "../../core/preferences/language";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";

/** How Quorvi gets onto the home screen of this device. */
export type InstallPlatform = "installed" | "android-apk" | "ios-pwa" | "desktop-pwa";

const DISMISSED_KEY = "quorvi:install-notice:dismissed:v1";

export function getInstallPlatform(isStandalone: boolean): InstallPlatform {
  if (isQuorviNativeAndroid() || isStandalone) return "installed";
  if (isAndroidBrowser()) return "android-apk";
  return isIosBrowser() ? "ios-pwa" : "desktop-pwa";
}

type Labels = Record<Language, string>;

const ACTION_LABELS: Record<InstallPlatform, Labels> = {
  installed: { es: "Instalar", en: "Install" },
  "android-apk": { es: "Descargar APK", en: "Download APK" },
  "ios-pwa": { es: "Ver instrucciones", en: "View steps" },
  "desktop-pwa": { es: "Instalar PWA", en: "Install PWA" },
};

const BUTTON_LABELS: Record<InstallPlatform, Labels> = {
  installed: { es: "Descarga App", en: "Install app" },
  "android-apk": { es: "Descargar APK Android", en: "Download Android APK" },
  "ios-pwa": { es: "Instalar en iPhone", en: "Install on iPhone" },
  "desktop-pwa": { es: "Instalar PWA", en: "Install PWA" },
};

/** In the dialog, where the platform has been explained. */
export function getInstallActionLabel(platform: InstallPlatform, language: Language = "es"): string {
  return ACTION_LABELS[platform][language];
}

/** Where the dialog is opened. */
export function getInstallButtonLabel(platform: InstallPlatform, language: Language = "es"): string {
  return BUTTON_LABELS[platform][language];
}

export const isInstallNoticeDismissed = () => readStored(DISMISSED_KEY) === "1";
export const dismissInstallNotice = () => void writeStored(DISMISSED_KEY, "1");
