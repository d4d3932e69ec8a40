import { toFields } from "../../core/rules/cloudValues";
import { isCatalogPublishTimeout } from "../publish/publicationSteps";
import { isPublicationUnfinished } from "../publish/signatureMemory";
import type { CatalogShell } from "./catalogShell";

/**
 * Pauses the catalog, so that buyers only see a notice, or opens it again with the store's present products. The
 * store's record is changed together with the publication. If another publication has just started automatically, this
 * waits for it.
 */
export async function setCatalogPaused(isPaused: boolean, shell: CatalogShell): Promise<void> {
  const tellFailure = (message: string) => shell.showNotification(message, "error");
  if (!shell.canReachCloud()) return tellFailure("Cambiar el estado del catálogo requiere conexión.");
  const store = shell.getStore();
  if (store?.catalogEnabled !== true) return tellFailure("No se pudo confirmar el catálogo de esta tienda.");
  if ((store.catalogPaused === true) === isPaused) return;

  try {
    const { published, reason, lacksPhotos } = await shell.republishStoreCatalog({ catalogPaused: isPaused });
    if (!published) {
      return tellFailure(
        reason === "inventory_loading"
          ? "Espera a que cargue el inventario para cambiar el estado del catálogo."
          : "No se pudo publicar el nuevo estado del catálogo.",
      );
    }
    if (lacksPhotos) {
      return tellFailure("Catálogo activado, pero algunas fotos no se pudieron subir: vuelve a ponerlas.");
    }
    shell.showNotification(isPaused ? "Catálogo pausado." : "Catálogo activado.");
  } catch (error) {
    tellFailure(describeFailure(error));
    // The publication was interrupted halfway. If nothing had been uploaded, there is nothing to repair, and nobody has
    // to wait for a dead connection.
    if (isPublicationUnfinished(store.id)) await shell.republishCatalogPause(store.id).catch(() => {});
  }
}

/**
 * Returns a readable message. Errors from the cloud and names of steps that timed out are in English and meant for
 * developers.
 */
function describeFailure(error: unknown): string {
  const isForPeople = error instanceof Error && !toFields(error).code && !isCatalogPublishTimeout(error);
  return (isForPeople && error.message) || "No se pudo cambiar el estado del catálogo.";
}

/** Asks for confirmation, and then calls `change`. */
export function confirmCatalogPauseToggle(shell: CatalogShell, change: (isPaused: boolean) => Promise<void>): void {
  const isPaused = shell.getStore()?.catalogPaused === true;
  const title = isPaused ? "Activar catálogo" : "Pausar catálogo";
  shell.setConfirmDialog({
    title,
    confirmText: title,
    msg: isPaused
      ? "El catálogo volverá a estar disponible para tus clientes con su última publicación."
      : "Mientras esté pausado, los clientes solo verán un aviso de mantenimiento y no podrán explorar ni hacer pedidos.",
    danger: !isPaused,
    action: () => change(!isPaused),
  });
}
