/*
 * Shows the open thread's messages, or a notice while they load, when loading has failed or when
 * there are none. Messages takes from useMessageScroll the run of messages to render and works out
 * everything that depends on the user, the host or the highlight. Each bubble then gets finished
 * values, so a change in the store renders again only the bubbles whose props differ. The day
 * labels are computed for the same run and matched to the bubbles by index.
 */
import { type ReactNode, useMemo, useState } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { useLongPress } from "../../ui/gestures/useLongPress";
import { useMinute } from "../../ui/useMinute";
import { getOpenThread, useChat, useChatStore } from "../app/chatState";
import { nameAuthor } from "../composer/sendChatMessage";
import { createMessageGestures } from "../messages/swipeToReply";
import { formatChatDateSeparator, toChatDateKey } from "../records/chatDays";
import type { ChatMessage } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";
import { ChatMessageBubble } from "./ChatMessageBubble";
import { EndButton } from "./EndButton";
import { isOwnSide, showsAuthors } from "./isOwnSide";
import { moveAmongMessages } from "./moveAmongMessages";
import { useMessageScroll } from "./useMessageScroll";
import { useSwipeAway } from "./useSwipeAway";

/** Shows the messages of the open conversation, oldest first. */
export function MessageList() {
  const thread = useChat(getOpenThread);
  const loading = useChat(({ host }) => thread && host.threadLoadStates[thread.id]);
  if (!thread) return null;
  // Loading and errors come before the messages, so either of them hides messages that the thread
  // already has.
  if (loading?.loading) return <Notice>Cargando mensajes...</Notice>;
  if (loading?.error) return <LoadFailure thread={thread} error={loading.error} />;
  return thread.messages.length ? <Messages thread={thread} /> : <Notice>Aun no hay mensajes.</Notice>;
}

function LoadFailure({ thread, error }: { thread: ChatThread; error: string }) {
  const store = useChatStore();
  // The handler is looked up at the time of the press. If the host gives none, the button does
  // nothing.
  const retry = () => store.getState().host.onRetryActiveThreadMessages?.({ threadId: thread.id, chat: thread });
  return (
    <Notice>
      {error}
      <QuorviSecondaryButton onClick={retry}>Reintentar</QuorviSecondaryButton>
    </Notice>
  );
}

/** Shows a text in place of the messages. */
function Notice({ children }: { children: ReactNode }) {
  // Carries the same viewport attribute and swipe handlers as the real list, so both also work on
  // a conversation without messages.
  return (
    <div
      data-quorvi-chat-message-viewport="true"
      {...useSwipeAway()}
      className="grid min-h-0 flex-1 place-content-center justify-items-center gap-3 p-6 text-center text-muted"
    >
      {children}
    </div>
  );
}

function Messages({ thread: { type, messages } }: { thread: ChatThread }) {
  const store = useChatStore();
  // Created once for each mount and kept in state, so a new render in the middle of a gesture
  // doesn't replace the object.
  const [gestures] = useState(() => createMessageGestures(store));
  const { getLongPressProps } = useLongPress(gestures);
  // Only the messages from run.from up to, but not including, run.until are rendered. The box is a
  // reversed column, so its scrolling starts at the newest message although the list inside runs
  // from old to new.
  const { box, list, run, isAway, newCount } = useMessageScroll(messages);
  const users = useChat((state) => state.users);
  // Without a current user the id is empty, so the comparisons below still receive a string.
  const userId = useChat(({ currentUser }) => currentUser?.id ?? "");
  const isSupport = useChat(({ host }) => host.supportMode);
  const isNamed = showsAuthors(type, { userId, isSupport });
  const showsReading = useChat(({ features }) => features.enableReadReceipts);
  const highlightedId = useChat(({ highlighted }) => highlighted?.id);
  const searchHitId = useChat((state) => state.searchHitId);
  // The minute is reduced to its day's key, so the labels aren't computed again each minute but
  // when the date changes or the run does.
  const today = toChatDateKey(useMinute());
  // biome-ignore lint/correctness/useExhaustiveDependencies: tomorrow "Hoy" is "Ayer"
  const days = useMemo(() => listDays(run.messages, run.from, run.until), [run, today]);
  return (
    <div className="relative flex min-h-0 flex-1 flex-col">
      <div
        ref={box}
        role="log"
        aria-live="off"
        aria-label="Mensajes"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: from here arrow keys lead to each message
        tabIndex={0}
        data-quorvi-chat-message-viewport="true"
        {...useSwipeAway()}
        onKeyDown={moveAmongMessages}
        className="-outline-offset-2 flex min-h-0 flex-1 flex-col-reverse overflow-y-auto overflow-x-hidden overscroll-contain [overflow-anchor:none]"
      >
        <ol ref={list} className="shrink-0 py-3">
          {run.messages.slice(run.from, run.until).map((message, index) => (
            <ChatMessageBubble
              key={message.id}
              message={message}
              day={days[index] ?? ""}
              isOwn={isOwnSide(message.senderId, { userId, isSupport })}
              userId={userId}
              author={isNamed ? nameAuthor(message, users) : ""}
              isKnown={users.has(message.senderId)}
              isTinted={message.id === highlightedId || message.id === searchHitId}
              showsReading={showsReading}
              getLongPressProps={getLongPressProps}
            />
          ))}
        </ol>
      </div>
      {(isAway || newCount > 0) && <EndButton newCount={newCount} />}
    </div>
  );
}

/** Returns the day to show above each message. It is empty unless the message is the first one of its day. */
function listDays(messages: readonly ChatMessage[], from: number, until: number): string[] {
  const getDay = ({ createdAt }: ChatMessage) => toChatDateKey(createdAt);
  // Looks back past the start of the run, so that a run that begins in the middle of a day doesn't
  // repeat that day's label. Messages whose key is empty are passed over. When nothing is found,
  // the first dated message gets a label.
  const lastDated = messages.slice(0, from).findLast(getDay);
  let before = lastDated && getDay(lastDated);
  return messages.slice(from, until).map((message) => {
    const day = getDay(message);
    // A message without a day gets no label and leaves the remembered day as it is, so the next
    // message of the same day doesn't get a second label.
    if (!day || day === before) return "";
    before = day;
    return formatChatDateSeparator(message.createdAt);
  });
}
