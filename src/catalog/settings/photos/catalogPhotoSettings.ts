/*
 * Turns a store's record into the form values for the shape of its photos and the offline storage
 * limit, and those values back into fields to store. Reading normalizes whatever the record holds,
 * while writing only copies the form's values.
 */
import type { SettingsGroup } from "../../../store-settings/settingsGroup";
import type { PhotoAspectRatio } from "../../../ui/images/logoFrame";
import { normalizePhotoAspectRatio } from "../../displayStyle";
import { resolveCatalogOfflineStorageLimit } from "../../offlineStorageLimit";

/** The shape of the photos, and how many of them buyers' devices store. */
export interface CatalogPhotoValues {
  catalogPhotoAspectRatio: PhotoAspectRatio;
  catalogOfflineStorageUnlimited: boolean;
  catalogOfflineStorageLimitGb: number;
}

export const catalogPhotoSettings: SettingsGroup<CatalogPhotoValues> = {
  read(store) {
    // Both storage fields come from one reading of the record, so the switch and the number belong
    // together.
    const { unlimited, limitGb } = resolveCatalogOfflineStorageLimit(store);
    return {
      catalogPhotoAspectRatio: normalizePhotoAspectRatio(store.catalogPhotoAspectRatio),
      catalogOfflineStorageUnlimited: unlimited,
      catalogOfflineStorageLimitGb: limitGb,
    };
  },
  write: (values) => ({ ...values }),
};
