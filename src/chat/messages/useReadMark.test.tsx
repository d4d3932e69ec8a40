import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { defaultChatHost } from "../app/chatHost";
import { ChatContext, createChatStore } from "../app/chatState";
import { takeHost } from "../app/takeHost";
import { buildChatParticipant } from "../chatParticipant";
import { normalizeChatMessage } from "../records/chatMessage";
import { type ChatThread, emptyThread } from "../records/chatThread";
import { useReadMark } from "./useReadMark";

function OpenConversation() {
  useReadMark();
  return null;
}

test("what somebody reads is noted once for what is new, also while the cloud still doesn't know it", () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const onPersistThreads = vi.fn((_threads: ChatThread[]) => Promise.resolve());
  const currentUser = buildChatParticipant({ id: "ana", name: "Ana" });
  const receive = (...ids: string[]) => {
    const createdAt = new Date().toISOString();
    const messages = ids.map((id) => normalizeChatMessage({ id, senderId: "luis", createdAt }));
    const thread = {
      ...emptyThread,
      id: "c_1",
      participants: ["ana", "luis"],
      messages,
      createdAt,
      updatedAt: createdAt,
    };
    takeHost(store, { ...defaultChatHost, currentUser, threads: [thread], onPersistThreads });
  };
  const store = createChatStore(defaultChatHost);
  receive("m1");
  store.setState({ openThreadId: "c_1" });
  const root = createRoot(document.createElement("div"));
  act(() =>
    root.render(
      <ChatContext value={store}>
        <OpenConversation />
      </ChatContext>,
    ),
  );
  expect(onPersistThreads).toHaveBeenCalledTimes(1);
  expect(onPersistThreads.mock.lastCall?.[0][0]?.messages[0]).toMatchObject({ status: "read", readBy: ["ana"] });
  act(() => receive("m1"));
  expect(onPersistThreads).toHaveBeenCalledTimes(1);
  act(() => receive("m1", "m2"));
  expect(onPersistThreads).toHaveBeenCalledTimes(2);
  act(() => root.unmount());
});
