/*
 * Asks whether a new application colour should go to the public catalog too, and writes it there
 * if the person agrees. The hook decides whether to ask; the dialog's action then runs
 * `applyColorToCatalog`, which saves the store first and reports the change through `onStoreSaved`
 * only after that succeeded.
 */
import { useRef } from "react";
import { accountDoc } from "../../core/backend/accountPaths";
import { updateNow } from "../../core/backend/writeNow";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { normalizeHexColor } from "../../core/rules/colours";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { SettingsServices } from "../settings/saveSettingsForm";

interface CatalogColorUse extends Pick<SettingsServices, "onStoreSaved" | "showNotification"> {
  store: StoreRecord;
  canEditSettings: boolean;
  setConfirmDialog: (request: ConfirmRequest) => void;
}

/**
 * Returns a function that offers to use the application's new colour in the catalog too. The two are independent, since
 * the first applies only to this device and the second is what buyers see. Each colour is offered only once.
 */
export function useColorOffer({ store, canEditSettings, setConfirmDialog, ...services }: CatalogColorUse) {
  // A ref, since remembering an offer needs no render. It holds the latest offer alone, so a
  // colour can be offered again after another came between.
  const lastOffer = useRef("");
  return function offerColorForCatalog(appColor: string, catalogColor: string): void {
    const color = normalizeHexColor(appColor);
    // The store is part of the key, so the same colour can still be offered for another store.
    const offer = `${store.id} ${color}`;
    if (!color || !canEditSettings || color === normalizeHexColor(catalogColor) || offer === lastOffer.current) return;
    // Noted before the answer is known, so that declining counts too.
    lastOffer.current = offer;
    setConfirmDialog({
      title: "Deseas aplicar este color al Catalogo?",
      msg: "El color de la app se guardo solo en este dispositivo. Puedes copiarlo al catalogo publico o dejar el catalogo con su color independiente.",
      cancelText: "No aplicar",
      confirmText: "Aplicar al catalogo",
      danger: false,
      action: () => applyColorToCatalog(store.id, color, services),
    });
  };
}

/**
 * Resolves to false instead of throwing when the write fails, and `onStoreSaved` isn't called
 * then.
 */
async function applyColorToCatalog(
  storeId: string,
  catalogAccentColor: string,
  { onStoreSaved, showNotification }: Pick<CatalogColorUse, "onStoreSaved" | "showNotification">,
): Promise<boolean> {
  const changes = { catalogAccentColor, updatedAt: new Date().toISOString() };
  try {
    await updateNow(accountDoc("stores", storeId), changes);
  } catch {
    showNotification("No se pudo aplicar el color al catalogo.", "error");
    return false;
  }
  onStoreSaved(storeId, changes);
  showNotification("Color aplicado al catalogo.");
  return true;
}
