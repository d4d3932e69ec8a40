import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { type ChatStore, changeThread, SILENTLY } from "../app/chatState";

/**
 * Others see that somebody is typing shortly after the first letter and until a pause. The short delay keeps the first
 * letter from waiting for it.
 */
const BEGINS_AFTER_MS = 100;
const ENDS_AFTER_MS = 2_500;

interface TypingMark {
  threadId: string;
  userId: string;
  isShown: boolean;
  beginning: ReturnType<typeof setTimeout>;
  end?: ReturnType<typeof setTimeout>;
}

/** Returns the state of typing. Each chat has one, because it has only one text field. */
const getTyping = rememberPerRecord((_store: ChatStore): { mark?: TypingMark } => ({}));

/** Called on each change of the text. */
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

/** Called after a pause, and when the person leaves the conversation. */
export function endTyping(store: ChatStore): void {
  const { mark } = getTyping(store);
  if (!mark) return;
  forgetTyping(store, mark.threadId);
  if (mark.isShown) showTyping(store, { ...mark, isShown: false });
}

/**
 * Ends the typing state without a separate change, because the message that is being sent removes it for the others.
 */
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
