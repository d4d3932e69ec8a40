/*
 * Reads a chosen backup file, compares it with the store's inventory and opens a dialog with the
 * result. The text comes from the native picker on Android or from the browser's file chooser
 * elsewhere, and both ways pass through `read`, which turns failures into notifications.
 * `showPreview` then loads the inventory, and the finished comparison lands in `preview`, whose
 * presence mounts the dialog. Exporting goes its own way and touches none of this state.
 */
import { Suspense, useRef, useState } from "react";
import { getNativeFileOpenErrorMessage, isNativeFileOpenCancelled } from "../../core/native/fileErrors";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { openTextFileWithNativePicker } from "../../core/native/nativeFileDownloads";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { useFileChooser } from "../../ui/controls/useFileChooser";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import type { BackupShell } from "./backupShell";
import { getBackupTexts } from "./backupTexts";
import { exportInventoryBackup, readWholeInventory } from "./inventoryBackup";
import {
  buildInventoryRestorePreview,
  getInventoryBackupErrorMessage,
  type InventoryRestorePreview,
} from "./restorePreview";

const RestoreBackupDialog = lazyWindow(() => import("./RestoreBackupDialog"));

const DEFAULT_FILE_NAME = "backup-inventario.json";
/** A copy of 20,000 products has about fifty megabytes. A larger file would only freeze a phone's browser. */
const MAX_FILE_BYTES = 150 * 1024 * 1024;

/** Saves a store's products in a file, and restores them from one. `parts` must be rendered somewhere on the page. */
export function useInventoryBackup(shell: BackupShell) {
  const texts = getBackupTexts(shell.restaurantMode);
  const [preview, setPreview] = useState<InventoryRestorePreview | null>(null);
  const [isReading, setIsReading] = useState(false);
  // A ref changes at once, while `isReading` changes with the next render. Two quick presses could
  // both pass a check on the state.
  const isBusy = useRef(false);

  /** The busy indicator is needed because thousands of products take a phone a while. */
  const showPreview = (text: string, fileName = "") =>
    runWithBusyIndicator(texts.reading, async () => {
      const products = await readWholeInventory(shell);
      // An empty array is truthy, so a store without products still gets a preview.
      if (!products) return;
      const store = { storeId: shell.storeId, products };
      // This throws for an unusable file, so neither the preview nor the success notice appears
      // then.
      setPreview(buildInventoryRestorePreview(text, fileName || DEFAULT_FILE_NAME, store));
      shell.showNotification(texts.previewReady);
    });

  /** Reads one file at a time. */
  const read = async (task: () => Promise<void>, describeError: (error: unknown) => string) => {
    if (isBusy.current || !shell.canEdit) return;
    isBusy.current = true;
    setIsReading(true);
    try {
      await task();
    } catch (error) {
      // An error without a known backup code gives an empty text, and `||` then moves on to
      // `describeError`. For example, text that isn't JSON makes `JSON.parse` throw, and the
      // chooser's general message is shown.
      const message = getInventoryBackupErrorMessage(error, shell.restaurantMode) || describeError(error);
      if (isNativeFileOpenCancelled(error)) shell.showNotification("Lectura cancelada.", "info");
      else shell.showNotification(message, "error");
    } finally {
      // This must also run after a failure. Otherwise every later read would stop at the first
      // check.
      isBusy.current = false;
      setIsReading(false);
    }
  };

  const openNativeFile = async () => {
    const opened = await openTextFileWithNativePicker({ mimeType: "application/json" });
    if (opened?.text) await showPreview(opened.text, opened.filename);
    else shell.showNotification("No se pudo abrir el selector nativo de archivos.", "error");
  };
  const chooser = useFileChooser({
    label: "Restaurar copia de seguridad",
    accept: "application/json,.json",
    onChoose: (file) =>
      read(
        async () => {
          // The size is checked before `text()` loads the whole file into memory. A file of
          // exactly 157,286,400 bytes still passes.
          if (file.size > MAX_FILE_BYTES) throw new Error("file_open_too_large");
          await showPreview(await file.text(), file.name);
        },
        (error) =>
          isTooLarge(error) ? getNativeFileOpenErrorMessage(error) : "No se pudo leer la copia de seguridad.",
      ),
  });

  const parts = (
    <>
      {chooser.input}
      {preview && (
        <Suspense>
          <RestoreBackupDialog shell={shell} preview={preview} onClose={() => setPreview(null)} />
        </Suspense>
      )}
    </>
  );
  return {
    parts,
    isReading,
    isOpen: preview !== null,
    exportBackup: () => exportInventoryBackup(shell),
    openBackup: () =>
      isQuorviNativeAndroid() ? read(openNativeFile, getNativeFileOpenErrorMessage) : chooser.chooseFile(),
  };
}

const isTooLarge = (error: unknown) => error instanceof Error && error.message === "file_open_too_large";
