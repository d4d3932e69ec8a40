import { type Fields, isRecord } from "../../core/rules/cloudValues";
import { normalizeHexColor } from "../../core/rules/colours";
import { toText } from "../../core/rules/text";
import type { SettingsGroup } from "../../store-settings/settingsGroup";
import { DEFAULT_TINT } from "../../ui/images/logoFrame";

/** The store's logo, and the marks on the bar at the bottom of phones. */
export interface AppearanceValues {
  /** Its address, or the picture itself until a save has sent it to the cloud. */
  customLogo: string;
  /** Where the cloud keeps the picture. */
  customLogoAsset: Fields | null;
  /** "black", "transparent" or a colour. */
  customLogoBg: string;
  /** Logos from before the editor painted them are still shown in one colour; a new one has it in the picture itself. */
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
