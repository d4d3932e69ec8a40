/*
 * Saves a group's name and photo in a real chat store, where cropping is replaced by a mock that
 * hands out a ready data URL or an error. One test follows changes that are accepted, the other
 * the two ways in which a photo is refused. Both look at what the call returns, at the threads and
 * at the toast.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { defaultChatHost } from "../app/chatHost";
import { type ChatStore, createChatStore } from "../app/chatState";
import { buildChatParticipant } from "../chatParticipant";
import { normalizeChatMessage } from "../records/chatMessage";
import { type ChatThread, emptyThread } from "../records/chatThread";
import { cropChatAvatar } from "./cropChatAvatar";
import { saveGroup } from "./saveGroup";

vi.mock("./cropChatAvatar");
// The `void` matters: Vitest calls a function returned from `beforeEach` as a clean-up, and
// `mockReset` returns the mock, which is a function.
beforeEach(() => void vi.mocked(cropChatAvatar).mockReset());

const photo = { src: "data:,", scale: 1, offsetX: 0, offsetY: 0 };
const now = new Date().toISOString();
const group: ChatThread = {
  ...emptyThread,
  id: "g",
  type: "group",
  name: "Caja",
  avatar: "data:old",
  participants: ["ana"],
  createdAt: now,
  updatedAt: now,
};
const openChat = (thread = group): ChatStore =>
  createChatStore({ ...defaultChatHost, currentUser: buildChatParticipant({ id: "ana" }), threads: [thread] });

test.each([
  { name: "  ", draft: null, shown: { name: "Caja", avatar: "data:old" } },
  { name: " Bodega ", draft: photo, shown: { name: "Bodega", avatar: "data:new" } },
])("a group saved as '$name' is shown as $shown", async ({ name, draft, shown }) => {
  vi.mocked(cropChatAvatar).mockResolvedValue("data:new");
  const store = openChat();
  expect(await saveGroup(store, "g", { name, photo: draft })).toBe(true);
  expect(store.getState().threads).toMatchObject([shown]);
  // The call resolves before the change is stored, and this toast comes only afterwards, so the
  // test has to poll for it.
  await expect.poll(() => store.getState().toast).toBe("Grupo actualizado");
});

test("a photo that can't be read, or has no room in the store's chats, changes nothing", async () => {
  const fileUrl = `data:application/pdf;base64,${"A".repeat(880_000)}`;
  const full = { ...group, messages: [normalizeChatMessage({ type: "file", fileUrl, savedBy: ["ana"] })] };
  // The queued results are used in order: the first round of the loop gets the error, the second
  // the photo of more than 60,000 characters.
  vi.mocked(cropChatAvatar).mockRejectedValueOnce(new Error("image-load-failed"));
  vi.mocked(cropChatAvatar).mockResolvedValueOnce(`data:image/jpeg;base64,${"A".repeat(60_000)}`);
  for (const toast of [
    "No se pudo cargar la foto del grupo",
    "Los mensajes guardados y anclados llenan el chat: no caben más fotos",
  ]) {
    const store = openChat(full);
    expect(await saveGroup(store, "g", { name: "Bodega", photo })).toBe(false);
    expect(store.getState()).toMatchObject({ toast, threads: [{ name: "Caja", avatar: "data:old" }] });
  }
});
