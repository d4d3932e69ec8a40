import { expect, test } from "vitest";
import { describeChatMessage, getChatMessagePreview, normalizeChatMessage } from "./chatMessage";

test.each([
  { message: { type: "image", viewOnce: true }, preview: "Foto (1 vez)" },
  { message: { type: "image", text: "mira" }, preview: "Foto" },
  { message: { type: "audio" }, preview: "Nota de voz" },
  { message: { type: "file", fileName: "lista.pdf" }, preview: "lista.pdf" },
  { message: { type: "file" }, preview: "Archivo" },
  { message: { text: "Hola" }, preview: "Hola" },
  { message: null, preview: "" },
] as const)("the list shows $message as '$preview'", ({ message, preview }) => {
  expect(getChatMessagePreview(message)).toBe(preview);
});

test("where somebody must be able to read something, a message without words has some too", () => {
  expect([null, { type: "authorization" } as const, {}].map(describeChatMessage)).toEqual([
    "Sin mensajes",
    "Solicitud de autorización",
    "",
  ]);
});

test("an old message gets what it lacks, and loses what isn't known", () => {
  const stored = { fromProfileId: "ana", text: "Hola", timestamp: "2026-03-05T14:07:00.000Z", colour: "red" };
  const message = normalizeChatMessage({ id: "m1", ...stored }, { senderId: "luis", senderName: "Luis" });
  expect(message).toEqual({
    id: "m1",
    type: "text",
    text: "Hola",
    senderId: "ana",
    senderName: "Luis",
    createdAt: stored.timestamp,
    timestamp: expect.stringMatching(/\d\d:07/),
    status: "delivered",
    reactions: [],
    readBy: [],
    saved: false,
    savedBy: [],
    replyTo: null,
    edited: false,
    fileUrl: "",
    fileName: "",
    viewOnce: false,
    viewedBy: [],
  });
  expect(normalizeChatMessage({}).id).not.toBe(normalizeChatMessage({}).id);
});

test.each([
  { fileUrl: "data:application/pdf;base64,AAAA", isKept: true },
  { fileUrl: "https://elsewhere.example/virus", isKept: false },
  { fileUrl: "javascript:alert(1)", isKept: false },
])("a message carries $fileUrl: $isKept", ({ fileUrl, isKept }) => {
  expect(normalizeChatMessage({ fileUrl }).fileUrl).toBe(isKept ? fileUrl : "");
});
