import type { IdentityValues } from "../../store-settings/identitySettings";
import { type BusinessCapabilities, buildBusinessProfilePatch } from "../businessProfile/businessCapabilities";
import type { ModuleValues } from "../settings/fields/moduleSettings";
import type { TeamValues } from "../settings/fields/teamSettings";

export type BusinessValues = IdentityValues & ModuleValues & TeamValues;

export interface BusinessChoice {
  businessType: string;
  capabilities: BusinessCapabilities;
}

/** Returns the changes of the settings for this kind of business. Throws for a kind that isn't available yet. */
export function chooseBusinessOptions(values: BusinessValues, choice: BusinessChoice): Partial<BusinessValues> {
  const { restaurant } = values;
  const options = {
    // A restaurant that becomes a shop keeps its tables, but its restaurant mode ends at once.
    ...(restaurant.enabled === true && { restaurant: { ...restaurant, enabled: false } }),
    ...buildBusinessProfilePatch({ ...choice, store: { ...values } }),
  };
  return Object.fromEntries(Object.entries(options).filter(([name]) => name in values));
}
