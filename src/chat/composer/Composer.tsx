/*
 * Switches the lower part of the chat between the writing row and the voice note bar, and ends
 * what was begun when the conversation or the person changes. The parts read the store themselves,
 * so a key press doesn't render the whole composer.
 */
import { Mic, SendHorizontal } from "lucide-react";
import { useEffect } from "react";
import { ChatButton } from "../app/ChatButton";
import { getOpenThread, useChat, useChatStore } from "../app/chatState";
import { AttachMenu } from "./AttachMenu";
import { MessageBox } from "./MessageBox";
import { ReplyBar } from "./ReplyBar";
import { sendTypedText } from "./sendTypedText";
import { endTyping } from "./typingMark";
import { VoiceNoteBar } from "./VoiceNoteBar";
import { leaveVoiceNote, startVoiceRecording, useVoiceNote } from "./voiceNotes";

/** The lower part of the open conversation, where people write, record and attach, and see what they reply to. */
export function Composer() {
  const store = useChatStore();
  const threadId = useChat((state) => state.openThreadId);
  const userId = useChat(({ currentUser }) => currentUser?.id);
  const note = useVoiceNote();
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever writes ends it too when they change.
  useEffect(
    () => () => {
      // The typing mark holds its own conversation, so this clears the right one even when the
      // store already has another open.
      endTyping(store);
      // The cleanup still sees the threadId of its own render, which is the conversation that is
      // being left.
      leaveVoiceNote(store, threadId);
    },
    [store, threadId, userId],
  );
  return (
    <div data-chat-composer="true" className="shrink-0 border-line border-t bg-surface">
      <ReplyBar />
      {note?.recording ? (
        <VoiceNoteBar threadId={threadId} note={note} />
      ) : (
        <div className="relative flex items-end gap-1 p-2">
          <AttachMenu />
          <HostAction />
          <MessageBox />
          <SendButton />
        </div>
      )}
    </div>
  );
}

function HostAction() {
  const render = useChat(({ host }) => host.renderComposerAction);
  // Without a host action this selects nothing, so changes to the conversation don't render this
  // part.
  const activeChat = useChat((state) => (state.host.renderComposerAction ? getOpenThread(state) : undefined));
  const currentUser = useChat((state) => state.currentUser);
  return activeChat && currentUser ? render?.({ activeChat, currentUser }) : null;
}

/** The button sends the text, or records a voice note when there is none. */
function SendButton() {
  const store = useChatStore();
  // Selecting a boolean renders the button only when the text becomes empty or stops being so.
  // Spaces count as empty, because sendTypedText trims them and would send nothing.
  const hasText = useChat(({ composerText }) => composerText.trim() !== "");
  const canRecord = useChat(({ features }) => features.enableVoiceNotes);
  if (hasText) {
    return (
      <ChatButton label="Enviar" isMain keepsKeyboard onClick={() => sendTypedText(store)}>
        <SendHorizontal size={20} aria-hidden />
      </ChatButton>
    );
  }
  if (!canRecord) return null;
  return (
    <ChatButton label="Grabar nota de voz" keepsKeyboard onClick={() => startVoiceRecording(store)}>
      <Mic size={20} aria-hidden />
    </ChatButton>
  );
}
