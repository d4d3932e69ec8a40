/*
 * Connects a store's support conversation to the general chat app. It builds the writing
 * participant, reads the stored row into a single thread for that participant, and hands this to
 * `useHostedThreads`, whose threads go to the app and whose `save` receives the changed ones.
 */
import { useMemo } from "react";
import { toText } from "../../core/rules/text";
import QuorviChatApp from "../app/QuorviChatApp";
import { buildChatParticipant } from "../chatParticipant";
import { SUPPORT_CHAT_DAYS } from "../keptDays";
import type { ChatThread } from "../records/chatThread";
import { readSupportThread, supportParticipant } from "./supportChat";
import { type ChatShell, describeHost, type StoredRow } from "./TeamChat";
import { useHostedThreads } from "./useHostedThreads";

interface SupportConversationProps extends ChatShell {
  /** The signed-in user, who is the author when no profile is open. */
  user: { uid: string; displayName: string | null; email: string | null; photoURL?: string | null };
  /** The store's conversation with support, if there is one. */
  chat: StoredRow | undefined;
}

/**
 * Defined outside the component, so each render passes the same object.
 */
const NO_VOICE = { enableViewOnce: false, enableVoiceNotes: false };

/** Shows the conversation between a store and Quorvi's support. */
export function SupportConversation({ user, chat, ...shell }: SupportConversationProps) {
  const { store, profile, actorUserId } = shell;
  // The participant is a dependency of the thread below, so rebuilding it on each render would
  // also read the thread again each time. `||` replaces an empty name as well as a missing one.
  const writer = useMemo(
    () =>
      buildChatParticipant(
        profile,
        {
          id: user.uid,
          name: user.displayName || "Cliente",
          role: store.name || "Tienda",
          email: user.email ?? "",
          avatar: user.photoURL ?? "",
        },
        store,
      ),
    [profile, user, store],
  );
  // The list has one entry even when `chat` is undefined, since `readSupportThread` is called
  // either way.
  const stored = useMemo(() => [readSupportThread(chat, writer)], [chat, writer]);
  // The conversation belongs to the writer's id, while `author` separately carries the open
  // profile, if there is one, and the acting user.
  const { threads, save } = useHostedThreads(stored, toText(chat?.updatedAt), {
    kind: "support_chat",
    storeId: store.id,
    personId: writer.id,
    members: [{ id: writer.id, name: writer.name }],
    author: { profileId: profile?.id, userId: actorUserId },
    sendNow: shell.sendNow,
  });
  // The host's props are spread first, so the ones written after them win wherever both set the
  // same prop.
  return (
    <QuorviChatApp
      {...describeHost(shell)}
      title={supportParticipant.name}
      subtitle="Chat directo con el desarrollador. Puedes enviar texto, fotos y documentos."
      currentUser={writer}
      users={[writer, supportParticipant]}
      threads={threads}
      onPersistThreads={(changed: readonly ChatThread[]) => save(changed)}
      enableNewChats={false}
      supportMode
      features={NO_VOICE}
      retentionDays={SUPPORT_CHAT_DAYS}
      emptyTitle={supportParticipant.name}
      emptyDescription="Escribe tu primer mensaje para recibir ayuda."
    />
  );
}
