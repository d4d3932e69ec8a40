/*
 * Checks how direct chats and groups are started, against a real chat store with a mocked function
 * for saving. Each test builds its own store through `openChat`, so no conversations pass from one
 * test to the next.
 */
import { expect, test, vi } from "vitest";
import { defaultChatHost } from "../app/chatHost";
import { type ChatStore, createChatStore, openOverlay } from "../app/chatState";
import { buildChatParticipant } from "../chatParticipant";
import { normalizeChatMessage } from "../records/chatMessage";
import { type ChatThread, emptyThread } from "../records/chatThread";
import { createGroupChat, openDirectChat } from "./newChats";

/**
 * The cast is needed because `map` returns an array of unknown length, not a pair.
 */
const [ana, luis] = ["ana", "luis"].map((id) => buildChatParticipant({ id, name: id })) as [ChatUserOf, ChatUserOf];
type ChatUserOf = ReturnType<typeof buildChatParticipant>;

function openChat(threads: ChatThread[] = []): { store: ChatStore; onPersistThreads: ReturnType<typeof vi.fn> } {
  const onPersistThreads = vi.fn(async () => {});
  const store = createChatStore({ ...defaultChatHost, currentUser: ana, users: [ana, luis], onPersistThreads });
  // The threads are put straight into the state, so this setup makes no call to the mock through
  // `commitThreads`.
  store.setState({ threads });
  return { store, onPersistThreads };
}

test("two people have one conversation, however often one of them begins it", async () => {
  const { store, onPersistThreads } = openChat();
  openOverlay(store, "profile", { user: luis, isEditing: false });
  const id = await openDirectChat(store, luis);
  expect(id).toMatch(/^c_\d+_[a-z0-9]{6}$/);
  expect(store.getState()).toMatchObject({ openThreadId: id, overlays: {} });
  // The second call must find the conversation that the first one made. It returns the same id and
  // saves nothing, which is why one call to the mock is expected in total.
  expect(await openDirectChat(store, luis)).toBe(id);
  expect(onPersistThreads).toHaveBeenCalledTimes(1);
  expect(onPersistThreads).toHaveBeenCalledWith([
    expect.objectContaining({ id, type: "direct", participants: ["ana", "luis"], messages: [], lastMessage: "" }),
  ]);
});

test("a conversation whose old messages are gone is still that of these two, and a group never is", async () => {
  const old = normalizeChatMessage({ text: "Hola", createdAt: "2020-01-01T10:00:00.000Z" });
  // The participants stand in the opposite order to the one `openDirectChat` builds, so the match
  // must not depend on order. The group has the same two people and comes first in the list, so it
  // would be found if the type were ignored.
  const thread = { ...emptyThread, participants: ["luis", "ana"], createdAt: "", updatedAt: "" };
  const { store } = openChat([
    { ...thread, id: "both", type: "group" },
    { ...thread, id: "first", messages: [old] },
  ]);
  // Starting a group commits the whole list, and this is the step after which the message from
  // 2020 is gone. The direct chat must then be recognised without any messages.
  await createGroupChat(store, { name: "", memberIds: ["luis"] });
  expect(store.getState().threads.find(({ id }) => id === "first")?.messages).toEqual([]);
  expect(await openDirectChat(store, luis)).toBe("first");
});

test("a group keeps the order in which its members were chosen, and has a name", async () => {
  const { store } = openChat();
  // The name has only spaces, so the default takes its place. The id "eva" belongs to no known
  // user but is kept, since the members are not looked up.
  const id = await createGroupChat(store, { name: "  ", memberIds: ["luis", "eva"] });
  const group = { type: "group", name: "Nuevo grupo", participants: ["ana", "luis", "eva"], createdBy: "ana" };
  expect(store.getState()).toMatchObject({ openThreadId: id, threads: [{ id, ...group }] });
  expect(id).toMatch(/^g_/);
});
