import { isDeviceOnline } from "../../../core/native/deviceNetwork";
import { readScaledPhoto } from "../../../ui/images/scaledPhoto";
import { readCachedInventoryMedia } from "../../media/mediaCache";
import { getInventoryMediaDescriptor, type PhotographedProduct } from "../../media/mediaDescriptor";
import { readCachedImageObjectUrl } from "../../media/requestCache";

/** Large enough for the sharpest photo that can be saved, even if only its middle is kept. */
const LONGEST_SIDE = 2_560;

interface NextPhoto {
  /** Missing if no file contains a picture. */
  photo?: ImageBitmap;
  waiting: File[];
  /** The number of skipped files, which contain no picture. */
  skippedCount: number;
}

/**
 * Opens the next file with a picture. Photos are adjusted one after the other, and each is only read when its turn
 * comes, because a phone doesn't have enough memory for all.
 */
export async function openNextPhoto(files: readonly File[]): Promise<NextPhoto> {
  for (const [index, file] of files.entries()) {
    const photo = await readScaledPhoto(file, LONGEST_SIDE).catch(() => undefined);
    if (photo) return { photo, waiting: files.slice(index + 1), skippedCount: index };
  }
  return { waiting: [], skippedCount: files.length };
}

/**
 * Finds a photo that a product already has. Without a network it is the device's copy, in the best quality that there
 * is.
 */
export async function findAdjustablePhoto(photo: string, index: number, product: PhotographedProduct = {}) {
  const stored = getInventoryMediaDescriptor(product, index, photo);
  if (!stored || isDeviceOnline()) return photo;
  return (await readCachedImageObjectUrl(photo)) || (await readCachedInventoryMedia(stored, "detail")) || photo;
}
