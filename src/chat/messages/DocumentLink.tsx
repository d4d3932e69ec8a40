import { FileText } from "lucide-react";
import { useChatStore } from "../app/chatState";
import { type ChatMessage, describeChatMessage } from "../records/chatMessage";
import { saveToDevice } from "./attachedFile";

/** Shows the document of a message. Pressing it saves the file. */
export function DocumentLink({ message, className }: { message: ChatMessage; className: string }) {
  const store = useChatStore();
  return (
    <a
      href={message.fileUrl}
      download={message.fileName}
      onClick={(event) => {
        // In the Android shell a link can't save files, so this is done in code.
        event.preventDefault();
        void saveToDevice(store, message);
      }}
      className={`flex items-center underline-offset-2 hover:underline ${className}`}
    >
      <FileText size={20} strokeWidth={1.8} aria-hidden className="shrink-0" />
      <span className="min-w-0">{describeChatMessage(message)}</span>
    </a>
  );
}
