import { getAboutBlocksImageUrls, replaceAboutBlocksImageUrls } from "../../catalog/about/aboutBlocks";
import { identityPhotos } from "../../catalog/settings/identityReviewSettings";
import { uploadWatermarkLayerImages } from "../../catalog/watermark/uploadWatermarkLayerImages";
import { uploadStoreMediaValue, uploadStoreMediaValues } from "../../core/backend/storeMedia";
import { confirmStoreMediaOwner, type StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import { isStoreMediaDataUrl } from "../../core/rules/inlineImages";
import type { StoreSettingsForm } from "./storeSettingsForm";

type Step = (form: StoreSettingsForm, owner: StoreMediaOwnerContext) => Promise<Partial<StoreSettingsForm>>;

/**
 * Sends the pictures that lie in the form as text to the cloud. The answer names them by their address instead, and the
 * photos that prove who the owner is by their place alone.
 */
export async function uploadStoreSettingsMedia(form: StoreSettingsForm, storeId: string): Promise<StoreSettingsForm> {
  if (!listPictures(form).some(isStoreMediaDataUrl)) return form;
  const owner = await confirmStoreMediaOwner(storeId);
  let sent = form;
  for (const send of steps) sent = { ...sent, ...(await send(sent, owner)) };
  return sent;
}

function listPictures(form: StoreSettingsForm): string[] {
  return [
    form.customLogo,
    ...getAboutBlocksImageUrls(form.catalogAboutBlocks),
    ...[...form.catalogCategories, ...form.catalogWatermark.layers].map(({ imageUrl }) => imageUrl),
    ...identityPhotos.map(({ field }) => form[field]),
  ];
}

const sendLogo: Step = async ({ customLogo }, owner) => {
  const { value, asset } = await uploadStoreMediaValue({ ...owner, value: customLogo, kind: "logo" });
  return asset ? { customLogo: value, customLogoAsset: { ...asset } } : {};
};

const sendAboutPhotos: Step = async ({ catalogAboutBlocks, catalogAboutPhotoAssets }, owner) => {
  const photos = [...new Set(getAboutBlocksImageUrls(catalogAboutBlocks))];
  const list = { ...owner, kind: "about", ownerPrefix: "about", existingAssets: catalogAboutPhotoAssets } as const;
  const { values, assets } = await uploadStoreMediaValues({ ...list, values: photos });
  const addresses = new Map(photos.map((photo, index) => [photo, values[index] ?? photo]));
  return {
    catalogAboutBlocks: replaceAboutBlocksImageUrls(catalogAboutBlocks, addresses),
    catalogAboutPhotoAssets: assets,
  };
};

const sendCategoryCovers: Step = async ({ catalogCategories }, owner) => {
  const sent = [];
  for (const [index, category] of catalogCategories.entries()) {
    const place = { ...owner, kind: "category", ownerId: category.id, index } as const;
    const { value, asset } = await uploadStoreMediaValue({ ...place, value: category.imageUrl });
    sent.push(asset ? { ...category, imageUrl: value, imageAsset: { ...asset } } : category);
  }
  return { catalogCategories: sent };
};

const sendWatermark: Step = async ({ catalogWatermark }, owner) => ({
  catalogWatermark: await uploadWatermarkLayerImages(catalogWatermark, owner),
});

const sendIdentityPhotos: Step = async (form, owner) => {
  const sent: Partial<StoreSettingsForm> = {};
  const assets = { ...form.catalogVerificationAssets };
  for (const { field, key } of identityPhotos) {
    const place = { ...owner, kind: `verification-${key}`, ownerId: key } as const;
    const { value, asset } = await uploadStoreMediaValue({ ...place, value: form[field] });
    if (asset) assets[key] = asset;
    sent[field] = value;
  }
  return { ...sent, catalogVerificationAssets: assets };
};

const steps: readonly Step[] = [sendLogo, sendAboutPhotos, sendCategoryCovers, sendWatermark, sendIdentityPhotos];
