import { useEffect, useEffectEvent, useRef } from "react";
import { useIsWideScreen } from "../../ui/useIsWideScreen";
import type { ChatThread } from "../records/chatThread";
import type { OpenThreadRequest } from "./chatHost";
import {
  type ChatState,
  getOpenThread,
  isOwnThread,
  openThread,
  showChatToast,
  useChat,
  useChatStore,
} from "./chatState";

/** Tells the host which conversation is open, and opens those that the host asks for. */
export function useHostEvents(): void {
  const store = useChatStore();
  const openId = useChat((state) => getOpenThread(state)?.id);
  const tellActive = useEffectEvent((threadId: string) => {
    const chat = getOpenThread(store.getState());
    if (chat) store.getState().host.onActiveChatChange?.({ threadId, chat });
  });
  const tellOpen = useEffectEvent((isOpen: boolean) => store.getState().host.onConversationStateChange?.(isOpen));
  const isOpen = openId !== undefined;
  useEffect(() => {
    if (openId) tellActive(openId);
  }, [openId]);
  useEffect(() => {
    if (!isOpen) return;
    tellOpen(true);
    return () => tellOpen(false);
  }, [isOpen]);
  useOpenRequest();
  useFirstSupportThread();
}

/** The requests that were answered. People who leave the chats and come back should see the list again. */
const spentRequests = new WeakSet<OpenThreadRequest>();

/** Opens the requested conversation as soon as it exists, which can be after the request. */
function useOpenRequest(): void {
  const store = useChatStore();
  const request = useChat(({ host }) => host.openThreadRequest);
  const thread = useChat((state) => request && findRequested(state, request.threadId));
  const answered = useRef(0);
  useEffect(() => {
    if (!request?.nonce || request.nonce === answered.current || !thread || spentRequests.has(request)) return;
    answered.current = request.nonce;
    const state = store.getState();
    if (isOwnThread(thread, state)) {
      spentRequests.add(request);
      openThread(store, thread.id);
    } else showChatToast(store, describeOwners(thread, state));
  }, [store, request, thread]);
}

function findRequested({ threads, host }: ChatState, threadId: string): ChatThread | undefined {
  return threads.find(({ id }) => id === threadId.trim()) ?? (host.supportMode ? threads[0] : undefined);
}

const nameList = new Intl.ListFormat("es-CO", { type: "conjunction" });

/**
 * Tells whose conversation it is. Several people can use a device, and each of them can open a notice that was meant
 * for another.
 */
function describeOwners({ participants }: ChatThread, { users }: Pick<ChatState, "users">): string {
  const names = participants.map((id) => users.get(id)?.name ?? "Usuario");
  return `Este chat es de ${nameList.format(names)}.`;
}

function useFirstSupportThread(): void {
  const store = useChatStore();
  const isWide = useIsWideScreen();
  const firstId = useChat(({ host, threads, openThreadId, isClosedByUser }) => {
    const isAutomatic = host.supportMode && host.autoOpenFirstSupportThread && !openThreadId && !isClosedByUser;
    return isAutomatic ? threads[0]?.id : undefined;
  });
  useEffect(() => {
    // The host may just have asked for another conversation.
    if (isWide && firstId && !store.getState().openThreadId) openThread(store, firstId);
  }, [store, isWide, firstId]);
}
