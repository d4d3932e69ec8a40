import { describeChatMessage } from "../records/chatMessage";
import { getOpenThread, listOwnThreads, openThread, useChat, useChatStore } from "./chatState";

export function PlainThreadList() {
  const store = useChatStore();
  const threads = useChat((state) => state.threads);
  return listOwnThreads({ ...store.getState(), threads }).map(({ id, name, messages }) => (
    <button
      key={id}
      type="button"
      data-quorvi-chat-thread-row="true"
      onClick={() => openThread(store, id)}
      className="block w-full truncate border-line border-b px-4 py-3 text-left"
    >
      {name || id}: {describeChatMessage(messages.at(-1))}
    </button>
  ));
}

export function PlainConversation() {
  const thread = useChat(getOpenThread);
  return thread?.messages.slice(-50).map((message) => <p key={message.id}>{describeChatMessage(message)}</p>);
}
