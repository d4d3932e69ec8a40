/*
 * Turns a store's settings into switches for the staff's chats and their notices.
 */
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { ChatFeatures } from "../app/chatHost";

/** Returns the features that the staff's chats have, which are all that nobody has switched off. */
export function readInternalChatFeatures(store: StoreRecord): Partial<ChatFeatures> {
  // Only a stored `false` switches a feature off, so a store without the setting has it.
  const isOn = (setting: string) => store[`internalChat${setting}Enabled`] !== false;
  return {
    enableImages: isOn("Photos"),
    enableViewOnce: isOn("Photos"),
    enableFiles: isOn("Files"),
    enableVoiceNotes: isOn("VoiceNotes"),
    enableReadReceipts: isOn("ReadReceipts"),
    enableProfileStatus: isOn("ProfileStatus"),
    enablePhoneEditing: isOn("PhoneEditing"),
  };
}

/**
 * The second setting counts only while the first is null or missing: false with true gives false.
 */
export const areChatNoticesOn = ({ notificationChatEnabled, notificationSupportEnabled }: StoreRecord): boolean =>
  (notificationChatEnabled ?? notificationSupportEnabled ?? true) !== false;
