import { useEffect } from "react";
import { consumeNativeDebtImportFile } from "../../core/native/sharing";
import { consumeNativeDebtShortcutLaunch } from "../../core/native/shortcuts";
import { setActiveTab, useNavigation } from "../state/navigation";
import { askForDebts } from "../state/requests";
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
  /** It came from the installed web application, and not from the Android shell. */
  pwaFileHandler?: true;
}

/** What was opened from outside, until a profile is there that may see the finances. */
const waiting: { file: DebtFile | null; areDebtsAskedFor: boolean } = { file: null, areDebtsAskedFor: false };
let canOpenNow = false;

/** Whoever opens a file with debts, or the icon of the debts on the home screen, finds them in the finances. */
export function useDebtHandOvers(canOpenFinances: boolean): void {
  useEffect(() => {
    if (!canOpenFinances) return;
    canOpenNow = true;
    openWhatWaits();
    // There is no way to take it back: it may also get a file when somebody else works here.
    window.launchQueue?.setConsumer(({ files: [file] }) => file && void takeDebtFile(() => readFile(file)));
    const takeFromShell = () => void takeDebtFile(consumeNativeDebtImportFile);
    takeFromShell();
    window.addEventListener("quorvi:native-debt-import-intent", takeFromShell);
    return () => {
      canOpenNow = false;
      window.removeEventListener("quorvi:native-debt-import-intent", takeFromShell);
    };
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
    waiting.file = file;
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

function openDebts(): void {
  waiting.areDebtsAskedFor = true;
  openWhatWaits();
}

function openWhatWaits(): void {
  const { file, areDebtsAskedFor } = waiting;
  if (!canOpenNow || !(file || areDebtsAskedFor)) return;
  Object.assign(waiting, { file: null, areDebtsAskedFor: false });
  useNavigation.setState({ hasUserNavigated: true });
  setActiveTab("finances");
  if (areDebtsAskedFor) askForDebts();
  if (!file) return;
  // The page of debts shows what is in it, now or as soon as it is there.
  window.__quorviPendingFinanceDebtImportFile = file;
  window.dispatchEvent(new CustomEvent("quorvi:finance-debt-import-file", { detail: file }));
}
