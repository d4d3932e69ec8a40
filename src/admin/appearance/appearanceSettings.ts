import { type Fields, isRecord } from "../../core/rules/cloudValues";
import { normalizeHexColor } from "../../core/rules/colours";
import { toText } from "../../core/rules/text";
import type { SettingsGroup } from "../../store-settings/settingsGroup";
import { DEFAULT_TINT } from "../../ui/images/logoFrame";

/** The store's logo, and the marks on the navigation bar of phones. */
export interface AppearanceValues {
  /** The logo's address, or the picture itself as a data URL until it is saved. */
  customLogo: string;
  /** Where the cloud stores the picture. */
  customLogoAsset: Fields | null;
  /** The background of the logo: "black", "transparent" or a colour. */
  customLogoBg: string;
  /**
   * True for an older logo that is displayed in a single colour. The editor now paints the colour into the picture
   * itself.
   */
  customLogoTintEnabled: boolean;
  customLogoTintColor: string;
  mobileNavPendingDotsEnabled: boolean;
}

export const appearanceSettings: SettingsGroup<AppearanceValues> = {
  read: (store) => ({
    customLogo: toText(store.customLogo),
    customLogoAsset: isRecord(store.customLogoAsset) ? store.customLogoAsset : null,
    customLogoBg: toText(store.customLogoBg) || "black",
    customLogoTintEnabled: Boolean(store.customLogoTintEnabled),
    customLogoTintColor: normalizeHexColor(store.customLogoTintColor) || DEFAULT_TINT,
    mobileNavPendingDotsEnabled: store.mobileNavPendingDotsEnabled !== false,
  }),
  write: (values) => ({ ...values }),
};
