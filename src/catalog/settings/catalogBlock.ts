import type { StoreSettingsForm } from "../../admin/settings/storeSettingsForm";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";

/** What each block of the catalog's settings gets. */
export interface CatalogBlockProps extends SettingsSectionProps<StoreSettingsForm> {
  /** How the catalog opens, and its categories; with "order" the order of its products shows at once. */
  openCategoryView: (part?: "order") => void;
}
