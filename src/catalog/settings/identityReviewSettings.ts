import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { toText } from "../../core/rules/text";
import type { SettingsGroup } from "../../store-settings/settingsGroup";

/**
 * The photos by which the owner of a blocked catalog proves their identity. `target` is the name for the picture
 * editor, and `field` and `key` say where each photo is stored.
 */
export const identityPhotos = [
  { label: "Cedula frontal", target: "verificationFront", field: "catalogVerificationFront", key: "front" },
  { label: "Cedula respaldo", target: "verificationBack", field: "catalogVerificationBack", key: "back" },
  { label: "Foto con cedula", target: "verificationSelfie", field: "catalogVerificationSelfie", key: "selfie" },
] as const;

type IdentityPhotoField = (typeof identityPhotos)[number]["field"];

/** The state of the review. Quorvi's staff block a catalog, and open it again when they know its owner. */
export interface IdentityReviewValues extends Record<IdentityPhotoField, string> {
  /** The uploaded photos. Their own fields are empty, because they can't be opened by an address. */
  catalogVerificationAssets: Fields;
  catalogVerificationStatus: string;
  /** The message to the owner about the decision. */
  catalogVerificationDecisionMessage: string;
  catalogStatus: string;
  catalogAccessBlocked: boolean;
  catalogIdentityRequired: boolean;
}

export const identityReviewSettings: SettingsGroup<IdentityReviewValues> = {
  read: (store) => {
    const { catalogStatus } = store;
    const catalogAccessBlocked = isCatalogBlocked(toFields(store));
    return {
      catalogVerificationFront: toText(store.catalogVerificationFront),
      catalogVerificationBack: toText(store.catalogVerificationBack),
      catalogVerificationSelfie: toText(store.catalogVerificationSelfie),
      catalogVerificationAssets: toFields(store.catalogVerificationAssets),
      catalogVerificationStatus: toText(store.catalogVerificationStatus) || "not_submitted",
      catalogVerificationDecisionMessage: toText(store.catalogVerificationDecisionMessage),
      catalogStatus: toText(catalogStatus) || (catalogAccessBlocked ? "blocked" : "ready"),
      catalogAccessBlocked,
      catalogIdentityRequired: Boolean(store.catalogIdentityRequired),
    };
  },

  write(values, store) {
    const isBlocked = isCatalogBlocked(values);
    const hasAllPhotos = hasAllIdentityPhotos(values);
    const photos = identityPhotos.map(({ field, key }) => [field, isSent(values, key) ? "" : values[field]]);
    return {
      ...values,
      ...Object.fromEntries(photos),
      ...(isBlocked && { catalogEnabled: false }),
      catalogStatus: isBlocked ? "blocked" : "ready",
      catalogAccessBlocked: isBlocked,
      catalogIdentityRequired: isBlocked,
      catalogVerificationStatus: decideReviewStatus(values.catalogVerificationStatus, isBlocked, hasAllPhotos),
      catalogVerificationUpdatedAt: hasAllPhotos
        ? new Date().toISOString()
        : toText(store.catalogVerificationUpdatedAt),
    };
  },
};

/** Returns the changes for a new photo. The catalog stays closed until somebody has checked all three. */
export function addIdentityPhoto(
  values: Partial<IdentityReviewValues>,
  field: IdentityPhotoField,
  dataUrl: string,
): Partial<IdentityReviewValues> {
  const hasAllPhotos = hasAllIdentityPhotos({ ...values, [field]: dataUrl });
  return {
    [field]: dataUrl,
    catalogVerificationStatus: hasAllPhotos ? "pending_review" : "identity_required",
    catalogIdentityRequired: true,
    catalogAccessBlocked: true,
    catalogStatus: "blocked",
  };
}

const hasAllIdentityPhotos = (values: Partial<IdentityReviewValues>) =>
  identityPhotos.every(({ field, key }) => values[field] || isSent(values, key));

const isSent = ({ catalogVerificationAssets }: Partial<IdentityReviewValues>, key: string) =>
  Boolean(toFields(catalogVerificationAssets?.[key]).path);

function decideReviewStatus(status: string, isBlocked: boolean, hasAllPhotos: boolean): string {
  if (!isBlocked) return status === "approved" ? status : "not_required";
  // The status stays until another photo is chosen, because nobody would review the rejected ones again.
  if (status === "rejected") return status;
  if (hasAllPhotos) return "pending_review";
  return status === "approved" ? status : "identity_required";
}
