import { forgetKnownCopies } from "../../catalog/watermark/knownCopies";
import { forgetKeptDebts } from "../../finance/debts/sync/keptDebts";
import { forgetKeptDrafts } from "../../inventory/editor/importReview/keptDrafts";
import { forgetInventoryMovementLog } from "../../inventory/movements/movementLog";
import { purgeCachedStoreScopedRecords } from "../../local-first/recordCache";
import { forgetStoreDesigns } from "../../online-store/builder/drafts/keptDesigns";
import { forgetTill } from "../../pos/storage/forgetTill";
import { forgetGuideImages } from "../../shipping/guidePdf/guideFileCache";
import { forgetDeviceInvoices } from "../../suppliers/invoiceFiles/deviceInvoices";

/**
 * Deletes a store's data from this device, or only the given parts of them. The files of its invoices are deleted too.
 */
export async function forgetStoreOnDevice(
  storeId: string,
  parts?: Parameters<typeof purgeCachedStoreScopedRecords>[1],
): Promise<void> {
  await purgeCachedStoreScopedRecords(storeId, parts);
  forgetInventoryMovementLog(storeId);
  forgetTill(storeId);
  await forgetDeviceInvoices(storeId).catch((error) => console.warn("Invoices stay on this device:", error));
  await forgetKeptDrafts(storeId).catch((error) => console.warn("Imported products stay on this device:", error));
  await forgetKeptDebts(storeId).catch((error) => console.warn("Copies of debts stay on this device:", error));
  await forgetKnownCopies(storeId).catch((error) => console.warn("Addresses of photos stay on this device:", error));
  // A store that is emptied keeps its settings, which include its design.
  if (!parts) await forgetStoreDesigns(storeId).catch((error) => console.warn("Designs stay on this device:", error));
  await forgetGuideImages(storeId).catch((error) => console.warn("Shipping guides stay on this device:", error));
}
