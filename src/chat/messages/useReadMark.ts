import { useEffect, useMemo, useRef } from "react";
import { changeThread, getOpenThread, SILENTLY, useChat, useChatStore } from "../app/chatState";
import { listUnread, markRead } from "./messageChanges";

/**
 * Records that the person has read the open conversation. It does so once for each message, even if the cloud returns
 * one as unread again.
 */
export function useReadMark(): void {
  const store = useChatStore();
  const threadId = useChat((state) => getOpenThread(state)?.id);
  const messages = useChat((state) => getOpenThread(state)?.messages);
  const userId = useChat(({ currentUser, features }) => (features.enableReadReceipts && currentUser?.id) || "");
  const unread = useMemo(() => (messages && userId ? listUnread(messages, userId) : []), [messages, userId]);
  const noted = useRef(new Set<string>());
  useEffect(() => {
    if (!threadId || unread.every(({ id }) => noted.current.has(id))) return;
    for (const { id } of unread) noted.current.add(id);
    void changeThread(store, threadId, (thread) => markRead(thread, userId), SILENTLY);
  }, [store, threadId, unread, userId]);
}
