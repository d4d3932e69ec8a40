import { type CredentialMode, normalizeCredentialMode } from "../../../core/rules/credentials";
import { readSwitches, type SettingsGroup } from "../../../store-settings/settingsGroup";
import { type CredentialRotationPolicy, normalizeCredentialRotationPolicy } from "../../team/teamProfile";

/** How the people of the store work with Quorvi. */
const SWITCHES = {
  cashierMode: false,
  requireProfileSelection: false,
  internalChatEnabled: false,
  internalChatPhotosEnabled: true,
  internalChatFilesEnabled: true,
  internalChatVoiceNotesEnabled: true,
  internalChatReadReceiptsEnabled: true,
  internalChatProfileStatusEnabled: true,
  internalChatPhoneEditingEnabled: true,
};

export interface TeamValues extends Record<keyof typeof SWITCHES, boolean> {
  profileSecurityMode: CredentialMode;
  profileCredentialRotationPolicy: CredentialRotationPolicy;
}

export const teamSettings: SettingsGroup<TeamValues> = {
  read: (store) => ({
    ...readSwitches(store, SWITCHES),
    profileSecurityMode: normalizeCredentialMode(store.profileSecurityMode),
    profileCredentialRotationPolicy: normalizeCredentialRotationPolicy(store.profileCredentialRotationPolicy),
  }),
  write: (values) => ({ ...values }),
};
