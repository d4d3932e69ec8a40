import { useEffect } from "react";
import { create } from "zustand";
import { isStandalone } from "../../core/startup/entryRoute";
import { takeInstallOffer } from "../../core/startup/installOffer";
import { showNotification } from "../services/notices";
import { isInviteMode } from "../state/invite";
import {
  dismissInstallNotice,
  getInstallPlatform,
  type InstallPlatform,
  isInstallNoticeDismissed,
} from "./installPlatform";

interface Installation {
  isInstalled: boolean;
  isApkPublished?: boolean;
  /** The platform that the open dialog explains. */
  dialogPlatform: InstallPlatform | null;
  neverShowAgain: boolean;
}

const INVITATION_DELAY_MS = 600;

export const useInstallation = create<Installation>(() => ({
  isInstalled: isStandalone(),
  dialogPlatform: null,
  neverShowAgain: false,
}));

export const useInstallPlatform = () => useInstallation(getInstallPlatform);

/**
 * Notes a finished installation, so that nobody is asked to install what they have, or to download what isn't there.
 */
export function useInstallationMark(): void {
  useEffect(() => {
    void findApk();
    const markInstalled = () => useInstallation.setState({ isInstalled: true });
    window.addEventListener("appinstalled", markInstalled);
    return () => window.removeEventListener("appinstalled", markInstalled);
  }, []);
}

async function findApk(): Promise<void> {
  if (getInstallPlatform(useInstallation.getState()) !== "android-pwa") return;
  const { isApkPublished } = await import("../../core/native/apkUpdate");
  // Without an answer, the browser's own installation is offered.
  useInstallation.setState({ isApkPublished: await isApkPublished().catch(() => false) });
}

const invited = new Set<string>();

/** Offers the installation to somebody who has just signed in, once for each person while the page is open. */
export function useInstallInvitation(uid: string): void {
  const platform = useInstallPlatform();
  // A phone on a slow line isn't sent to the browser's installation while the site's own may be there.
  const isFound = useInstallation(({ isApkPublished }) => platform !== "android-pwa" || isApkPublished === false);
  useEffect(() => {
    const key = `${uid}:${platform}`;
    const isSettled = platform === "installed" || invited.has(key) || isInstallNoticeDismissed();
    // A device of the staff does what its owner wants of it. Nobody installs from `npm start`.
    if (!uid || !isFound || isSettled || isInviteMode() || import.meta.env.DEV) return;
    const timer = setTimeout(() => {
      if (useInstallation.getState().dialogPlatform) return;
      invited.add(key);
      useInstallation.setState({ dialogPlatform: platform, neverShowAgain: false });
    }, INVITATION_DELAY_MS);
    return () => clearTimeout(timer);
  }, [uid, platform, isFound]);
}

export function openInstallDialog(): void {
  const platform = getInstallPlatform(useInstallation.getState());
  if (platform === "installed") {
    showNotification("La app ya esta instalada en este dispositivo.");
    return;
  }
  useInstallation.setState({ dialogPlatform: platform, neverShowAgain: isInstallNoticeDismissed() });
}

export function closeInstallDialog(): void {
  if (useInstallation.getState().neverShowAgain) dismissInstallNotice();
  useInstallation.setState({ dialogPlatform: null });
}

/** What the dialog's main button does. */
export async function install(iosHint: string): Promise<void> {
  const { dialogPlatform } = useInstallation.getState();
  closeInstallDialog();
  if (dialogPlatform === "android-apk") await (await import("../updates/binaryUpdate")).startBinaryUpdate();
  else if (dialogPlatform === "ios-pwa") showNotification(iosHint);
  else await promptBrowserInstall();
}

async function promptBrowserInstall(): Promise<void> {
  if (useInstallation.getState().isInstalled) {
    showNotification("La aplicación ya esta instalada en este dispositivo.");
    return;
  }
  const offer = takeInstallOffer();
  if (!offer) {
    const hint =
      "Si el navegador no muestra instalacion, usa 'Agregar a pantalla de inicio' desde el menu del navegador.";
    showNotification(hint, "error");
    return;
  }
  await offer.prompt().catch(() => {});
  // Whatever was answered: nobody is asked again until the page is loaded anew.
  useInstallation.setState({ isInstalled: true });
}
