import { getStoreMediaUploadErrorMessage } from "../../core/backend/storeMedia";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { isStoreMediaDataUrl } from "../../core/rules/inlineImages";
import { type CatalogCategory, normalizeCatalogCategories } from "../../goods/model/catalogCategories";
import { uploadStoreCatalogMedia } from "../publish/storeCatalogMedia";
import { type CategoryViewValues, categoryViewSettings } from "../settings/categoryViewSettings";
import { type CatalogShell, showToBuyers } from "./catalogShell";

/** The catalog's first view for buyers, and its categories. */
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
 * Saves the view and publishes it. Resolves as soon as it is saved, because a large catalog takes a while to publish
 * and the page shows that progress. Returns false if nothing was saved, after telling the person why.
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

/** Uploads new covers. A cover is as large as the rest of the store's record, which should only contain its address. */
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
