import { readScaledPhoto } from "../../ui/images/scaledPhoto";
import { type EncodedPicture, encodeWithin } from "./compressPhoto";
import { THUMBNAIL_TARGET_BYTES } from "./mediaFiles";

const LONGEST_SIDE = 640;
const QUALITIES = [0.84, 0.78, 0.72, 0.66, 0.6, 0.54, 0.48, 0.42];

/**
 * Makes a picture that is small enough for a list of hundreds on a phone. Fails if the browser can't read or draw the
 * photo.
 */
export async function buildInventoryThumbnail(photo: Blob): Promise<EncodedPicture | null> {
  const source = await readScaledPhoto(photo, LONGEST_SIDE);
  const limits = {
    sides: [LONGEST_SIDE],
    qualities: QUALITIES,
    types: ["image/webp", "image/jpeg"],
    maxBytes: THUMBNAIL_TARGET_BYTES,
  };
  const thumbnail = await encodeWithin(source, limits);
  source.close();
  return thumbnail;
}
