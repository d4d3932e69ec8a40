import { uploadStoreMediaValue } from "../../core/backend/storeMedia";
import { confirmStoreMediaOwner } from "../../core/backend/storeOwnership";
import { isStoreMediaDataUrl } from "../../core/rules/inlineImages";
import type { TeamProfile } from "../../core/rules/profiles";

/**
 * Uploads a new photo and returns the fields for the profile's record. A photo that is already in the cloud stays where
 * it is.
 */
export async function uploadProfilePhoto(
  photo: string,
  { id: ownerId, storeId }: Pick<TeamProfile, "id" | "storeId">,
): Promise<Pick<TeamProfile, "photo" | "photoAsset">> {
  if (!isStoreMediaDataUrl(photo)) return { photo };
  const place = await confirmStoreMediaOwner(storeId);
  const { value, asset } = await uploadStoreMediaValue({ ...place, value: photo, kind: "profile", ownerId });
  return { photo: value, ...(asset && { photoAsset: asset }) };
}
