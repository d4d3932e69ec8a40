import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { type ChatStore, changeThread, SILENTLY } from "../app/chatState";

/** Others read it from a moment after the first letter, which doesn't wait for it, until a pause. */
const BEGINS_AFTER_MS = 100;
const ENDS_AFTER_MS = 2_500;

interface TypingMark {
  threadId: string;
  userId: string;
  isShown: boolean;
  beginning: ReturnType<typeof setTimeout>;
  end?: ReturnType<typeof setTimeout>;
}

/** One chat has one box to type in. */
const getTyping = rememberPerRecord((_store: ChatStore): { mark?: TypingMark } => ({}));

/** At each change of the text. */
export function noteTyping(store: ChatStore, text: string): void {
  const typing = getTyping(store);
  const { openThreadId: threadId, currentUser } = store.getState();
  if (!threadId || !currentUser) return;
  if (!typing.mark && text.trim()) {
    const mark: TypingMark = {
      threadId,
      userId: currentUser.id,
      isShown: false,
      beginning: setTimeout(() => {
        mark.isShown = true;
        showTyping(store, mark);
      }, BEGINS_AFTER_MS),
    };
    typing.mark = mark;
  }
  if (!typing.mark) return;
  clearTimeout(typing.mark.end);
  typing.mark.end = setTimeout(() => endTyping(store), ENDS_AFTER_MS);
}

/** After a pause, and when the person leaves the conversation. */
export function endTyping(store: ChatStore): void {
  const { mark } = getTyping(store);
  if (!mark) return;
  forgetTyping(store, mark.threadId);
  if (mark.isShown) showTyping(store, { ...mark, isShown: false });
}

/** Without telling anybody: a message into that conversation takes the mark along. */
export function forgetTyping(store: ChatStore, threadId: string): void {
  const typing = getTyping(store);
  if (typing.mark?.threadId !== threadId) return;
  clearTimeout(typing.mark.beginning);
  clearTimeout(typing.mark.end);
  typing.mark = undefined;
}

function showTyping(store: ChatStore, { threadId, userId, isShown }: TypingMark): void {
  const change = (typingBy: readonly string[]) => {
    const others = typingBy.filter((id) => id !== userId);
    return isShown ? [...others, userId] : others;
  };
  changeThread(store, threadId, (thread) => ({ ...thread, typingBy: change(thread.typingBy) }), SILENTLY);
}
