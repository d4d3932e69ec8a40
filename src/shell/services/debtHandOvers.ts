import { useEffect } from "react";
import type { NativeOpenAnswer } from "../../core/native/fileSaverPlugin";
import { consumeNativeDebtImportFile } from "../../core/native/sharing";
import { consumeNativeDebtShortcutLaunch } from "../../core/native/shortcuts";
import { queueNotificationNavigation } from "../../core/startup/nativeNotificationTaps";
import { setActiveTab, useNavigation } from "../state/navigation";
import { showNotification } from "./notices";

declare global {
  interface Window {
    /** Files that the system opened with the installed application. They wait for whoever asks first. */
    launchQueue?: { setConsumer(take: (launch: { files: readonly FileSystemFileHandle[] }) => void): void };
  }
}

/** Whoever opens a file with debts, or the icon of the debts on the home screen, finds them in the finances. */
export function useDebtHandOvers(canOpenFinances: boolean): void {
  useEffect(() => {
    if (!canOpenFinances) return;
    window.launchQueue?.setConsumer(({ files: [file] }) => file && takeDebtFile(() => readFile(file)));
    const takeFromShell = () => takeDebtFile(consumeNativeDebtImportFile);
    takeFromShell();
    window.addEventListener("quorvi:native-debt-import-intent", takeFromShell);
    return () => window.removeEventListener("quorvi:native-debt-import-intent", takeFromShell);
  }, [canOpenFinances]);
  useEffect(() => {
    void takeShortcutLaunch();
    const openAtOnce = () => {
      openDebts();
      // Else the next start would hear of it again.
      void takeShortcutLaunch();
    };
    window.addEventListener("quorvi:native-debt-shortcut-launch", openAtOnce);
    return () => window.removeEventListener("quorvi:native-debt-shortcut-launch", openAtOnce);
  }, []);
}

async function readFile(handle: FileSystemFileHandle): Promise<NativeOpenAnswer> {
  const file = await handle.getFile();
  return { text: await file.text(), filename: file.name };
}

/** The page of debts shows what is in it, now or as soon as it is there. */
async function takeDebtFile(take: () => Promise<NativeOpenAnswer | null>): Promise<void> {
  try {
    const file = await take();
    if (!file?.text) return;
    window.__quorviPendingFinanceDebtImportFile = file;
    useNavigation.setState({ hasUserNavigated: true });
    setActiveTab("finances");
    window.dispatchEvent(new CustomEvent("quorvi:finance-debt-import-file", { detail: file }));
  } catch (error) {
    console.error("No se pudo abrir el archivo de deudas:", error);
    showNotification("No se pudo abrir el archivo de creditos.", "error");
  }
}

/** Leads where the icon's address leads, also when the profile that may go there comes later. */
const openDebts = () => queueNotificationNavigation({ url: "/?open=finances&panel=deudas" });

async function takeShortcutLaunch(): Promise<void> {
  try {
    const launch = await consumeNativeDebtShortcutLaunch();
    if (launch?.opened) openDebts();
  } catch (error) {
    console.error("No se pudo abrir el acceso directo de deudas:", error);
    showNotification("No se pudo abrir el acceso directo de deudas.", "error");
  }
}
