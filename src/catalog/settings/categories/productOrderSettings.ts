import { toFields } from "../../../core/rules/cloudValues";
import type { SettingsGroup } from "../../../store-settings/settingsGroup";
import { normalizeCatalogProductOrder } from "../../publicProducts";

export interface ProductOrderValues {
  /** The keys of the products in their order. Those that aren't listed come after them. */
  catalogProductOrder: string[];
}

export const productOrderSettings: SettingsGroup<ProductOrderValues> = {
  read: (store) => {
    // Older records have the order among their settings. Buyers see it, so it mustn't be lost with the first save.
    const stored = store.catalogProductOrder ?? toFields(store.settings).catalogProductOrder;
    return { catalogProductOrder: normalizeCatalogProductOrder(stored) };
  },
  write: ({ catalogProductOrder }) => ({ catalogProductOrder }),
};
