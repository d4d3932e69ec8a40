import { readSwitches, type SettingsGroup } from "../../store-settings/settingsGroup";

export interface CategoryViewValues {
  /** True when buyers first see the categories instead of the products. */
  catalogShowCategoriesFirst: boolean;
  /** True when products without a category are shown beside the categories. */
  catalogShowUncategorized: boolean;
}

export const categoryViewSettings: SettingsGroup<CategoryViewValues> = {
  read: (store) => readSwitches(store, { catalogShowCategoriesFirst: false, catalogShowUncategorized: true }),
  write: (values) => ({ ...values }),
};
