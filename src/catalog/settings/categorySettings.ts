import type { SettingsGroup } from "../../admin/settings/settingsGroup";
import { type CatalogCategory, normalizeCatalogCategories } from "../../inventory/model/catalogCategories";

/** What buyers find the products under, with a picture for each. */
export interface CategoryValues {
  catalogCategories: CatalogCategory[];
}

export const categorySettings: SettingsGroup<CategoryValues> = {
  read: (store) => ({ catalogCategories: normalizeCatalogCategories(store.catalogCategories) }),
  write: ({ catalogCategories }) => ({ catalogCategories: normalizeCatalogCategories(catalogCategories) }),
};
