import type { SettingsGroup } from "../../store-settings/settingsGroup";
import { type CatalogPolicies, MAX_POLICIES_CONTENT_LENGTH, normalizeCatalogPolicies } from "../catalogPolicies";

export interface PoliciesValues {
  /** The page about warranty and returns. */
  catalogPolicies: CatalogPolicies;
}

export const policiesSettings: SettingsGroup<PoliciesValues> = {
  read: (store) => ({ catalogPolicies: normalizeCatalogPolicies(store) }),
  write: ({ catalogPolicies }) => ({ catalogPolicies: normalizeCatalogPolicies(catalogPolicies) }),
};

/**
 * Returns true when the text is too long to publish the catalog. It is part of the catalog even while its page is off.
 */
export const areTooLongForBuyers = (form: PoliciesValues & { catalogEnabled: boolean }): boolean =>
  form.catalogEnabled && form.catalogPolicies.contentHtml.length > MAX_POLICIES_CONTENT_LENGTH;
