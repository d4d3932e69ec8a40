import { encodeWithin } from "../../inventory/media/compressPhoto";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";

const LONGEST_SIDE_PX = 960;
const QUALITY = 0.86;

/**
 * Scales a product's photo down to the size that an import and its PDF show. Returns undefined when the device can't
 * encode it.
 */
export async function encodeImportPhoto(photo: Blob, maxBytes: number): Promise<Blob | undefined> {
  const picture = await readScaledPhoto(photo, LONGEST_SIDE_PX);
  const limits = { sides: [LONGEST_SIDE_PX], qualities: [QUALITY], types: ["image/jpeg"], maxBytes };
  const encoded = await encodeWithin(picture, limits).finally(() => picture.close());
  return encoded?.picture;
}
