import type { ImportPanel } from "../editor/importPanel";
import type { ImportRecord } from "../importRecord";

/** Once the person has confirmed it. */
export function deleteImport({ store, getShell }: ImportPanel, { id, name }: ImportRecord): void {
  const { setConfirmDialog, deleteImport: remove, showNotification } = getShell();
  setConfirmDialog({
    title: "Eliminar importación",
    msg: `Se eliminará ${name}. Esta acción solo borra este registro de Importaciones.`,
    confirmText: "Eliminar",
    danger: true,
    action: async () => {
      await remove(id);
      store.setState(({ imports }) => ({ imports: imports?.filter((importRecord) => importRecord.id !== id) }));
      showNotification("Importación eliminada.");
    },
  });
}
