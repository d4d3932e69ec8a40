import type { StoreRecord } from "../../core/rules/accountRecords";
import type { ChatFeatures } from "../app/chatHost";

/** What the store lets its staff do in their chats: everything that nobody has switched off. */
export function readInternalChatFeatures(store: StoreRecord): Partial<ChatFeatures> {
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

export const areChatNoticesOn = ({ notificationChatEnabled, notificationSupportEnabled }: StoreRecord): boolean =>
  (notificationChatEnabled ?? notificationSupportEnabled ?? true) !== false;
