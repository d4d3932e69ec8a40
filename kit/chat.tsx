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
 * The chat of a store's team, without a backend. Messages are kept until the page is reloaded.
 *
 *   /kit/?chat&mensajes=5000       a long conversation
 *   /kit/?chat&soporte&oscuro      as support sees it, in dark colours
 *   /kit/?chat&perfil=luis         as another member of the team; `&nueva` for a store without any messages
 *
 * The event `kit-chat-message` on the window adds somebody else's message to the open conversation.
 */
export function Chat() {
  const [threads, setThreads] = useState(() =>
    options.has("nueva") ? [] : inventThreads(Number(options.get("mensajes") ?? 40)),
  );
  const [openThreadId, setOpenThreadId] = useState("");
  const users = useMemo(() => people, []);
  useWindowEvent("kit-chat-message", () =>
    // Drawn at once, so that the time it takes can be measured.
    flushSync(() =>
      setThreads((known) => known.map((thread) => (thread.id === openThreadId ? addAnswer(thread) : thread))),
    ),
  );

  /** Like the cloud, this returns new objects each time, and only the answer to the latest change is shown. */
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
