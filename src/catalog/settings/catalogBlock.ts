import type { IdentityValues } from "../../store-settings/identitySettings";
import type { MoneyValues } from "../../store-settings/moneySettings";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import type { CatalogSettings } from "./catalogSettings";

/** The catalog's own settings, together with those of the store that its section shows. */
export interface CatalogSectionValues extends CatalogSettings, IdentityValues, MoneyValues {
  /** True when the store has a catalog for buyers. */
  catalogEnabled: boolean;
  /** The store's logo, which can also be used as the watermark. */
  customLogo: string;
}

/** The part of the section with the contacts, for links that lead people there to enter the store's number. */
export const CONTACTS_PART = "whatsapp";

/** The properties of each block in the catalog's settings. */
export interface CatalogBlockProps extends SettingsSectionProps<CatalogSectionValues> {
  /**
   * Opens the window for the catalog's first view and its categories. With "order", the order of the products is shown
   * at once.
   */
  openCategoryView: (part?: "order") => void;
}
