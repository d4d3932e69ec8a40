import { isPdfFile } from "../../core/documents/pdfFile";
import { readBase64AsBlob } from "../../core/native/fileContents";
import { downloadUrlFileAsBlob } from "../../core/native/nativeFileDownloads";
import type { Fields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { shareRunning } from "../../core/runtime/shareRunning";
import { withTimeout } from "../../core/runtime/timeLimits";
import { describeShippingCall, type ShippingStore } from "../quotes/askCarriers";
import { findGuidePdfBase64, findGuidePdfUrl } from "./findGuidePdf";
import { buildGuideImageCacheKey, deleteGuideFiles, readGuideFile, writeGuideFile } from "./guideFileCache";

const NO_CLIENT = "Ahora no se pueden descargar guías de 99Envios. Inténtalo más tarde.";
const NO_PDF = "99Envios no entrego un PDF descargable para esta guia.";
export const UNREADABLE_GUIDE = "No fue posible leer el PDF recibido de 99Envios.";

const PDF = "application/pdf";
/** The number that 99Envios gives to the kind of file that is stuck on the parcel. */
const LABEL_KIND = 2;
/** After this time the next source is tried, in case a carrier's page doesn't answer. */
const ADDRESS_LIMIT_MS = 20_000;

const buildPdfKey = (storeId: string, order: Fields) => {
  const key = buildGuideImageCacheKey(storeId, order);
  return key && `pdf:${key}`;
};

/** Returns the guide as the carrier made it. It is downloaded once for all callers and kept for a week. */
export async function loadEnvios99GuidePdf(store: ShippingStore, order: Fields): Promise<Blob> {
  const key = buildPdfKey(store.activeStoreId, order);
  return key ? loadShared(key, store, order) : fetchGuidePdf(store, order);
}

const loadShared = shareRunning(async (key: string, store: ShippingStore, order: Fields): Promise<Blob> => {
  const kept = await readGuideFile(key, PDF);
  if (kept) return kept;
  const file = await fetchGuidePdf(store, order);
  void writeGuideFile(key, PDF, file);
  return file;
});

/**
 * Discards a download that took too long, or a file that can't be printed, so that the next attempt downloads it again.
 */
export function forgetEnvios99GuidePdfRequest({ activeStoreId }: ShippingStore, order: Fields): void {
  const key = buildPdfKey(activeStoreId, order);
  loadShared.forget(key);
  void deleteGuideFiles([key]);
}

async function fetchGuidePdf(store: ShippingStore, order: Fields): Promise<Blob> {
  const storedAddress = findGuidePdfUrl(getEnvios99Shipment(order));
  return (await downloadPdf(storedAddress).catch(() => null)) ?? askForPdf(store, order);
}

/** Returns null when the address leads to anything but a PDF. Expired addresses often lead to a web page. */
async function downloadPdf(sourceUrl: string): Promise<Blob | null> {
  if (!sourceUrl) return null;
  return keepPdf(await withTimeout(downloadUrlFileAsBlob({ sourceUrl, mimeType: PDF }), ADDRESS_LIMIT_MS));
}

async function askForPdf(store: ShippingStore, order: Fields): Promise<Blob> {
  const { shippingCenterClient } = await import("../../core/backend/backendClients").catch((cause: unknown) => {
    throw new Error(NO_CLIENT, { cause });
  });
  const answer = await shippingCenterClient.pdf({ ...describeShippingCall(store, order), tipoPdf: LABEL_KIND });
  const content = findGuidePdfBase64(answer);
  const file = (await keepPdf(decode(content))) ?? (await downloadPdf(findGuidePdfUrl(answer)));
  if (!file) throw new Error(content ? UNREADABLE_GUIDE : NO_PDF);
  return file;
}

function decode(base64Content: string): Blob | null {
  try {
    return readBase64AsBlob(base64Content, PDF);
  } catch {
    return null;
  }
}

async function keepPdf(file: Blob | null): Promise<Blob | null> {
  if (!file || !(await isPdfFile(file))) return null;
  return file.type === PDF ? file : new Blob([file], { type: PDF });
}
