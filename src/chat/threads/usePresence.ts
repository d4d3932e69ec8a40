import { rememberLast } from "../../core/runtime/rememberLast";
import { useMinute } from "../../ui/useMinute";
import { type ChatState, useChat } from "../app/chatState";
import type { ChatUser } from "../chatParticipant";
import { describePresence, findLastWriting } from "./presence";

/** The result is remembered for all people on the screen, who need it on each change of the chat. */
const findLast = rememberLast(({ threads }: Pick<ChatState, "threads">) => findLastWriting(threads));

/**
 * Returns a person's presence and updates it every minute. Returns an empty text for nobody, and when the chat doesn't
 * show presence.
 */
export function usePresence(user: ChatUser | undefined): string {
  const isShown = useChat(({ features }) => features.enableProfileStatus);
  const wroteAt = useChat(({ threads }) => findLast({ threads }).get(user?.id ?? ""));
  const minute = useMinute();
  return user && isShown ? describePresence(user, minute, wroteAt) : "";
}
