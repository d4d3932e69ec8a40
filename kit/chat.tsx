import { useMemo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import QuorviChatApp from "../src/chat/app/QuorviChatApp";
import type { ChatThread } from "../src/chat/records/chatThread";
import { getContrastTextColor } from "../src/core/rules/colours";
import { useWindowEvent } from "./chatEvents";
import { findPerson, inventMessage, inventThreads, people } from "./chatThreads";

const options = new URLSearchParams(location.search);
const isSupport = options.has("soporte");
const isDark = options.has("oscuro");
const colour = options.get("color") ? `#${options.get("color")}` : "#0f766e";
const currentUser = findPerson(options.get("perfil") ?? "ana");
const CLOUD_MS = 300;

/**
 * The chat of a store's team, without a backend: what is written stays until the page is loaded anew.
 *
 *   /kit/?chat&mensajes=5000       a long conversation
 *   /kit/?chat&soporte&oscuro      as support sees it, by night
 *   /kit/?chat&perfil=luis         as somebody else of the team; `&nueva` for a store that has written nothing yet
 *
 * The window's event `kit-chat-message` brings a message of somebody else into the open conversation.
 */
export function Chat() {
  const [threads, setThreads] = useState(() =>
    options.has("nueva") ? [] : inventThreads(Number(options.get("mensajes") ?? 40)),
  );
  const [openThreadId, setOpenThreadId] = useState("");
  const users = useMemo(() => people, []);
  useWindowEvent("kit-chat-message", () =>
    // At once, so that the time which it takes can be measured.
    flushSync(() =>
      setThreads((known) => known.map((thread) => (thread.id === openThreadId ? addAnswer(thread) : thread))),
    ),
  );

  /** As from a cloud: none of it is the same object as before. What was changed meanwhile is still on its way. */
  const newest = useRef<ChatThread[]>(undefined);
  const storeThreads = async (changed: ChatThread[]) => {
    newest.current = changed;
    await new Promise((resolve) => setTimeout(resolve, CLOUD_MS));
    if (newest.current === changed) setThreads(structuredClone(changed));
  };
  return (
    <div
      className={`quorvi-app-shell h-dvh bg-app pt-(--quorvi-safe-top) text-ink ${isDark ? "quorvi-dark" : ""}`}
      style={{ "--store-primary-color": colour, "--store-primary-contrast": getContrastTextColor(colour) } as object}
    >
      <QuorviChatApp
        title={isSupport ? "Soporte" : "Chats"}
        currentUser={currentUser}
        users={users}
        threads={threads}
        onPersistThreads={storeThreads}
        onUpdateCurrentUser={async () => {}}
        onActiveChatChange={({ threadId }) => setOpenThreadId(threadId)}
        supportMode={isSupport}
        enableNewChats={!isSupport}
        themeColor={colour}
        themeContrast={getContrastTextColor(colour)}
        introStorageKey={options.has("nueva") ? "kit-chat-intro" : ""}
        introMessage="Los mensajes se borran a los 15 días. Los anclados y guardados se quedan."
      />
    </div>
  );
}

function addAnswer(thread: ChatThread): ChatThread {
  const senderId = thread.participants.find((id) => id !== currentUser.id) ?? "";
  const message = inventMessage({ senderId, text: `¿Y esto? ${thread.messages.length}` }, new Date());
  return { ...thread, messages: [...thread.messages, message], updatedAt: message.createdAt };
}
