import type { SavedFile } from "../../../core/native/fileSaverPlugin";
import type { FileSaveResult } from "../../../core/native/nativeFileDownloads";
import { openDownloadedFileFromDevice } from "../../../core/native/openDownloadedFile";
import { type Fields, isRecord } from "../../../core/rules/cloudValues";
import { firstText, toText } from "../../../core/rules/text";
import { toTimestampMs } from "../../../core/rules/timestamps";
import { readStoredJson, writeStored } from "../../../core/runtime/deviceStorage";
import { getEnvios99GuideNumber } from "../../../sales/parcel/envios99Guide";
import { buildGuidePdfFileName } from "./guideFileNames";

/** Where the guides of the last days lie on this device, by order and guide. */
type GuideDownloads = Record<string, SavedFile & { downloadedAt: string }>;

const LIFETIME_MS = 7 * 24 * 3_600_000;

const getGuideDownloadsKey = (storeId: string) => `quorvi-99envios-guide-downloads:${storeId || "store"}`;

/** A new guide of the same order has a file of its own. */
function getGuideDownloadKey(order: Fields): string {
  const guide = firstText(getEnvios99GuideNumber(order), order.orderNumber) || "guide";
  return [toText(order.id).trim(), guide].filter(Boolean).join(":");
}

function readGuideDownloads(storeId: string): GuideDownloads {
  const stored = readStoredJson(getGuideDownloadsKey(storeId));
  if (!isRecord(stored)) return {};
  const oldest = Date.now() - LIFETIME_MS;
  const recent = Object.entries(stored).filter(
    ([, file]) => isRecord(file) && (toTimestampMs(file.downloadedAt) ?? 0) >= oldest,
  );
  return Object.fromEntries(recent) as GuideDownloads;
}

export function recordGuideDownload(storeId: string, order: Fields, saved: FileSaveResult): void {
  if (!saved.saved) return;
  const { uri = "", path = "", filename = buildGuidePdfFileName(order), mimeType = "application/pdf" } = saved;
  const file = { uri, path, filename, mimeType, downloadedAt: new Date().toISOString() };
  const downloads = { ...readGuideDownloads(storeId), [getGuideDownloadKey(order)]: file };
  writeStored(getGuideDownloadsKey(storeId), JSON.stringify(downloads));
}

/**
 * Opens a guide that was downloaded before. False if it has to be downloaded again: a browser doesn't say where its
 * downloads lie, and people delete them.
 */
export async function openDownloadedGuide(storeId: string, order: Fields): Promise<boolean> {
  const file = readGuideDownloads(storeId)[getGuideDownloadKey(order)];
  if (!file?.uri && !file?.path) return false;
  try {
    return (await openDownloadedFileFromDevice(file)).opened;
  } catch (error) {
    console.warn("No se pudo abrir la guía descargada:", error);
    return false;
  }
}
