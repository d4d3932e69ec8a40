/*
 * Joins the settings of the catalog's separate groups into one type and one ordered list. Each
 * group reads its own fields from the store's record and turns them back into fields to save, so
 * the groups can be changed apart from each other. A new group belongs in both the interface and
 * the list.
 */
import type { SettingsGroup } from "../../store-settings/settingsGroup";
import { type CatalogContactValues, catalogContactSettings } from "./catalogContactSettings";
import { type CatalogNetworkValues, catalogNetworkSettings } from "./catalogNetworkSettings";
import { type CatalogPictureValues, catalogPictureSettings } from "./catalogPictureSettings";
import { type CatalogStyleValues, catalogStyleSettings } from "./catalogStyleSettings";
import { type CatalogWholesaleValues, catalogWholesaleSettings } from "./catalogWholesaleSettings";
import { type ProductOrderValues, productOrderSettings } from "./categories/productOrderSettings";
import { type CategoryViewValues, categoryViewSettings } from "./categoryViewSettings";
import { type IdentityReviewValues, identityReviewSettings } from "./identityReviewSettings";
import { type OnlineStoreValues, onlineStoreSettings } from "./onlineStore/onlineStoreSettings";
import { type CatalogPhotoValues, catalogPhotoSettings } from "./photos/catalogPhotoSettings";
import { type PoliciesValues, policiesSettings } from "./policiesSettings";

/** All settings that decide what buyers see. */
export interface CatalogSettings
  extends CatalogPictureValues,
    CatalogPhotoValues,
    ProductOrderValues,
    CategoryViewValues,
    CatalogContactValues,
    CatalogStyleValues,
    CatalogNetworkValues,
    PoliciesValues,
    IdentityReviewValues,
    CatalogWholesaleValues,
    OnlineStoreValues {}

/**
 * Each group covers only a part of the settings, hence `Partial`. For the same reason the compiler
 * doesn't notice when a group of the interface is absent from this list.
 */
export const catalogSettingsGroups: readonly SettingsGroup<Partial<CatalogSettings>>[] = [
  catalogPictureSettings,
  catalogPhotoSettings,
  productOrderSettings,
  categoryViewSettings,
  catalogContactSettings,
  catalogStyleSettings,
  catalogNetworkSettings,
  policiesSettings,
  identityReviewSettings,
  // This group comes after the identity review, which may have closed the catalog: a closed one has no wholesale
  // catalog.
  catalogWholesaleSettings,
  onlineStoreSettings,
];
