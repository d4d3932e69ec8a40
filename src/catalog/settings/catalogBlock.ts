import type { IdentityValues } from "../../store-settings/identitySettings";
import type { MoneyValues } from "../../store-settings/moneySettings";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import type { CatalogContactValues } from "./catalogContactSettings";
import type { CatalogNetworkValues } from "./catalogNetworkSettings";
import type { CatalogPictureValues } from "./catalogPictureSettings";
import type { CatalogStyleValues } from "./catalogStyleSettings";
import type { CatalogWholesaleValues } from "./catalogWholesaleSettings";
import type { ProductOrderValues } from "./categories/productOrderSettings";
import type { CategoryViewValues } from "./categoryViewSettings";
import type { IdentityReviewValues } from "./identityReviewSettings";
import type { OnlineStoreValues } from "./onlineStore/onlineStoreSettings";
import type { CatalogPhotoValues } from "./photos/catalogPhotoSettings";
import type { PoliciesValues } from "./policiesSettings";

/** The settings that decide what buyers see, with what the store says of itself. */
export interface CatalogSettingsValues
  extends IdentityValues,
    MoneyValues,
    CatalogPictureValues,
    CatalogPhotoValues,
    ProductOrderValues,
    CategoryViewValues,
    CatalogContactValues,
    CatalogStyleValues,
    CatalogNetworkValues,
    PoliciesValues,
    IdentityReviewValues,
    CatalogWholesaleValues,
    OnlineStoreValues {
  /** The store has a catalog for buyers. */
  catalogEnabled: boolean;
  /** The store's logo, which can be the mark on its photos. */
  customLogo: string;
}

/** What each block of the catalog's settings gets. */
export interface CatalogBlockProps extends SettingsSectionProps<CatalogSettingsValues> {
  /** How the catalog opens, and its categories; with "order" the order of its products shows at once. */
  openCategoryView: (part?: "order") => void;
}
