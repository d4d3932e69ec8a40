import { toFields } from "../../../core/rules/cloudValues";
import type { SettingsGroup } from "../../../store-settings/settingsGroup";

export interface OnlineStoreValues {
  /** The store's address shows the designed online store, and not the catalog. */
  premiumStoreEnabled: boolean;
}

export const onlineStoreSettings: SettingsGroup<OnlineStoreValues> = {
  read: (store) => ({ premiumStoreEnabled: Boolean(toFields(store.premiumStoreConfig).enabled) }),
  write: ({ premiumStoreEnabled: enabled }, store) => {
    const config = toFields(store.premiumStoreConfig);
    // The design itself is made elsewhere: it stays as it is, also what this version doesn't know of it.
    return Boolean(config.enabled) === enabled ? {} : { premiumStoreConfig: { ...config, enabled } };
  },
};
