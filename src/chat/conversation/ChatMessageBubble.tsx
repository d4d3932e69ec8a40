import { Check, CheckCheck, Reply, Star } from "lucide-react";
import { type MouseEvent, memo } from "react";
import type { LongPressProps } from "../../ui/gestures/longPressBindings";
import { matchesMedia } from "../../ui/gestures/longPressInput";
import { openOverlay, useChatStore } from "../app/chatState";
import { highlightMessage } from "../messages/highlightMessage";
import { openMessageMenu } from "../messages/messageActions";
import { isSavedBy } from "../messages/messageChanges";
import { type ChatMessage, formatChatTime, isTextMessage, type QuotedMessage } from "../records/chatMessage";
import { MessageContent } from "./MessageContent";

interface ChatMessageBubbleProps {
  message: ChatMessage;
  /** The day, shown above its first message. Empty for other messages. */
  day: string;
  isOwn: boolean;
  userId: string;
  /** The author's name, shown above the messages of others in a group. */
  author: string;
  /** True when the author has a profile that can be opened. */
  isKnown: boolean;
  isTinted: boolean;
  /** True when the sender can see whether the message was read. */
  showsReading: boolean;
  getLongPressProps: (context: { id: string }) => LongPressProps;
}

/** Shows one message. It renders again only when its props change, so these should be simple values. */
export const ChatMessageBubble = memo(function ChatMessageBubble(props: ChatMessageBubbleProps) {
  const { message, day, isOwn, userId, author, isTinted, getLongPressProps } = props;
  const store = useChatStore();
  const openMenu = ({ clientX: x, clientY: y }: MouseEvent) => {
    if (matchesMedia("(hover: hover) and (pointer: fine)")) openMessageMenu(store, message.id, { x, y });
  };
  const reply = (event: MouseEvent) => {
    event.stopPropagation();
    // Two quick presses on a control, such as the speed of a voice note, aren't a reply.
    const isOnControl = event.target instanceof Element && event.target.closest("button, a, input") !== null;
    if (!isOnControl) openOverlay(store, "reply", message);
  };
  const colours = isOwn
    ? "rounded-br-[4px] bg-(--chat-primary-color) text-(--chat-primary-contrast)"
    : "rounded-bl-[4px] bg-line/60 text-ink dark:bg-surface-2";
  return (
    <li>
      {day && <DaySeparator>{day}</DaySeparator>}
      <div
        {...getLongPressProps({ id: message.id })}
        tabIndex={-1}
        data-message-id={message.id}
        data-quorvi-long-press-context="chat-message"
        data-quorvi-long-press-id={message.id}
        onContextMenuCapture={openMenu}
        className={`group/row -outline-offset-2 relative flex select-none px-3 py-0.5 transition-colors duration-300 md:px-6 ${isOwn ? "justify-end" : ""} ${isTinted ? "bg-info/15" : ""}`}
      >
        <ReplySymbol />
        <div className="max-w-[85%] translate-x-[calc(var(--swipe,0)*-1px)] transition-transform duration-300 ease-out group-data-swiped/row:transition-none sm:max-w-[75%] md:max-w-[max(65%,248px)] lg:max-w-[max(55%,248px)]">
          {/* biome-ignore lint/a11y/noStaticElementInteractions: the keyboard answers by the message's menu */}
          <div
            onDoubleClick={reply}
            className={`relative flow-root min-w-30 rounded-sheet px-3 py-1.5 wrap-anywhere ${colours} ${message.reactions.length ? "mb-4" : ""}`}
          >
            {author && !isOwn && <Author name={author} {...props} />}
            {message.replyTo && <Quote quoted={message.replyTo} />}
            <MessageContent message={message} userId={userId} />
            <Marks {...props} />
            {message.reactions.length > 0 && <Reactions message={message} isOwn={isOwn} />}
          </div>
        </div>
      </div>
    </li>
  );
});

const DaySeparator = ({ children }: { children: string }) => (
  <div className="my-3 text-center">
    <span className="rounded-full bg-surface-2 px-3 py-1 text-caption text-muted">{children}</span>
  </div>
);

/** The icon that appears behind a message while a finger moves it to the left. */
const ReplySymbol = () => (
  <span
    aria-hidden
    className="absolute top-1/2 right-3 hidden size-8 -translate-y-1/2 scale-[calc(0.82+min(0.18,var(--swipe)/420))] place-items-center rounded-full bg-surface-2 text-ink opacity-[min(1,var(--swipe)/70)] group-data-swiped/row:grid"
  >
    <Reply size={16} />
  </span>
);

function Author({ name, message, isKnown }: ChatMessageBubbleProps & { name: string }) {
  const store = useChatStore();
  const showProfile = () => {
    const user = store.getState().users.get(message.senderId);
    if (user) openOverlay(store, "profile", { user, isEditing: false });
  };
  const className = "block max-w-full truncate font-semibold text-caption text-muted";
  if (!isKnown) return <span className={className}>{name}</span>;
  return (
    <button type="button" onClick={showProfile} className={`${className} hover:underline`}>
      {name}
    </button>
  );
}

function Quote({ quoted: { id, senderName, text } }: { quoted: QuotedMessage }) {
  const store = useChatStore();
  return (
    <button
      type="button"
      onClick={() => highlightMessage(store, id)}
      className="my-1 block w-full rounded-control border-current/50 border-l-3 bg-current/10 px-2 py-1 text-left text-small"
    >
      <span className="block truncate font-semibold">{senderName}</span>
      <span className="line-clamp-2 opacity-80">{text}</span>
    </button>
  );
}

/**
 * Shows the time and the state in the lower right corner. If the last line of the text leaves space, they stand beside
 * it.
 */
function Marks({ message, isOwn, userId, showsReading }: ChatMessageBubbleProps) {
  const place = isTextMessage(message) ? "float-right mt-1.5 ml-3" : "justify-end";
  return (
    <span className={`${place} -mb-0.5 flex items-center gap-1 text-[0.6875rem] leading-4 tabular-nums`}>
      {isSavedBy(message, userId) && <Star role="img" aria-label="Guardado" size={11} fill="currentColor" />}
      {message.edited && <span className="opacity-70">editado</span>}
      <span className="opacity-70">{formatChatTime(message.createdAt)}</span>
      {isOwn && <Ticks status={message.status === "read" && !showsReading ? "delivered" : message.status} />}
    </span>
  );
}

const ticks = {
  sent: { label: "Enviado", Icon: Check, colour: "opacity-70" },
  delivered: { label: "Entregado", Icon: CheckCheck, colour: "opacity-70" },
  /** Light blue, adjusted so that it is visible on the store's colour. */
  read: {
    label: "Leído",
    Icon: CheckCheck,
    colour: "text-[color-mix(in_oklab,#38bdf8,var(--chat-primary-contrast)_25%)]",
  },
};

function Ticks({ status }: Pick<ChatMessage, "status">) {
  const { label, Icon, colour } = ticks[status];
  return <Icon role="img" aria-label={label} size={15} className={colour} />;
}

function Reactions({ message, isOwn }: Pick<ChatMessageBubbleProps, "message" | "isOwn">) {
  const store = useChatStore();
  const emojis = [...new Set(message.reactions.map(({ emoji }) => emoji))];
  return (
    <button
      type="button"
      aria-label={`Reacciones: ${emojis.join(" ")}`}
      onClick={() => openOverlay(store, "reactions", message)}
      className={`absolute -bottom-4 flex h-6 items-center gap-0.5 rounded-full border border-line bg-surface px-1.5 text-ink text-small ${isOwn ? "left-2" : "right-2"}`}
    >
      {emojis.join("")}
    </button>
  );
}
