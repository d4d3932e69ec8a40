import type { ImportedProductDraft } from "../../inventory/editor/importReview/importDraft";
import { showNotification } from "../services/notices";
import { listNamedDrafts, queueImportDrafts } from "../state/importDrafts";
import { openTab } from "./selectTab";

/**
 * Opens products that were found elsewhere in the inventory's own form, one by one. False, after saying so, where the device
 * can't keep them over a reload: what they were read from isn't done with then.
 */
export async function startImportReview(drafts: readonly ImportedProductDraft[]): Promise<boolean> {
  const isKept = await queueImportDrafts(drafts);
  if (!isKept) {
    const advice = "Termina de revisar los productos importados antes de cerrar Quorvi.";
    showNotification(`Este dispositivo no tiene espacio para guardarlos. ${advice}`, "warning");
  }
  return isKept;
}

/** Does the same for the products of an import. Rejects when there are none. */
export async function onConfigureInventoryProducts({
  productDrafts,
}: {
  productDrafts: readonly ImportedProductDraft[];
}): Promise<void> {
  if (listNamedDrafts(productDrafts).length === 0) throw new Error("No hay productos para configurar.");
  openTab("inventory");
  await startImportReview(productDrafts);
}
