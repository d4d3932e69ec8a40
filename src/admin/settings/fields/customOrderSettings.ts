/*
 * Turns the stored custom order settings into form values and back. Names may be unfinished in the
 * form, so the states are corrected once more on writing.
 */
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import {
  type CustomOrderStatus,
  getStoreCustomOrderStatuses,
  normalizeCustomOrderStatuses,
} from "../../../sales/customOrders/customOrderStatuses";
import type { SettingsGroup } from "../../../store-settings/settingsGroup";

export interface CustomOrderValues {
  customOrderSettings: Fields & {
    enabled: boolean;
    /** The states. While somebody types, a name can end in a blank or be empty. */
    statuses: CustomOrderStatus[];
  };
}

export const customOrderSettings: SettingsGroup<CustomOrderValues> = {
  read: (store) => {
    const stored = toFields(store.customOrderSettings);
    const statuses = getStoreCustomOrderStatuses(store);
    // Other stored fields are carried along, so that writing keeps them. Only a stored false
    // switches this off; a missing value counts as on.
    return { customOrderSettings: { ...stored, enabled: stored.enabled !== false, statuses } };
  },
  write: ({ customOrderSettings: values }) => ({
    customOrderSettings: { ...values, statuses: normalizeCustomOrderStatuses(values.statuses) },
  }),
};
