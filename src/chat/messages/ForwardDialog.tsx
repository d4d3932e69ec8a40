/*
 * Lists the person's conversations in a dialog while a message is waiting in the
 * `forwardedMessage` overlay. Choosing one sends a copy of the message there, closes the dialog
 * and opens that conversation.
 */
import { QuorviModal } from "../../ui/modal/QuorviModal";
import {
  type ChatStore,
  closeOverlays,
  listOwnThreads,
  openThread,
  showChatToast,
  useChat,
  useChatStore,
} from "../app/chatState";
import { sendChatMessage } from "../composer/sendChatMessage";
import type { ChatMessage } from "../records/chatMessage";
import { ThreadAvatar } from "../threads/ChatAvatar";
import { PERSON_ROW_STYLE } from "../threads/PersonRow";
import { getThreadName } from "../threads/threadRules";
import { copyForForwarding } from "./messageChanges";

/** Chooses the conversation to which a message is forwarded. */
export function ForwardDialog() {
  const message = useChat(({ overlays }) => overlays.forwardedMessage);
  return message && <OpenDialog message={message} />;
}

function OpenDialog({ message }: { message: ChatMessage }) {
  const store = useChatStore();
  // This subscription redraws the list when the conversations change. The rest of the state is
  // read below without one, as it stands at each render.
  const threads = useChat((state) => state.threads);
  const viewer = store.getState();
  return (
    <QuorviModal
      isOpen
      onClose={() => closeOverlays(store, "forwardedMessage")}
      title="Reenviar a..."
      maxWidth="sm:max-w-md"
      allowTouchScroll
      disableBackLayer
    >
      <ul>
        {listOwnThreads({ ...viewer, threads }).map((thread) => (
          <li key={thread.id}>
            <button
              type="button"
              onClick={() => forwardChatMessage(store, message, thread.id)}
              className={PERSON_ROW_STYLE}
            >
              <ThreadAvatar thread={thread} />
              <span className="min-w-0 flex-1 truncate font-semibold">{getThreadName(thread, viewer)}</span>
            </button>
          </li>
        ))}
      </ul>
    </QuorviModal>
  );
}

async function forwardChatMessage(store: ChatStore, message: ChatMessage, threadId: string): Promise<void> {
  // Sending starts here but is awaited only at the end, so the dialog closes and the conversation
  // opens at once. The target is passed by id and doesn't depend on which conversation is open.
  const sending = sendChatMessage(store, threadId, copyForForwarding(message));
  closeOverlays(store, "forwardedMessage");
  openThread(store, threadId);
  // After a failure, the chat has already told the person why.
  if (await sending) showChatToast(store, "Mensaje reenviado");
}
