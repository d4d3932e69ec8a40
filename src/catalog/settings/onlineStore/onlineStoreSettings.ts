import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { hasSameContent } from "../../../core/rules/fingerprint";
import type { SettingsGroup } from "../../../store-settings/settingsGroup";

export interface OnlineStoreValues {
  /** True when the store's address shows the designed online store instead of the catalog. */
  premiumStoreEnabled: boolean;
  /** The design, as the designer returned it. It includes all other fields of the stored record. */
  premiumStoreConfig: Fields;
}

export const onlineStoreSettings: SettingsGroup<OnlineStoreValues> = {
  read: (store) => {
    const premiumStoreConfig = toFields(store.premiumStoreConfig);
    return { premiumStoreEnabled: Boolean(premiumStoreConfig.enabled), premiumStoreConfig };
  },
  write: ({ premiumStoreEnabled: enabled, premiumStoreConfig }, store) => {
    const config = toFields(store.premiumStoreConfig);
    if (Boolean(config.enabled) === enabled && hasSameContent(premiumStoreConfig, config)) return {};
    return { premiumStoreConfig: { ...premiumStoreConfig, enabled } };
  },
};
