/*
 * Picks the photos and the documents out of a conversation's messages for two tabs of the info
 * panel. Both lists are derived on each render, keep the order of the messages and show a short
 * text when nothing is left.
 */
import { EmptyPlace } from "../../ui/EmptyPlace";
import { openOverlay, useChatStore } from "../app/chatState";
import { DocumentLink } from "../messages/DocumentLink";
import { type ChatMessage, formatChatTime } from "../records/chatMessage";

interface SharedProps {
  messages: readonly ChatMessage[];
}

/** Shows all photos except those that each person can open only once. */
export function SharedPhotos({ messages }: SharedProps) {
  const store = useChatStore();
  // View-once photos must stay out, since a thumbnail here would show them again and again.
  // Messages without a file address are dropped too, as there would be nothing to load. The photos
  // that remain open in the `viewOnceImage` overlay all the same, which receives just the address.
  const photos = messages.filter(({ type, viewOnce, fileUrl }) => type === "image" && !viewOnce && fileUrl);
  if (!photos.length) return <EmptyPlace text="No hay fotos" />;
  return (
    <ul className="grid grid-cols-3 gap-1">
      {photos.map(({ id, fileUrl, senderName, createdAt }) => (
        <li key={id}>
          <button
            type="button"
            aria-label={`Foto de ${senderName}, ${formatChatTime(createdAt)}`}
            onClick={() => openOverlay(store, "viewOnceImage", fileUrl)}
            className="block aspect-square w-full overflow-hidden rounded-control bg-surface-2"
          >
            <img src={fileUrl} alt="" loading="lazy" decoding="async" className="size-full object-cover" />
          </button>
        </li>
      ))}
    </ul>
  );
}

export function SharedFiles({ messages }: SharedProps) {
  // A file message without an address has nothing to open, so it gets no row.
  const files = messages.filter(({ type, fileUrl }) => type === "file" && fileUrl);
  if (!files.length) return <EmptyPlace text="No hay documentos" />;
  return (
    <ul className="divide-y divide-line">
      {files.map((file) => (
        <li key={file.id}>
          <DocumentLink message={file} className="min-h-13 gap-3 py-2" />
        </li>
      ))}
    </ul>
  );
}
