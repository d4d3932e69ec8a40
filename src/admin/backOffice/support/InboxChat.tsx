/*
 * Connects the shared support conversations of the back office to the general chat component.
 * Threads come from the store, get their clients' names from the rows, are narrowed to one account
 * if wanted, and are then converted to the chat's own threads and users. What happens in the chat
 * goes back through callbacks, which save threads, load messages, report the open conversation or
 * open an account. The key of a conversation is also its id in the chat, so these callbacks can
 * find it again.
 */
import { Store } from "lucide-react";
import { useMemo } from "react";
import { ChatButton } from "../../../chat/app/ChatButton";
import QuorviChatApp from "../../../chat/app/QuorviChatApp";
import type { ChatThread } from "../../../chat/records/chatThread";
import { isRefusedForGood } from "../../../core/backend/supportClient";
import { toFields } from "../../../core/rules/cloudValues";
import { getDeveloperClientRowKey } from "../../../core/rules/directoryRows";
import { toText } from "../../../core/rules/text";
import { selectAccount, useBackOffice } from "../backOffice";
import { buildDeveloperUser, buildStoreUser, findClient, nameClients, toSupportChatThread } from "./inboxState";
import { findInboxThread, loadSupportThreadMessages, lookAtThread, persistSupportThreads } from "./inboxThread";
import { SupportThreadMenu } from "./SupportThreadMenu";
import type { SupportInboxProps } from "./supportInboxProps";

interface InboxChatProps extends SupportInboxProps {
  /** The uid of the account whose conversations are shown. Empty for all. */
  account: string;
  /** Called with an empty key when no conversation is open any more. */
  onOpenThread: (key: string) => void;
}

/** These features are switched off, because stores receive only the messages and nobody else would see the rest. */
const FEATURES = {
  enableViewOnce: false,
  enableVoiceNotes: false,
  enableReactions: false,
  enableMessageEditing: false,
  enablePinning: false,
  enableSaving: false,
};

/** Shows all conversations with support to Quorvi's staff, in the same chat that the application uses everywhere. */
export default function InboxChat({ account, onOpenThread, rows, user, ...services }: InboxChatProps) {
  // Each field has its own selector, so changes to other parts of the back office don't render the
  // chat again.
  const allThreads = useBackOffice((office) => office.threads);
  const messageLoads = useBackOffice((office) => office.messageLoads);
  const requested = useBackOffice((office) => office.requestedThread);
  // Names are given before filtering, and an empty account lets every conversation pass.
  const inboxThreads = useMemo(
    () => nameClients(allThreads, rows).filter(({ clientUid }) => !account || clientUid === account),
    [allThreads, account, rows],
  );
  const developer = useMemo(() => buildDeveloperUser(user.email), [user.email]);
  const threads = useMemo(() => inboxThreads.map(toSupportChatThread), [inboxThreads]);
  // Contains the same developer object that is passed as the current user, followed by one user
  // per shown conversation.
  const users = useMemo(() => [developer, ...inboxThreads.map(buildStoreUser)], [developer, inboxThreads]);
  // The nonce changes only when another thread object is requested. Without the memo each render
  // would produce a new time and so look like a new request to open the thread.
  const request = useMemo(() => requested && { nonce: Date.now(), threadId: requested.key }, [requested]);

  // Only a final refusal is shown here, with the error's own message. Every error is thrown again,
  // so the chat still learns that saving failed.
  const persistThreads = async (chats: readonly ChatThread[]) => {
    try {
      await persistSupportThreads(chats);
    } catch (error) {
      if (isRefusedForGood(error)) services.showNotification(toText(toFields(error).message), "error");
      throw error;
    }
  };
  // The thread is looked up at the time of the click, and nothing happens if it is no longer
  // there.
  const openAccount = (key: string) => {
    const thread = findInboxThread(key);
    const client = thread && findClient(rows, thread);
    // The list doesn't contain all accounts. The page finds the others by their uid.
    if (thread) selectAccount(client ? getDeveloperClientRowKey(client) : thread.clientUid);
  };
  // Only the view of a single account opens its first conversation by itself. Retrying passes
  // isForced for the active conversation, and the menu's actor is the staff member's address, or
  // the uid if that is empty.
  return (
    <QuorviChatApp
      title="Soporte Quorvi"
      subtitle={account ? "Conversaciones de esta cuenta" : "Conversaciones de tiendas"}
      currentUser={developer}
      users={users}
      threads={threads}
      onPersistThreads={persistThreads}
      enableNewChats={false}
      supportMode
      features={FEATURES}
      autoOpenFirstSupportThread={account !== ""}
      openThreadRequest={request}
      retentionDays={90}
      permanentHistory
      emptyTitle="Selecciona una conversacion"
      emptyDescription="Elige una tienda del listado para ver su solicitud y responder desde el chat."
      emptyThreadsTitle="No hay conversaciones de soporte"
      threadLoadStates={messageLoads}
      onRetryActiveThreadMessages={({ threadId }) => loadSupportThreadMessages(threadId, { isForced: true })}
      onActiveChatChange={({ threadId }) => {
        // Tells the parent which conversation is open and then marks it as looked at, both with
        // the same key.
        onOpenThread(threadId);
        lookAtThread(threadId);
      }}
      onConversationStateChange={(isOpen) => {
        // Only closing is handled, because the key of an opened conversation arrives through the
        // callback above.
        if (!isOpen) onOpenThread("");
      }}
      onConversationHeaderClick={({ chat }) => openAccount(chat.id)}
      renderComposerAction={({ activeChat }) => (
        <ChatButton label="Abrir cuenta" onClick={() => openAccount(activeChat.id)}>
          <Store size={20} aria-hidden />
        </ChatButton>
      )}
      renderActiveChatMenuActions={({ activeChat, closeMenu }) => (
        <SupportThreadMenu {...services} threadKey={activeChat.id} actor={user.email || user.uid} onClose={closeMenu} />
      )}
    />
  );
}
