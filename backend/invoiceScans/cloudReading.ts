import { countReading } from "../deviceAccess/namelessReadings";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, SteppedFunction } from "../functionCall";
import { readText } from "../plainData";
import { invoiceScanner } from "../rights/profileRights";
import { requireOriginal } from "./originals";
import { openScannerStore, saveScan } from "./scannedInvoices";

const PHOTO_TYPES = ["image/jpeg", "image/png", "image/webp"];

/**
 * Reads a photo in the cloud, once. The result isn't stored, so a second request only learns that there was a first
 * one.
 */
export const readPhotoInCloud: SteppedFunction = {
  async inSteps(request, step) {
    const begun = await step((call) => beginReading(request, call, call.now));
    if (!begun) return { duplicate: true, resultUnavailable: true };
    try {
      return { ...(await begun.reader.readPhoto(begun.path)) };
    } catch (error) {
      // The reading failed, so it may be tried again.
      await step((call) => beginReading(request, call, ""));
      throw error;
    }
  },
};

function beginReading(request: PlainRecord, call: FunctionCall, cloudReadAt: string) {
  const reader = call.requireService("photoReader");
  const store = openScannerStore(request, call, [invoiceScanner]);
  const scan = requireOriginal(store, readText(request, "sourceId"));
  if (!PHOTO_TYPES.includes(scan.original.contentType)) {
    throw new ServiceError("FAILED_PRECONDITION", "Solo se puede mejorar la lectura de una foto.");
  }
  if (scan.cloudReadAt && cloudReadAt) return undefined;
  if (cloudReadAt) countReading(call, store.ownerUid);
  saveScan(store, { ...scan, cloudReadAt });
  return { reader, path: scan.original.path };
}
