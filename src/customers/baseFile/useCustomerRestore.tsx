import { useState } from "react";
import { useFileChooser } from "../../ui/controls/useFileChooser";
import type { CustomersShell } from "../screen/customersShell";
import { getCustomerWords } from "../screen/customerWords";
import { applyCustomerRestore, type CustomerRestorePreview, readCustomerRestoreFile } from "./customerRestore";
import { RestorePreviewDialog } from "./RestorePreviewDialog";

/** With more customers than this, the button to confirm waits a few seconds. */
const QUICKLY_CONFIRMED_ROWS = 20;
const WAIT_SECONDS = 10;

/**
 * Leads from choosing a file to having its customers in the store. Place the returned `parts` somewhere on the page.
 */
export function useCustomerRestore(shell: CustomersShell) {
  const [preview, setPreview] = useState<CustomerRestorePreview | null>(null);
  const [isRestoring, setIsRestoring] = useState(false);
  const words = getCustomerWords(shell.restaurantMode);

  const chooser = useFileChooser({
    label: `Restaurar base de ${words.many}`,
    accept: "application/json,.json",
    onChoose: async (file) => setPreview(await readCustomerRestoreFile(shell, file)),
  });
  const restore = async (wanted: CustomerRestorePreview) => {
    setIsRestoring(true);
    const isDone = await applyCustomerRestore(shell, wanted).finally(() => setIsRestoring(false));
    if (isDone) setPreview(null);
  };
  const confirm = (wanted: CustomerRestorePreview) =>
    shell.setConfirmDialog({
      title: `Confirmar restauración de ${words.many}`,
      msg: `Se procesarán ${wanted.rows.length} ${words.many} con combinación segura. No se borrarán registros existentes.`,
      confirmText: `Restaurar ${words.many}`,
      danger: false,
      waitSeconds: wanted.rows.length > QUICKLY_CONFIRMED_ROWS ? WAIT_SECONDS : 0,
      action: () => {
        // The preview stays open and shows the progress.
        void restore(wanted);
      },
    });
  const parts = (
    <>
      {chooser.input}
      {preview && (
        <RestorePreviewDialog
          preview={preview}
          words={words}
          isRestoring={isRestoring}
          onRestore={() => confirm(preview)}
          onClose={() => setPreview(null)}
        />
      )}
    </>
  );
  return { chooseFile: chooser.chooseFile, parts };
}
