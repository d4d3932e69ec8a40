import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { readPictureDataUrl } from "../../core/backend/storeMedia";
import type { StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import type { InventoryMediaRef } from "../../goods/model/productRecord";
import { compressInventoryImage } from "./compressPhoto";
import { COMPONENT_IMAGE_MAX_BYTES, type PhotoPlace, PRODUCT_IMAGE_MAX_BYTES, storeMediaFile } from "./mediaFiles";
import { buildInventoryThumbnail } from "./thumbnail";

/**
 * As long as the SDK itself tries. On a weak signal a photo takes minutes: cut off sooner, it would begin anew each time, and
 * its product would never leave the device.
 */
const UPLOAD_LIMIT_MS = 600_000;

/** Uploads a photo that is stored as text in a product, and a small copy for lists. Both get permanent addresses. */
export async function uploadInventoryDataImage(
  dataUrl: string,
  place: PhotoPlace,
  owner: StoreMediaOwnerContext,
): Promise<InventoryMediaRef> {
  const maxBytes = place.scope === "component" ? COMPONENT_IMAGE_MAX_BYTES : PRODUCT_IMAGE_MAX_BYTES;
  const photo = await decodeInventoryDataUrl(dataUrl, maxBytes);
  const send = (file: Blob, prefix: "img" | "thumb") =>
    awaitCloudWrite(() => storeMediaFile(file, prefix, place, owner), UPLOAD_LIMIT_MS);
  const stored = await send(photo, "img");
  // Without a small copy, lists show the photo itself.
  const thumbnail = await buildInventoryThumbnail(photo).catch(() => null);
  const storedThumbnail = thumbnail && (await send(thumbnail.picture, "thumb").catch(() => null));
  const { scope, ownerId, index } = place;
  return {
    ...stored,
    thumbPath: storedThumbnail?.path ?? "",
    thumbUrl: storedThumbnail?.url ?? "",
    thumbContentType: thumbnail?.picture.type ?? "",
    thumbSize: thumbnail?.picture.size ?? 0,
    thumbWidth: thumbnail?.width ?? 0,
    thumbHeight: thumbnail?.height ?? 0,
    scope,
    ownerId,
    index,
  };
}

/** Returns the photo as it was chosen, or a lighter version if it is too heavy. */
export async function decodeInventoryDataUrl(dataUrl: string, maxBytes = PRODUCT_IMAGE_MAX_BYTES): Promise<Blob> {
  const chosen = readPictureDataUrl(dataUrl);
  if (chosen === undefined) throw new Error("inventory-media-invalid-data-url");
  if (!chosen?.size) throw new Error("inventory-media-empty-image");
  const photo = await compressInventoryImage(chosen, maxBytes);
  if (photo.size > maxBytes) throw new Error("inventory-media-image-too-large");
  return photo;
}
