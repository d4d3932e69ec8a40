import type { IdentityValues } from "../../store-settings/identitySettings";
import type { MoneyValues } from "../../store-settings/moneySettings";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import type { CatalogSettings } from "./catalogSettings";

/** The catalog's own settings, and those of the store that its section shows. */
export interface CatalogSectionValues extends CatalogSettings, IdentityValues, MoneyValues {
  /** The store has a catalog for buyers. */
  catalogEnabled: boolean;
  /** The store's logo, which can be the mark on its photos. */
  customLogo: string;
}

/** Of the section, for whoever is sent there to give the store's number. */
export const CONTACTS_PART = "whatsapp";

/** What each block of the catalog's settings gets. */
export interface CatalogBlockProps extends SettingsSectionProps<CatalogSectionValues> {
  /** How the catalog opens, and its categories; with "order" the order of its products shows at once. */
  openCategoryView: (part?: "order") => void;
}
