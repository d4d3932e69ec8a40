/*
 * Chooses between the open conversation and a placeholder with the host's texts. Only the thread's
 * id is read here and used as the key; the header, the list and the composer get no props and find
 * the open thread in the store themselves.
 */
import { MessageCircle } from "lucide-react";
import { getOpenThread, useChat } from "../app/chatState";
import { Composer } from "../composer/Composer";
import { EditBar } from "../messages/EditBar";
import { useReadMark } from "../messages/useReadMark";
import { MessageSearchBar } from "../search/MessageSearchBar";
import { ConversationHeader } from "./ConversationHeader";
import { MessageList } from "./MessageList";
import { PinnedMessageBanner } from "./PinnedMessageBanner";

/** Shows the open conversation with everything in it. */
export function Conversation() {
  const threadId = useChat((state) => getOpenThread(state)?.id);
  // The key mounts everything anew when another thread opens, so local state such as a scroll
  // position can't pass from one conversation to the next. New messages in the same thread leave
  // the key unchanged.
  return threadId === undefined ? <NoConversation /> : <OpenConversation key={threadId} />;
}

function OpenConversation() {
  // Called here and not in Conversation, so it runs only while a thread is open.
  useReadMark();
  return (
    <section aria-label="Conversación" className="relative flex h-full min-h-0 min-w-0 flex-col">
      <ConversationHeader />
      <MessageSearchBar />
      <PinnedMessageBanner />
      <MessageList />
      <EditBar />
      <Composer />
    </section>
  );
}

function NoConversation() {
  const title = useChat(({ host }) => host.emptyTitle);
  const description = useChat(({ host }) => host.emptyDescription);
  return (
    <div className="grid h-full place-content-center justify-items-center gap-1 p-8 text-center">
      <span className="mb-3 grid size-24 place-items-center rounded-full bg-surface-2 text-muted">
        <MessageCircle size={44} strokeWidth={1.4} aria-hidden />
      </span>
      <h2 className="font-semibold text-title">{title}</h2>
      <p className="text-muted">{description}</p>
    </div>
  );
}
