import { rememberLast } from "../../core/runtime/rememberLast";
import { useMinute } from "../../ui/useMinute";
import { type ChatState, useChat } from "../app/chatState";
import type { ChatUser } from "../chatParticipant";
import { describePresence, findLastWriting } from "./presence";

/** For all people on the screen, who ask at each change of the chat. */
const findLast = rememberLast(({ threads }: Pick<ChatState, "threads">) => findLastWriting(threads));

/** Follows the clock. Empty for nobody, and where the chat doesn't tell who is there. */
export function usePresence(user: ChatUser | undefined): string {
  const isShown = useChat(({ features }) => features.enableProfileStatus);
  const wroteAt = useChat(({ threads }) => findLast({ threads }).get(user?.id ?? ""));
  const minute = useMinute();
  return user && isShown ? describePresence(user, minute, wroteAt) : "";
}
