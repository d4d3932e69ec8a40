/*
 * Saves a product's photos to the device one after the other and tells the person how it went.
 * Each photo first gets a file name and type from its source. With a watermark it is read, redrawn
 * and saved as a blob; without one it is saved straight from its address, and read only if that
 * doesn't work or it is stored in the record. A cancellation passes through every step up to the
 * loop and ends it, while other errors cost just the one photo.
 */
import { fetchFile, isWebAddress, readBase64AsBlob } from "../../core/native/fileContents";
import { isNativeFileSaveCancelled } from "../../core/native/fileErrors";
import {
  type FileSaveResult,
  saveBlobFileToDownloads,
  saveUrlFileToDownloads,
} from "../../core/native/nativeFileDownloads";
import { slugifyStoreName } from "../../core/rules/codes";
import { firstText } from "../../core/rules/text";
import { listPhotos } from "../../goods/model/productPhotos";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ShowNotification } from "../../ui/feedback/notification";
import { needsWatermarkOverlay } from "./watermark/watermarkPlacement";

/** What is needed of the store to save a product's photos. */
export interface PhotoDownloadShell {
  storeId: string;
  storeName: string;
  /**
   * Chooses between the words for dishes and for products, in messages and in file names that lack
   * a name.
   */
  restaurantMode: boolean;
  /** The watermark's settings, as the store's record holds them. */
  catalogWatermark: unknown;
  showNotification: ShowNotification;
}

interface DownloadedPhoto {
  source: string;
  filename: string;
  mimeType?: string;
}

/** Saves the photo as buyers see it, with the store's watermark if there is one. */
async function downloadProductPhoto(
  { source, filename, mimeType = "image/jpeg" }: DownloadedPhoto,
  { restaurantMode, catalogWatermark }: PhotoDownloadShell,
): Promise<FileSaveResult> {
  const notificationTitle = restaurantMode ? "Foto del menú guardada" : "Foto del producto guardada";
  const notice = { notificationTitle, notify: false };
  if (needsWatermarkOverlay({ catalogWatermark })) {
    // The drawing code is loaded when a photo needs it, so stores without a watermark don't load
    // it.
    const { renderWatermarkedImage } = await import("./watermark/renderWatermarkedImage");
    const sourceBlob = await readPhoto(source, mimeType);
    // A blob may come without a type, and then the one derived from the file name is used.
    const outputType = sourceBlob.type || mimeType;
    const blob = await renderWatermarkedImage({ sourceBlob, watermarkSettings: { catalogWatermark }, outputType });
    // The ending is replaced because the drawn picture may have another type than its source:
    // "foto-01.webp" drawn as PNG becomes "foto-01.png". A name that is empty without its ending
    // becomes "quorvi-foto".
    const markedName = `${filename.replace(/\.[a-z\d]{2,5}$/i, "") || "quorvi-foto"}.${getExtension(blob.type)}`;
    const notificationBody = `${markedName} quedo guardada en Descargas con marca de agua.`;
    return saveBlobFileToDownloads({ ...notice, filename: markedName, blob, mimeType: blob.type, notificationBody });
  }
  const file = { ...notice, filename, notificationBody: `${filename} quedo guardada en Descargas.` };
  if (isWebAddress(source)) {
    try {
      const saved = await saveUrlFileToDownloads({ ...file, sourceUrl: source, mimeType });
      // A result that isn't saved is handled like an error: the photo is read and saved as a blob
      // below.
      if (saved.saved) return saved;
    } catch (error) {
      // Without this, a person who cancelled would have the same photo saved by the second way.
      if (isNativeFileSaveCancelled(error)) throw error;
    }
  }
  const blob = await readPhoto(source, mimeType);
  return saveBlobFileToDownloads({ ...file, blob, mimeType: blob.type || mimeType });
}

async function readPhoto(source: string, mimeType: string): Promise<Blob> {
  if (isWebAddress(source)) return fetchFile(source);
  // The type in a data URL goes before the given one. It ends at the first semicolon or comma, so
  // "data:image/png;base64,AA" gives "image/png".
  const [, ownType = mimeType] = /^data:([^;,]+)/i.exec(source) ?? [];
  const photo = readBase64AsBlob(source, ownType);
  // Unreadable and empty photos both throw, so that they count as failed and no empty file is
  // saved.
  if (!photo?.size) throw new Error("inventory-product-photo-empty");
  return photo;
}

/**
 * Types other than PNG and WebP get "jpg", an empty type included.
 */
const getExtension = (type: string) => (/^image\/(png|webp)$/.exec(type) ?? [])[1] ?? "jpg";

type StoreNames = Pick<PhotoDownloadShell, "storeName" | "storeId" | "restaurantMode">;

/**
 * Builds the name of a photo's file. The file type follows from the address, or from the photo itself if it is stored
 * in the record.
 */
export function nameProductPhoto(
  { name, id }: Pick<InventoryProduct, "name" | "id">,
  source: string,
  position: number,
  { storeName, storeId, restaurantMode }: StoreNames,
): Required<DownloadedPhoto> {
  const store = slugifyStoreName(firstText(storeName, storeId, restaurantMode ? "restaurante" : "tienda"));
  const product = slugifyStoreName(firstText(name, id, restaurantMode ? "plato" : "producto"));
  const [, ending = ""] = /^(?:data:image\/|.*\.)([a-z\d]{2,5})(?:;.*)?$/is.exec(source.replace(/[?#].*$/s, "")) ?? [];
  const extension = getExtension(`image/${ending.toLowerCase()}`);
  // The file ending is "jpg", but the registered type is "image/jpeg".
  const mimeType = `image/${extension.replace("jpg", "jpeg")}`;
  return {
    source,
    mimeType,
    filename: `quorvi-${store}-${product}-foto-${String(position).padStart(2, "0")}.${extension}`,
  };
}

/** Safari drops a download that the next one follows at once. */
const BETWEEN_DOWNLOADS_MS = 500;

/**
 * Saves all photos of a product, one after the other. If one fails, the others are still saved. If the person cancels,
 * the rest is skipped.
 */
export async function downloadProductPhotos(product: InventoryProduct, shell: PhotoDownloadShell): Promise<void> {
  const { restaurantMode, showNotification } = shell;
  const ofProduct = restaurantMode ? "plato o bebida" : "producto";
  // Blank entries are dropped before counting, so the numbers in the file names have no gaps for
  // them.
  const photos = listPhotos(product)
    .map((photo) => photo.trim())
    .filter(Boolean);
  if (photos.length === 0) {
    showNotification(`Este ${ofProduct} no tiene fotos para descargar.`, "error");
    return;
  }
  let savedCount = 0;
  for (const [index, source] of photos.entries()) {
    try {
      const photo = nameProductPhoto(product, source, index + 1, shell);
      const { saved, browserDownload } = await downloadProductPhoto(photo, shell);
      if (saved) savedCount++;
      const isLast = index === photos.length - 1;
      // Waits only if the browser itself downloads the file, and not after the last photo.
      if (browserDownload && !isLast) await new Promise((resolve) => setTimeout(resolve, BETWEEN_DOWNLOADS_MS));
    } catch (error) {
      if (isNativeFileSaveCancelled(error)) {
        showNotification("Descarga cancelada.", "info");
        // Photos saved before the cancellation stay saved, but no count of them is shown.
        return;
      }
      console.warn("A product's photo was not saved:", error);
    }
  }
  // Counts photos that threw as well as those reported as not saved. Of three photos with one
  // error, two are saved and one failed.
  const failedCount = photos.length - savedCount;
  if (savedCount === 0) showNotification(`No se pudieron descargar las fotos del ${ofProduct}.`, "error");
  else if (failedCount === 0) showNotification(`Fotos descargadas (${savedCount}).`);
  else showNotification(`Fotos descargadas (${savedCount}). ${failedCount} no se pudo descargar.`);
}
