import type { CategoryValues } from "../../catalog/settings/categorySettings";
import { type IdentityReviewValues, identityPhotos } from "../../catalog/settings/identityReviewSettings";
import { type StoreMediaAsset, uploadStoreMediaValue } from "../../core/backend/storeMedia";
import { confirmStoreMediaOwner, type StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import type { Fields } from "../../core/rules/cloudValues";
import { isStoreMediaDataUrl } from "../../core/rules/inlineImages";

/** What can hold a picture among a store's settings. */
export interface SettingsPictures extends CategoryValues, IdentityReviewValues {
  customLogo?: string;
  customLogoAsset?: Fields | StoreMediaAsset | null;
}

type Step = (pictures: SettingsPictures, owner: StoreMediaOwnerContext) => Promise<Partial<SettingsPictures>>;

/**
 * Sends the pictures that lie in the settings as text to the cloud. The answer names them by their address instead, and the
 * photos that prove who the owner is by their place alone.
 */
export async function uploadStoreSettingsMedia<Settings extends SettingsPictures>(
  settings: Settings,
  storeId: string,
): Promise<Settings> {
  if (!listPictures(settings).some(isStoreMediaDataUrl)) return settings;
  const owner = await confirmStoreMediaOwner(storeId);
  let sent = settings;
  for (const send of steps) sent = { ...sent, ...(await send(sent, owner)) };
  return sent;
}

function listPictures(settings: SettingsPictures): unknown[] {
  return [
    settings.customLogo,
    ...settings.catalogCategories.map(({ imageUrl }) => imageUrl),
    ...identityPhotos.map(({ field }) => settings[field]),
  ];
}

const sendLogo: Step = async ({ customLogo }, owner) => {
  const { value, asset } = await uploadStoreMediaValue({ ...owner, value: customLogo, kind: "logo" });
  return asset ? { customLogo: value, customLogoAsset: asset } : {};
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

const sendIdentityPhotos: Step = async (settings, owner) => {
  const sent: Partial<IdentityReviewValues> = {};
  const assets = { ...settings.catalogVerificationAssets };
  for (const { field, key } of identityPhotos) {
    const place = { ...owner, kind: `verification-${key}`, ownerId: key } as const;
    const { value, asset } = await uploadStoreMediaValue({ ...place, value: settings[field] });
    if (asset) assets[key] = asset;
    sent[field] = value;
  }
  return { ...sent, catalogVerificationAssets: assets };
};

const steps: readonly Step[] = [sendLogo, sendCategoryCovers, sendIdentityPhotos];
