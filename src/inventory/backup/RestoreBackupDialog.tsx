/*
 * Asks for confirmation before a backup is merged into the inventory. The preview has already been
 * worked out and supplies the figures, and `restoreInventoryBackup` does the writing with the
 * person's choice about stock. One flag, `isRestoring`, blocks the controls and the closing of the
 * dialog while that runs. The dialog closes itself only after a successful restore.
 */
import { useState } from "react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { FileSummary } from "../../ui/FileSummary";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { BackupShell } from "./backupShell";
import { getBackupTexts } from "./backupTexts";
import { restoreInventoryBackup } from "./restoreInventory";
import type { InventoryRestorePreview } from "./restorePreview";

interface RestoreBackupDialogProps {
  shell: BackupShell;
  /**
   * Goes unchanged to the restore, so what is written is based on the same reading of the file as
   * the figures on show.
   */
  preview: InventoryRestorePreview;
  onClose: () => void;
}

/** Shows what a copy would add to the inventory, before anything is written. */
export default function RestoreBackupDialog({ shell, preview, onClose }: RestoreBackupDialogProps) {
  const texts = getBackupTexts(shell.restaurantMode);
  const { fileName, sourceStoreId, productCount, productsToRestore, skippedExistingCount, errorCount } = preview;
  // Decides only whether the checkbox is shown. An empty id names no other store, so the question
  // isn't asked and `withStock` keeps its initial value.
  const isOfOtherStore = sourceStoreId !== "" && sourceStoreId !== shell.storeId;
  // Of a store that is gone, or of another account, the file may be all that is left.
  const [withStock, setWithStock] = useState(!shell.isOtherStore(sourceStoreId));
  const [isRestoring, setIsRestoring] = useState(false);
  const restore = async () => {
    // Ignores a second press while a restore is running, so that the same products aren't sent
    // twice.
    if (isRestoring) return;
    setIsRestoring(true);
    // The flag is cleared on success and on failure alike, otherwise the dialog could no longer be
    // closed. If the result is false, it stays open with the same preview and the person can try
    // again or cancel.
    const isDone = await restoreInventoryBackup(shell, preview, { withStock }).finally(() => setIsRestoring(false));
    if (isDone) onClose();
  };
  return (
    <QuorviModal isOpen title={texts.title} backLayerLabel={texts.title} onClose={isRestoring ? undefined : onClose}>
      <div data-quorvi-update-block="true" className="flex flex-col gap-4">
        <p className="rounded-control bg-surface-2 px-3 py-2">{texts.notice}</p>
        <FileSummary
          fileName={fileName}
          figures={[
            [texts.productFigure, productCount],
            ["Nuevos", productsToRestore.length],
            ["Omitidos", skippedExistingCount],
          ]}
        />
        {errorCount > 0 && (
          <p className="rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
            {errorCount} registros fueron ignorados porque no tenian datos minimos validos.
          </p>
        )}
        {isOfOtherStore && (
          <QuorviCheckbox
            label="Copiar también las existencias"
            checked={withStock}
            disabled={isRestoring}
            onChange={({ target }) => setWithStock(target.checked)}
          />
        )}
        <p className="text-muted text-small">La copia no trae las fotos: se ven las que siguen guardadas en la nube.</p>
        <ModalActions>
          <QuorviSecondaryButton disabled={isRestoring} onClick={onClose}>
            Cancelar
          </QuorviSecondaryButton>
          <QuorviPrimaryButton loading={isRestoring} onClick={restore}>
            Sí, continuar
          </QuorviPrimaryButton>
        </ModalActions>
      </div>
    </QuorviModal>
  );
}
