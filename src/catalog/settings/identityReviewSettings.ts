import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { toText } from "../../core/rules/text";
import type { SettingsGroup } from "../../store-settings/settingsGroup";

/** The photos by which the owner of a blocked catalog proves who it is: what the editor of pictures calls each, and where it is kept. */
export const identityPhotos = [
  { label: "Cedula frontal", target: "verificationFront", field: "catalogVerificationFront", key: "front" },
  { label: "Cedula respaldo", target: "verificationBack", field: "catalogVerificationBack", key: "back" },
  { label: "Foto con cedula", target: "verificationSelfie", field: "catalogVerificationSelfie", key: "selfie" },
] as const;

type IdentityPhotoField = (typeof identityPhotos)[number]["field"];

/** Quorvi's own people block a catalog, and open it again when they know its owner. */
export interface IdentityReviewValues extends Record<IdentityPhotoField, string> {
  /** Of the photos that were sent. Their fields are empty: nobody opens them by an address. */
  catalogVerificationAssets: Fields;
  catalogVerificationStatus: string;
  /** What the owner is told about the decision. */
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

/** What a new photo changes. The catalog stays closed until somebody has looked at all three. */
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
  // Until another photo is chosen, which asks anew: nobody would look at those that were refused a second time.
  if (status === "rejected") return status;
  if (hasAllPhotos) return "pending_review";
  return status === "approved" ? status : "identity_required";
}
