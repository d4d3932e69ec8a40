import { useEffect } from "react";
import { consumeNativeDebtImportFile } from "../../core/native/sharing";
import { consumeNativeDebtShortcutLaunch } from "../../core/native/shortcuts";
import { queueNotificationNavigation } from "../../core/startup/nativeNotificationTaps";
import { openTab } from "../actions/selectTab";
import { showNotification } from "./notices";

declare global {
  interface Window {
    /** Files that the system opened with the installed application. They wait for whoever asks first. */
    launchQueue?: { setConsumer(take: (launch: { files: readonly FileSystemFileHandle[] }) => void): void };
  }
}

/** A file with debts, as the page of finances takes it. */
interface DebtFile {
  opened?: boolean;
  text?: string;
  filename?: string;
  mimeType?: string;
  sizeBytes?: number;
  /** True if the file came from the installed web application, and not from the Android shell. */
  pwaFileHandler?: true;
}

/** A file that was opened from outside, until somebody's profile is open. */
let waitingFile: DebtFile | null = null;
let isSomebodyThere = false;

/** Whoever opens a file with debts, or the icon of the debts on the home screen, finds them in the finances. */
export function useDebtHandOvers(isOpen: boolean): void {
  useEffect(() => {
    if (!isOpen) return;
    isSomebodyThere = true;
    openWhatWaits();
    // This can't be taken back, so a file may also arrive while the till is locked.
    window.launchQueue?.setConsumer(({ files: [file] }) => file && void takeDebtFile(() => readFile(file)));
    const takeFromShell = () => void takeDebtFile(consumeNativeDebtImportFile);
    takeFromShell();
    window.addEventListener("quorvi:native-debt-import-intent", takeFromShell);
    return () => {
      isSomebodyThere = false;
      window.removeEventListener("quorvi:native-debt-import-intent", takeFromShell);
    };
  }, [isOpen]);
  useEffect(() => {
    void takeShortcutLaunch();
    const openAtOnce = () => {
      openDebts();
      // Otherwise the next start would open it again.
      void consumeNativeDebtShortcutLaunch().catch(() => {});
    };
    window.addEventListener("quorvi:native-debt-shortcut-launch", openAtOnce);
    return () => window.removeEventListener("quorvi:native-debt-shortcut-launch", openAtOnce);
  }, []);
}

async function readFile(handle: FileSystemFileHandle): Promise<DebtFile> {
  const file = await handle.getFile();
  const text = await file.text();
  return {
    opened: true,
    filename: file.name || "archivo Quorvi",
    mimeType: file.type || "application/vnd.quorvi.credits+json",
    sizeBytes: file.size || text.length,
    text,
    pwaFileHandler: true,
  };
}

async function takeDebtFile(take: () => Promise<DebtFile | null>): Promise<void> {
  try {
    const file = await take();
    if (!file?.opened || !file.text) return;
    waitingFile = file;
    openWhatWaits();
  } catch (error) {
    console.error("No se pudo abrir el archivo de deudas:", error);
    showNotification("No se pudo abrir el archivo de creditos.", "error");
  }
}

async function takeShortcutLaunch(): Promise<void> {
  try {
    const launch = await consumeNativeDebtShortcutLaunch();
    if (launch?.opened) openDebts();
  } catch (error) {
    console.error("No se pudo abrir el acceso directo de deudas:", error);
    showNotification("No se pudo abrir el acceso directo de deudas.", "error");
  }
}

/** The icon takes the road of tapped notices. */
const openDebts = () => queueNotificationNavigation({ url: "/?open=finances&panel=deudas" });

/** Opens the waiting file. Somebody who may not see the finances is told so, and the file is dropped. */
function openWhatWaits(): void {
  const file = waitingFile;
  if (!isSomebodyThere || !file) return;
  waitingFile = null;
  if (!openTab("finances")) return;
  // The page of debts shows what is in it, now or as soon as it is there.
  window.__quorviPendingFinanceDebtImportFile = file;
  window.dispatchEvent(new CustomEvent("quorvi:finance-debt-import-file", { detail: file }));
}
