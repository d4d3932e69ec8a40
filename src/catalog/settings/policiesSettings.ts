import type { SettingsGroup } from "../../admin/settings/settingsGroup";
import { type CatalogPolicies, normalizeCatalogPolicies } from "../catalogPolicies";

export interface PoliciesValues {
  /** The page about warranty and returns. */
  catalogPolicies: CatalogPolicies;
}

export const policiesSettings: SettingsGroup<PoliciesValues> = {
  read: (store) => ({ catalogPolicies: normalizeCatalogPolicies(store) }),
  write: ({ catalogPolicies }) => ({ catalogPolicies: normalizeCatalogPolicies(catalogPolicies) }),
};
