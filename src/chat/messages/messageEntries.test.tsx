import { expect, test, vi } from "vitest";
import { type ChatFeatures, defaultChatHost } from "../app/chatHost";
import { createChatStore } from "../app/chatState";
import { buildChatParticipant } from "../chatParticipant";
import { type ChatMessage, normalizeChatMessage } from "../records/chatMessage";
import { type ChatThread, emptyThread } from "../records/chatThread";
import { pinMessage, saveMessage } from "./messageActions";
import { listMessageEntries } from "./messageEntries";

interface Conversation {
  type?: ChatThread["type"];
  features?: Partial<ChatFeatures>;
  onPersistThreads?: () => Promise<unknown>;
}

/** Opens a conversation of Ana's with this last message. */
function openConversation(last: Partial<ChatMessage>, { type = "direct", ...host }: Conversation = {}) {
  const users = ["ana", "luis"].map((id) => buildChatParticipant({ id, name: id }));
  const createdAt = new Date().toISOString();
  const message = normalizeChatMessage({ id: "m1", senderId: "luis", text: "Hola", createdAt, ...last });
  const thread = { ...emptyThread, id: "c_1", type, participants: ["ana", "luis"], createdAt, updatedAt: createdAt };
  const store = createChatStore({ ...defaultChatHost, ...host, users, currentUser: users[0] ?? null });
  store.setState({ threads: [{ ...thread, messages: [message] }], openThreadId: "c_1" });
  return { store, message };
}

const KEEPING = ["Guardar mensaje", "Anclar mensaje"];

test.each<Conversation & { what: string; last: Partial<ChatMessage>; entries: string[] }>([
  {
    what: "somebody else's text",
    last: {},
    entries: ["Responder", "Reenviar", "Copiar", "Seleccionar texto", ...KEEPING],
  },
  {
    what: "one's own last text, saved",
    last: { senderId: "ana", savedBy: ["ana"] },
    entries: ["Responder", "Reenviar", "Copiar", "Seleccionar texto", "Quitar guardado", "Anclar mensaje", "Editar"],
  },
  {
    what: "a request in a group",
    last: { type: "authorization" },
    type: "group",
    entries: ["Responder", "Responder en privado", "Reenviar", "Seleccionar texto", ...KEEPING],
  },
  {
    what: "a message of somebody who has left the group",
    last: { senderId: "eva", type: "audio", fileUrl: "data:audio/webm;base64,AA" },
    type: "group",
    entries: ["Responder", "Reenviar", ...KEEPING, "Guardar dispositivo", "Compartir..."],
  },
  {
    what: "a photo to be seen once",
    last: { type: "image", viewOnce: true, fileUrl: "data:image/png;base64,AA" },
    entries: ["Responder", "Reenviar", ...KEEPING],
  },
  {
    what: "a document that leads to another site",
    last: { type: "file", fileUrl: "https://example.com/factura.pdf" },
    entries: ["Responder", ...KEEPING],
  },
  {
    what: "a text where little is allowed",
    last: { senderId: "ana" },
    features: { enableSaving: false, enablePinning: false, enableMessageEditing: false },
    entries: ["Responder", "Reenviar", "Copiar", "Seleccionar texto"],
  },
])("the menu of $what: $entries", ({ last, entries, ...conversation }) => {
  const { store, message } = openConversation(last, conversation);
  expect(listMessageEntries(store, message).map(({ label }) => label)).toEqual(entries);
});

test("a private answer to the group is written in the conversation with its author", async () => {
  const { store, message } = openConversation({}, { type: "group" });
  listMessageEntries(store, message)
    .find(({ label }) => label === "Responder en privado")
    ?.open();
  const { threads, openThreadId, overlays } = store.getState();
  expect(threads.find(({ id }) => id === openThreadId)).toMatchObject({
    type: "direct",
    participants: ["ana", "luis"],
  });
  expect(overlays.reply).toBe(message);
});

test.each([
  { change: saveMessage, done: "Estado de guardado cambiado", failure: "No se pudo guardar el mensaje" },
  { change: pinMessage, done: "Mensaje anclado actualizado", failure: "No se pudo anclar" },
])("the chat says '$done', or '$failure' where it was refused", async ({ change, done, failure }) => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const toldBy = async (onPersistThreads: () => Promise<unknown>) => {
    const { store, message } = openConversation({}, { onPersistThreads });
    await change(store, message);
    return store.getState().toast;
  };
  expect(await toldBy(() => Promise.resolve())).toBe(done);
  const refuse = () => Promise.reject(new Error("refused"));
  expect(await toldBy(refuse)).toBe(failure);
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  expect(await toldBy(refuse)).toBe("No se pudo sincronizar el chat");
  vi.restoreAllMocks();
});
