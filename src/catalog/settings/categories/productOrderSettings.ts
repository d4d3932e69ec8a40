import { toFields } from "../../../core/rules/cloudValues";
import type { SettingsGroup } from "../../../store-settings/settingsGroup";
import { normalizeCatalogProductOrder } from "../../publicProducts";

export interface ProductOrderValues {
  /** By their keys. What isn't among them follows. */
  catalogProductOrder: string[];
}

export const productOrderSettings: SettingsGroup<ProductOrderValues> = {
  read: (store) => {
    // Where older records have it. Buyers see it, so it mustn't be lost with the first save.
    const stored = store.catalogProductOrder ?? toFields(store.settings).catalogProductOrder;
    return { catalogProductOrder: normalizeCatalogProductOrder(stored) };
  },
  write: ({ catalogProductOrder }) => ({ catalogProductOrder }),
};
