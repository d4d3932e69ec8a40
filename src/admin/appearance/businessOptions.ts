import type { IdentityValues } from "../../store-settings/identitySettings";
import { type BusinessCapabilities, buildBusinessProfilePatch } from "../businessProfile/businessCapabilities";
import type { ModuleValues } from "../settings/fields/moduleSettings";
import type { TeamValues } from "../settings/fields/teamSettings";

export type BusinessValues = IdentityValues & ModuleValues & TeamValues;

export interface BusinessChoice {
  businessType: string;
  capabilities: BusinessCapabilities;
}

/** What changes in the settings' form for this kind of business. Fails for one that can't be chosen yet. */
export function chooseBusinessOptions(values: BusinessValues, choice: BusinessChoice): Partial<BusinessValues> {
  const { restaurant } = values;
  const options = {
    // A restaurant that becomes a shop keeps its tables, but stops working as one at once.
    ...(restaurant.enabled === true && { restaurant: { ...restaurant, enabled: false } }),
    ...buildBusinessProfilePatch({ ...choice, store: { ...values } }),
  };
  return Object.fromEntries(Object.entries(options).filter(([name]) => name in values));
}
