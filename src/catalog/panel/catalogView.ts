import { getStoreMediaUploadErrorMessage } from "../../core/backend/storeMedia";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { isStoreMediaDataUrl } from "../../core/rules/inlineImages";
import { type CatalogCategory, normalizeCatalogCategories } from "../../goods/model/catalogCategories";
import { uploadStoreCatalogMedia } from "../publish/storeCatalogMedia";
import { type CategoryViewValues, categoryViewSettings } from "../settings/categoryViewSettings";
import { type CatalogShell, showToBuyers } from "./catalogShell";

/** With what the catalog opens for buyers, and how its products are sorted there. */
export interface CatalogView extends CategoryViewValues {
  catalogCategories: CatalogCategory[];
}

export function readCatalogView(store: StoreRecord): CatalogView {
  return {
    ...categoryViewSettings.read(store),
    catalogCategories: normalizeCatalogCategories(store.catalogCategories),
  };
}

/**
 * Saves the view and shows it to buyers. Answers as soon as it is saved: a large catalog takes a while to publish, and the
 * page says how far that is. False when nothing was saved; then the person has been told why.
 */
export async function saveCatalogView(view: CatalogView, before: CatalogView, shell: CatalogShell): Promise<boolean> {
  const store = shell.getStore();
  if (!store) return false;
  try {
    const chosen = { ...view, catalogCategories: normalizeCatalogCategories(view.catalogCategories) };
    const changes = await sendCovers(store, chosen);
    await shell.saveStoreSettings(changes, { storeId: store.id, before });
    void publishView(store.id, shell);
    return true;
  } catch (error) {
    shell.showNotification(describeFailure(error, "No se pudo guardar la vista de catalogo"), "error");
    return false;
  }
}

/** A cover is as large as all the rest of the store's record together: there it stands by its address alone. */
async function sendCovers(store: StoreRecord, view: CatalogView): Promise<object> {
  if (!view.catalogCategories.some(({ imageUrl }) => isStoreMediaDataUrl(imageUrl))) return { ...view };
  const { patch } = await uploadStoreCatalogMedia({ ...store, ...view });
  return { ...view, ...patch };
}

async function publishView(storeId: string, shell: CatalogShell): Promise<void> {
  const isPublished = await showToBuyers(storeId, shell);
  shell.showNotification(
    isPublished
      ? "Vista de catalogo actualizada y publicada."
      : "Vista de catalogo guardada. El catalogo quedo pendiente de actualizacion manual.",
  );
}

function describeFailure(error: unknown, fallback: string): string {
  const { code } = toFields(error);
  return getStoreMediaUploadErrorMessage(error, fallback) + (code ? ` (${code})` : "");
}
