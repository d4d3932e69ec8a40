import { uploadStoreMediaValue, uploadStoreMediaValues } from "../../core/backend/storeMedia";
import { confirmStoreMediaOwner, type StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { type Fields, isRecord } from "../../core/rules/cloudValues";
import { hasSameContent } from "../../core/rules/fingerprint";
import { isStoreMediaDataUrl } from "../../core/rules/inlineImages";
import { asArray, toText } from "../../core/rules/text";
import { getAboutBlocksImageUrls, replaceAboutBlocksImageUrls } from "../about/aboutBlocks";
import { type CatalogPictureValues, catalogPictureSettings } from "../settings/catalogPictureSettings";
import { uploadWatermarkLayerImages } from "../watermark/uploadWatermarkLayerImages";

/** All pictures of a store that buyers see, except those of its products. */
interface StorePictures extends CatalogPictureValues {
  customLogo: string;
  customLogoAsset: Fields | null;
}

interface UploadedStoreMedia {
  /** The store with the patch applied. */
  store: StoreRecord;
  /** The changes that still have to be saved on the store's record. */
  patch: Partial<StoreRecord>;
  changed: boolean;
}

/**
 * Uploads the pictures that are stored as text in the store's record, because a published catalog only contains their
 * addresses. The caller saves the patch. Rejects with a code of `getStoreMediaUploadErrorMessage`.
 */
export async function uploadStoreCatalogMedia(store: StoreRecord): Promise<UploadedStoreMedia> {
  const held: StorePictures = {
    ...catalogPictureSettings.read(store),
    customLogo: toText(store.customLogo),
    customLogoAsset: isRecord(store.customLogoAsset) ? store.customLogoAsset : null,
  };
  const sent = hasUnsentPictures(held)
    ? { ...held, ...(await uploadStorePictures(held, await confirmStoreMediaOwner(store.id))) }
    : held;
  const patch = listChanges(store, held, sent);
  return { store: { ...store, ...patch }, patch, changed: Object.keys(patch).length > 0 };
}

function listChanges(store: StoreRecord, held: StorePictures, sent: StorePictures): Partial<StoreRecord> {
  const { catalogCategories, catalogWatermark, ...about } = catalogPictureSettings.write(sent, store);
  const { customLogo, customLogoAsset } = sent;
  return {
    ...(customLogo !== held.customLogo && { customLogo, customLogoAsset }),
    // The blocks of older records get their ids here, by which the editor and the buyers' page distinguish them.
    ...(!hasSameContent(asArray(store.catalogAboutBlocks), sent.catalogAboutBlocks) && about),
    ...(!hasSameContent(held.catalogCategories, sent.catalogCategories) && { catalogCategories }),
    ...(!hasSameContent(held.catalogWatermark, sent.catalogWatermark) && { catalogWatermark }),
  };
}

export function hasUnsentPictures(pictures: StorePictures): boolean {
  const { customLogo, catalogAboutBlocks, catalogCategories, catalogWatermark } = pictures;
  const others = [...catalogCategories, ...catalogWatermark.layers].map(({ imageUrl }) => imageUrl);
  return [customLogo, ...getAboutBlocksImageUrls(catalogAboutBlocks), ...others].some(isStoreMediaDataUrl);
}

type Step = (pictures: StorePictures, owner: StoreMediaOwnerContext) => Promise<Partial<StorePictures>>;

/** Uploads the pictures. Returns the settings with the addresses in place of the pictures. */
export async function uploadStorePictures(
  pictures: StorePictures,
  owner: StoreMediaOwnerContext,
): Promise<Partial<StorePictures>> {
  let sent: Partial<StorePictures> = {};
  for (const send of steps) sent = { ...sent, ...(await send(pictures, owner)) };
  return sent;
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

const steps: readonly Step[] = [sendLogo, sendAboutPhotos, sendCategoryCovers, sendWatermark];
