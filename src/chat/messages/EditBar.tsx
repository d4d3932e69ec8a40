/*
 * Shows a text field for the message in the `editMessage` overlay and writes the result into the
 * open conversation. The typed words stay in the component until they are saved, so cancelling
 * only has to clear the overlay. Saving by button or by Enter takes the same path.
 */
import { Check, X } from "lucide-react";
import { useState } from "react";
import { getCloudTime } from "../../core/backend/cloudTime";
import { ChatButton } from "../app/ChatButton";
import { changeThread, closeOverlays, showChatToast, useChat, useChatStore } from "../app/chatState";
import { acceptText } from "../composer/sendTypedText";
import type { ChatMessage } from "../records/chatMessage";
import { editText } from "./messageChanges";

/** Edits the person's own last message, above the composer. */
export function EditBar() {
  const message = useChat(({ overlays }) => overlays.editMessage);
  // The key gives another message a fresh bar. Otherwise the field would keep the words of the one
  // before.
  return message && <OpenBar key={message.id} message={message} />;
}

function OpenBar({ message }: { message: ChatMessage }) {
  const store = useChatStore();
  const [words, setWords] = useState(message.text);
  const close = () => closeOverlays(store, "editMessage");
  const save = () => {
    // A blank or unaccepted text leaves the bar open with the words still in it.
    if (!words.trim() || !acceptText(store, words)) return;
    const now = getCloudTime();
    // The bar closes without waiting for this. The toast follows only if the change was stored.
    void changeThread(store, store.getState().openThreadId, (thread) => editText(thread, message.id, words, now)).then(
      (isStored) => isStored && showChatToast(store, "Mensaje editado"),
    );
    close();
  };
  return (
    <div className="flex shrink-0 items-end gap-1 border-line border-t bg-surface py-2 pr-2 pl-4">
      <label className="min-w-0 flex-1">
        <span className="mb-1 block font-semibold text-caption">Editando ultimo mensaje</span>
        <textarea
          // biome-ignore lint/a11y/noAutofocus: the person has just asked for it
          autoFocus
          rows={1}
          value={words}
          onChange={({ target }) => setWords(target.value)}
          onFocus={({ target }) => target.setSelectionRange(words.length, words.length)}
          onKeyDown={(event) => {
            // Shift and Enter make a new line. While an input method is composing, Enter confirms
            // the word and must not save.
            if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
            event.preventDefault();
            save();
          }}
          className="field-sizing-content max-h-24 w-full resize-none rounded-control border border-line bg-surface-2 px-3 py-2 text-input"
        />
      </label>
      <ChatButton label="Cancelar edición" onClick={close}>
        <X size={20} aria-hidden />
      </ChatButton>
      <ChatButton label="Guardar edición" onClick={save}>
        <Check size={20} aria-hidden />
      </ChatButton>
    </div>
  );
}
