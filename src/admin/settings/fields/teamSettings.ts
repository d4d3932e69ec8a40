/*
 * Translates the team's settings between the store's record and the form. Plain switches take
 * their defaults from the table, while the two choices pass through normalizers of their own;
 * writing copies the values as they are.
 */
import { type CredentialMode, normalizeCredentialMode } from "../../../core/rules/credentials";
import { readSwitches, type SettingsGroup } from "../../../store-settings/settingsGroup";
import { type CredentialRotationPolicy, normalizeCredentialRotationPolicy } from "../../team/teamProfile";

/** The settings for how the store's people work with Quorvi, with their defaults. */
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

/**
 * A switch added to the table appears here and in read by itself. A further choice has to be added
 * in both places.
 */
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
  // The copy is shallow, but it keeps a change of the result's members away from the form.
  write: (values) => ({ ...values }),
};
