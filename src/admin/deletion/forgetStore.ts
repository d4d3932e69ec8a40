import { forgetKnownCopies } from "../../catalog/watermark/knownCopies";
import { forgetKeptDebts } from "../../finance/debts/sync/keptDebts";
import { forgetKeptDrafts } from "../../inventory/editor/importReview/keptDrafts";
import { forgetInventoryMovementLog } from "../../inventory/movements/movementLog";
import { purgeCachedStoreScopedRecords } from "../../local-first/recordCache";
import { forgetStoreDesigns } from "../../online-store/builder/drafts/keptDesigns";
import { forgetGuideImages } from "../../shipping/guidePdf/guideFileCache";
import { forgetDeviceInvoices } from "../../suppliers/invoiceFiles/deviceInvoices";

/** Takes what a store has on this device, or the named parts of it, with the invoices that lie here as files. */
export async function forgetStoreOnDevice(
  storeId: string,
  parts?: Parameters<typeof purgeCachedStoreScopedRecords>[1],
): Promise<void> {
  await purgeCachedStoreScopedRecords(storeId, parts);
  forgetInventoryMovementLog(storeId);
  await forgetDeviceInvoices(storeId).catch((error) => console.warn("Invoices stay on this device:", error));
  await forgetKeptDrafts(storeId).catch((error) => console.warn("Imported products stay on this device:", error));
  await forgetKeptDebts(storeId).catch((error) => console.warn("Copies of debts stay on this device:", error));
  await forgetKnownCopies(storeId).catch((error) => console.warn("Addresses of photos stay on this device:", error));
  // An emptied store keeps its settings, and its design is one of them.
  if (!parts) await forgetStoreDesigns(storeId).catch((error) => console.warn("Designs stay on this device:", error));
  await forgetGuideImages(storeId).catch((error) => console.warn("Shipping guides stay on this device:", error));
}
