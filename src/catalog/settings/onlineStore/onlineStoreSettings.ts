import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { hasSameContent } from "../../../core/rules/fingerprint";
import type { SettingsGroup } from "../../../store-settings/settingsGroup";

export interface OnlineStoreValues {
  /** The store's address shows the designed online store, and not the catalog. */
  premiumStoreEnabled: boolean;
  /** The design, as the designer gave it back. Whatever else the record holds is in it too. */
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
