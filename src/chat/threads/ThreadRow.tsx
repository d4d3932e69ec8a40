/*
 * Draws one conversation as a button with its picture, name, time, last message and unread badge.
 * The conversation comes in as a prop, while the people, the features and the open conversation
 * are selected from the store. The functions in `threadRules` turn these into the texts and the
 * count, and a click opens the conversation by its id.
 */
import { memo } from "react";
import { useMinute } from "../../ui/useMinute";
import { openThread, useChat, useChatStore } from "../app/chatState";
import type { ChatThread } from "../records/chatThread";
import { ThreadAvatar } from "./ChatAvatar";
import {
  countUnread,
  describeThread,
  formatThreadTime,
  getThreadListTime,
  getThreadName,
  isSomebodyTyping,
} from "./threadRules";

/**
 * Shows a conversation in the list. It renders again when the conversation or the people change, but not while somebody
 * types.
 */
export const ThreadRow = memo(function ThreadRow({ thread }: { thread: ChatThread }) {
  const store = useChatStore();
  // The comparison happens inside the selector, so the row sees only true or false. When the open
  // conversation changes from A to B, this value changes for the rows of A and B and not for the
  // others.
  const isOpen = useChat(({ openThreadId }) => openThreadId === thread.id);
  const currentUser = useChat((state) => state.currentUser);
  const users = useChat((state) => state.users);
  const features = useChat((state) => state.features);
  // The time's text depends on the present as well as on the conversation. This value lets the row
  // render again as time passes, even when its conversation stays the same.
  const minute = useMinute();
  const unread = countUnread(thread, { currentUser, features });
  // A conversation can be marked unread without a count. With a count of 0 and the mark set, the
  // row is emphasised and the badge is a dot; with a count of 3, the badge shows the number
  // whether or not the mark is set.
  const isUnread = unread > 0 || thread.isUnread;
  return (
    <button
      type="button"
      data-quorvi-chat-thread-row="true"
      aria-current={isOpen}
      onClick={() => openThread(store, thread.id)}
      className="flex h-18 w-full items-center gap-3 px-4 text-left -outline-offset-2 hover:bg-surface-2 aria-current:bg-surface-2"
    >
      <ThreadAvatar thread={thread} className="size-12 text-title" />
      <span className="flex h-full min-w-0 flex-1 flex-col justify-center gap-0.5 border-line border-b">
        <span className="flex items-baseline gap-2">
          <span className="min-w-0 flex-1 truncate font-semibold">{getThreadName(thread, { users, currentUser })}</span>
          <span className={`shrink-0 text-caption tabular-nums ${isUnread ? "font-semibold" : "text-muted"}`}>
            {formatThreadTime(getThreadListTime(thread), minute)}
          </span>
        </span>
        <span className="flex items-center gap-2">
          {isSomebodyTyping(thread, { currentUser }) ? (
            <span className="min-w-0 flex-1 truncate text-good">escribiendo...</span>
          ) : (
            <span className={`min-w-0 flex-1 truncate ${isUnread ? "" : "text-muted"}`}>{describeThread(thread)}</span>
          )}
          {isUnread && <UnreadBadge count={unread} />}
        </span>
      </span>
    </button>
  );
});

/**
 * Shows the number of unread messages, or a dot when it isn't known. Not in the store's colour: a yellow dot is lost by day, and
 * a navy one by night.
 */
function UnreadBadge({ count }: { count: number }) {
  // A count of 0 arrives here only when the conversation itself is marked unread, as the row
  // leaves out the badge otherwise.
  if (!count) {
    return (
      <span className="size-3 shrink-0 rounded-full bg-ink">
        <span className="sr-only">Sin leer</span>
      </span>
    );
  }
  // The hidden words follow the number, so a screen reader gets "3 sin leer" instead of a bare 3.
  return (
    <span className="grid h-5 min-w-5 shrink-0 place-items-center rounded-full bg-ink px-1.5 font-bold text-app text-caption tabular-nums">
      {count}
      <span className="sr-only"> sin leer</span>
    </span>
  );
}
