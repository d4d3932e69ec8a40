import type { FunctionGroup } from "../functionCall";
import { applyInvoice } from "../invoiceScans/applyInvoice";
import { readPhotoInCloud } from "../invoiceScans/cloudReading";
import { deleteOriginal, listOriginals, registerOriginal } from "../invoiceScans/originals";
import { teachProductMatches } from "../invoiceScans/productMatches";
import { openScannerStore } from "../invoiceScans/scannedInvoices";
import { invoiceOriginalsKeeper, invoiceScanner } from "../rights/profileRights";

/**
 * Handles suppliers' invoices that were photographed or opened on a device: their originals, their text, and what the
 * store makes of them.
 */
export const invoiceScanFunctions: FunctionGroup = {
  invoiceScanRegisterSource: (request, call) =>
    registerOriginal(openScannerStore(request, call, [invoiceScanner]), request),
  invoiceScanListSources: (request, call) =>
    listOriginals(openScannerStore(request, call, [invoiceOriginalsKeeper]), request),
  invoiceScanDeleteSource: (request, call) =>
    deleteOriginal(openScannerStore(request, call, [invoiceScanner]), request),
  invoiceScanCloudOcrFallback: readPhotoInCloud,
  invoiceScanListProductMatchKnowledge: {
    async inSteps(request, step) {
      const { ownerUid, storeId } = await step((call) => openScannerStore(request, call, [invoiceScanner]));
      return teachProductMatches(step, { ownerUid, storeId });
    },
  },
  invoiceScanApplyConfirmed: applyInvoice,
};
