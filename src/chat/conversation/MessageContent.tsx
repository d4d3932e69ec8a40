/*
 * Turns a message into what stands inside its bubble, chosen by the message's type. A message that
 * needs a file but has no address ends early as a short description, so the branches for audio,
 * photos and documents can count on one. Text passes through Words, which adds a card for the
 * first link. Photos are buttons that open an overlay or go through openOnce, and a double click
 * on a button isn't taken as a reply by the bubble.
 */
import { Eye, EyeOff, Link } from "lucide-react";
import { openOverlay, useChatStore } from "../app/chatState";
import { DocumentLink } from "../messages/DocumentLink";
import { openOnce } from "../messages/messageActions";
import { type ChatMessage, describeChatMessage, isTextMessage } from "../records/chatMessage";
import { VoiceNote } from "./VoiceNotePlayer";

interface MessageContentProps {
  message: ChatMessage;
  userId: string;
}

export function MessageContent({ message, userId }: MessageContentProps) {
  const { type, text, fileUrl, viewOnce } = message;
  // The file's address was removed, because it wasn't one that a chat may open.
  if (!isTextMessage(message) && !fileUrl)
    return <span className="italic opacity-75">{describeChatMessage(message)}</span>;
  switch (type) {
    case "audio":
      return <VoiceNote message={message} />;
    case "image":
      // A photo for one view must not reach Photo, which would show the picture in the list
      // straight away.
      return viewOnce ? <PhotoForOnce message={message} userId={userId} /> : <Photo source={fileUrl} />;
    case "file":
      return <DocumentLink message={message} className="gap-2 py-1" />;
    default:
      // Also takes any type without a case of its own, and shows its text. Only "authorization" is
      // set in bold.
      return <Words text={text} isStrong={type === "authorization"} />;
  }
}

function Words({ text, isStrong }: { text: string; isStrong: boolean }) {
  // Bold messages never get a card, even if their text contains a link. An empty address leaves
  // the card out.
  const address = isStrong ? "" : findFirstUrl(text);
  return (
    <>
      <span className={`whitespace-pre-wrap ${isStrong ? "font-semibold" : ""}`}>{text}</span>
      {address && <LinkCard address={address} />}
    </>
  );
}

/**
 * Takes everything up to the next white space. Only http and https match, in upper or lower case,
 * so the card's link never starts with another scheme. Without a match the result is empty.
 */
export const findFirstUrl = (text: string): string => /https?:\/\/\S+/i.exec(text)?.[0] ?? "";

const LinkCard = ({ address }: { address: string }) => (
  <span className="my-1.5 flex items-center gap-2 rounded-control bg-current/10 px-2.5 py-2 text-small">
    <Link size={16} aria-hidden className="shrink-0" />
    <span className="min-w-0 flex-1">
      <span className="block font-semibold">Enlace compartido</span>
      <span className="block truncate opacity-80">{address}</span>
    </span>
    <a href={address} target="_blank" rel="noopener noreferrer" className="shrink-0 py-1 font-semibold underline">
      Abrir
    </a>
  </span>
);

function Photo({ source }: { source: string }) {
  const store = useChatStore();
  return (
    <button
      type="button"
      aria-label="Ver foto"
      onClick={() => openOverlay(store, "viewOnceImage", source)}
      className="-mx-1.5 my-0.5 block w-[calc(100%+0.75rem)]"
    >
      <img src={source} alt="" draggable={false} className="max-h-64 min-h-16 w-full rounded-card object-cover" />
    </button>
  );
}

function PhotoForOnce({ message, userId }: MessageContentProps) {
  const store = useChatStore();
  // Decided for each person by the message's own list, so the button gives way to the note as soon
  // as the list contains this user's id. Until then no image is rendered here.
  if (message.viewedBy.includes(userId)) {
    return (
      <span className="inline-flex items-center gap-2 py-1 italic opacity-75">
        <EyeOff size={18} aria-hidden /> Destruida
      </span>
    );
  }
  return (
    <button
      type="button"
      onClick={() => openOnce(store, message)}
      className="inline-flex min-h-10 items-center gap-2 font-semibold"
    >
      <Eye size={18} aria-hidden /> Ver foto 1 vez
    </button>
  );
}
