import { useMinute } from "../../ui/useMinute";
import { useChat } from "../app/chatState";
import type { ChatUser } from "../chatParticipant";
import { describePresence } from "./presence";

/** Follows the clock. Empty for nobody, and where the chat doesn't tell who is there. */
export function usePresence(user: ChatUser | undefined): string {
  const isShown = useChat(({ features }) => features.enableProfileStatus);
  const minute = useMinute();
  return user && isShown ? describePresence(user, minute) : "";
}
