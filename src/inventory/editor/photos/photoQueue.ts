import { isDeviceOnline } from "../../../core/native/deviceNetwork";
import { readScaledPhoto } from "../../../ui/images/scaledPhoto";
import { readCachedInventoryMedia } from "../../media/mediaCache";
import { getInventoryMediaDescriptor, type PhotographedProduct } from "../../media/mediaDescriptor";
import { readCachedImageObjectUrl } from "../../media/requestCache";

/** As sharp as a saved photo gets, also where only its middle is kept. */
const LONGEST_SIDE = 2_560;

interface NextPhoto {
  /** None when no file holds a picture. */
  photo?: ImageBitmap;
  waiting: File[];
  /** Files before it that hold none. */
  skippedCount: number;
}

/** Photos are adjusted one after the other, and each is read when its turn comes: a phone hasn't the memory for all. */
export async function openNextPhoto(files: readonly File[]): Promise<NextPhoto> {
  for (const [index, file] of files.entries()) {
    const photo = await readScaledPhoto(file, LONGEST_SIDE).catch(() => undefined);
    if (photo) return { photo, waiting: files.slice(index + 1), skippedCount: index };
  }
  return { waiting: [], skippedCount: files.length };
}

/** A photo that a product has already. Without a network it is the device's copy, as sharp as there is one. */
export async function findAdjustablePhoto(photo: string, index: number, product: PhotographedProduct = {}) {
  const stored = getInventoryMediaDescriptor(product, index, photo);
  if (!stored || isDeviceOnline()) return photo;
  return (await readCachedImageObjectUrl(photo)) || (await readCachedInventoryMedia(stored, "detail")) || photo;
}
