import { readSwitches, type SettingsGroup } from "../../store-settings/settingsGroup";

export interface CategoryViewValues {
  /** Buyers see the categories first, and not the products. */
  catalogShowCategoriesFirst: boolean;
  /** Products that are in none show beside the categories. */
  catalogShowUncategorized: boolean;
}

export const categoryViewSettings: SettingsGroup<CategoryViewValues> = {
  read: (store) => readSwitches(store, { catalogShowCategoriesFirst: false, catalogShowUncategorized: true }),
  write: (values) => ({ ...values }),
};
