/*
 * Asks before it deletes an import, then removes the record through the shell, forgets its kept
 * count and takes it out of the panel's list. The order matters: the list changes only after the
 * removal has succeeded.
 */
import type { ImportPanel } from "../editor/importPanel";
import type { ImportRecord } from "../importRecord";
import { forgetCount } from "../reception/keptCount";

/** Deletes an import once the person has confirmed it. */
export function deleteImport({ store, getShell }: ImportPanel, deleted: ImportRecord): void {
  const { id, name } = deleted;
  const { setConfirmDialog, deleteImport: remove, showNotification } = getShell();
  setConfirmDialog({
    title: "Eliminar importación",
    msg: `Se eliminará ${name}. Esta acción solo borra este registro de Importaciones.`,
    confirmText: "Eliminar",
    danger: true,
    action: async () => {
      try {
        // When this fails, the handler returns early, so the import stays in the list with its
        // count and can be deleted again.
        await remove(id);
      } catch (error) {
        console.error("The import could not be deleted:", error);
        return showNotification("No se pudo eliminar la importación de este dispositivo. Intenta nuevamente.", "error");
      }
      forgetCount(deleted);
      // While `imports` is undefined it stays so, and isn't turned into an empty list.
      store.setState(({ imports }) => ({ imports: imports?.filter((importRecord) => importRecord.id !== id) }));
      showNotification("Importación eliminada.");
    },
  });
}
