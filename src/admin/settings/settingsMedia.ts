/*
 * Replaces pictures that are still inside the settings form by uploaded ones, before the form is
 * written to the store's record. Catalog pictures and identity photos are sent in turn, and a
 * failed upload rejects the whole call, so the caller gets no half-converted form.
 */
import { hasUnsentPictures, uploadStorePictures } from "../../catalog/publish/storeCatalogMedia";
import { identityPhotos } from "../../catalog/settings/identityReviewSettings";
import { uploadStoreMediaValue } from "../../core/backend/storeMedia";
import { confirmStoreMediaOwner, type StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import { isStoreMediaDataUrl } from "../../core/rules/inlineImages";
import type { StoreSettingsForm } from "./storeSettingsForm";

/**
 * Uploads the pictures that the form contains as data URLs. Returns the form with their addresses instead. The photos
 * that prove the owner's identity get no address, only their path.
 */
export async function uploadStoreSettingsMedia(form: StoreSettingsForm, storeId: string): Promise<StoreSettingsForm> {
  const hasUnsent = hasUnsentPictures(form) || identityPhotos.some(({ field }) => isStoreMediaDataUrl(form[field]));
  if (!hasUnsent) return form;
  // Confirmed once and before the first upload. Both groups of pictures use the result.
  const owner = await confirmStoreMediaOwner(storeId);
  return { ...form, ...(await uploadStorePictures(form, owner)), ...(await sendIdentityPhotos(form, owner)) };
}

async function sendIdentityPhotos(
  form: StoreSettingsForm,
  owner: StoreMediaOwnerContext,
): Promise<Partial<StoreSettingsForm>> {
  const sent: Partial<StoreSettingsForm> = {};
  // A copy, so that the caller's form stays unchanged.
  const assets = { ...form.catalogVerificationAssets };
  for (const { field, key } of identityPhotos) {
    const place = { ...owner, kind: `verification-${key}`, ownerId: key } as const;
    const { value, asset } = await uploadStoreMediaValue({ ...place, value: form[field] });
    // Without a new asset, the one already known for this photo is kept.
    if (asset) assets[key] = asset;
    sent[field] = value;
  }
  return { ...sent, catalogVerificationAssets: assets };
}
