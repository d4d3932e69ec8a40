import { type KeyboardEvent, useEffect, useRef } from "react";
import { useIsWideScreen } from "../../ui/useIsWideScreen";
import { type ChatStore, useChat, useChatStore } from "../app/chatState";
import { sendTypedText } from "./sendTypedText";
import { noteTyping } from "./typingMark";

/** The text field. It is the only part that renders on each key press. */
export function MessageBox() {
  const store = useChatStore();
  const text = useChat(({ composerText }) => composerText);
  const isWide = useIsWideScreen();
  const replyId = useChat(({ overlays }) => overlays.reply?.id);
  const box = useRef<HTMLTextAreaElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever chooses what to answer writes next
  useEffect(() => {
    // On touch screens the keyboard would cover the messages that the person wants to read.
    if (matchMedia("(pointer: coarse)").matches) return;
    const frame = requestAnimationFrame(() => box.current?.focus({ preventScroll: true }));
    return () => cancelAnimationFrame(frame);
  }, [replyId]);
  const sendOnEnter = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing || !isWide) return;
    event.preventDefault();
    sendTypedText(store);
  };
  return (
    // The field grows with its text. In browsers that can't do this, an invisible copy of the text stretches the grid,
    // so that nothing has to be measured while somebody types.
    <div className="grid max-h-24 min-w-0 flex-1 scroll-py-2.5 overflow-y-auto rounded-[22px] border border-line bg-surface-2 text-input focus-within:border-ink">
      <textarea
        ref={box}
        rows={1}
        aria-label="Mensaje"
        placeholder="Escribe un mensaje..."
        autoCapitalize="sentences"
        value={text}
        onChange={({ target }) => updateComposerText(store, target.value)}
        onKeyDown={sendOnEnter}
        className={`${TEXT_STYLE} field-sizing-content resize-none overflow-hidden bg-transparent text-ink outline-none placeholder:text-muted`}
      />
      <div aria-hidden className={`${TEXT_STYLE} invisible whitespace-pre-wrap supports-[field-sizing:content]:hidden`}>
        {`${text} `}
      </div>
    </div>
  );
}

const TEXT_STYLE = "col-start-1 row-start-1 min-w-0 px-4 py-2.5 leading-[22px] [overflow-wrap:anywhere]";

export function updateComposerText(store: ChatStore, typed: string): void {
  const composerText = store.getState().composerText ? typed : capitalizeFirstLetter(typed);
  store.setState({ composerText });
  noteTyping(store, composerText);
}

const capitalizeFirstLetter = (text: string) => text.charAt(0).toLocaleUpperCase("es-CO") + text.slice(1);
