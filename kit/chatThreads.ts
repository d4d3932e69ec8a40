/*
 * Invents the people and conversations for the chat, in the records that the chat itself uses.
 * `inventThreads` gathers them: a long talk of repeated lines, a mixture with many kinds of
 * message, and short or empty threads. Messages pass through `inventMessage`, which numbers them
 * and fills in the sender's name from `people`. Times count back from one moment taken when the
 * module loads, so they agree with each other.
 */
import { buildChatParticipant, type ChatUser } from "../src/chat/chatParticipant";
import { type ChatMessage, describeChatMessage, normalizeChatMessage } from "../src/chat/records/chatMessage";
import { type ChatThread, emptyThread, sortThreads } from "../src/chat/records/chatThread";
import { drawPhotos } from "./drawPhotos";

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;
const now = Date.now();
const ago = (ms: number) => new Date(now - ms).toISOString();

const [facePhoto, shelf, parcel, receipt] = drawPhotos(4, 640, 480) as [string, string, string, string];

/**
 * `seenAgo` is in milliseconds before `now`. The fields of `more` come last and win.
 */
const draftPerson = (
  id: string,
  name: string,
  role: string,
  seenAgo: number,
  more: Partial<ChatUser> = {},
): ChatUser => ({
  ...buildChatParticipant({ id, name, updatedAt: ago(seenAgo) }),
  role,
  ...more,
});

/**
 * The order matters: the first person is the fallback of `findPerson`, and the first four write in
 * the team's conversation, so the fifth only takes part in it.
 */
export const people: ChatUser[] = [
  draftPerson("ana", "Ana Torres", "Administradora", 0, { phone: "300 123 4567", bio: "En la tienda de 8 a 5" }),
  draftPerson("luis", "Luis Gómez", "Cajero", MINUTE_MS, { avatar: facePhoto, bio: "Disponible" }),
  draftPerson("eva", "Eva Ríos", "Vendedora", 40 * MINUTE_MS),
  draftPerson("marta", "Marta Lucía Betancourt Echeverry", "Domicilios", 3 * DAY_MS),
  draftPerson("jose", "José Peña", "Bodega", 8 * DAY_MS),
];

export const findPerson = (id: string): ChatUser =>
  people.find((person) => person.id === id) ?? (people[0] as ChatUser);

/**
 * Shared by all conversations, so ids don't repeat between them. The parameter of `inventThreads`
 * with the same name is a different value.
 */
let messageCount = 0;

/**
 * The message is spread last, so its own `id` or `createdAt` would replace the invented one. The
 * name is looked up from the sender, with "luis" as default.
 */
export function inventMessage(message: Partial<ChatMessage>, at: Date): ChatMessage {
  const { senderId = "luis" } = message;
  const sender = { senderId, senderName: findPerson(senderId).name };
  return normalizeChatMessage({ id: `m${++messageCount}`, createdAt: at.toISOString(), ...sender, ...message });
}

const LINES = [
  "¿Quedan camisetas blancas en talla M?",
  "Sí, cuatro. Están en el segundo estante de la bodega.",
  "Un cliente pregunta si le guardamos dos hasta mañana",
  "Dale 👍",
  "Ya hice el cierre de caja. Sobraron $2.000, los dejé aparte con una nota.",
  "El domiciliario llega a las 4",
  "https://www.coordinadora.com/rastreo?guia=7391045 ahí se ve por dónde va el paquete de doña Gloria",
  "Perfecto, gracias",
  "Acuérdate de pedir bolsas medianas, rollos para la impresora y cinta.\nDe las bolsas quedan como veinte.",
  "Listo",
];

/** Creates a conversation whose newest message is a minute old. None of its messages is old enough to be deleted. */
function inventTalk(count: number, senderIds: string[]): ChatMessage[] {
  // Keeps long talks within 14 days. Forty messages are 7 minutes apart; 5,000 would exceed the
  // limit that way, so they get 20,160 / 5,000, about 4 minutes. A count of 0 gives an empty list.
  const pauseMs = Math.min(7 * MINUTE_MS, (14 * DAY_MS) / count);
  return Array.from({ length: count }, (_, place) => {
    const at = new Date(now - MINUTE_MS - (count - 1 - place) * pauseMs);
    // Each person writes two messages in a row: with four senders, places 0 and 1 belong to the
    // first, 2 and 3 to the second, and 8 starts over.
    const senderId = senderIds[Math.floor(place / 2) % senderIds.length];
    return inventMessage({ senderId, text: LINES[place % LINES.length], readBy: senderIds }, at);
  });
}

/** Creates one second of sound in the format of a recording. */
function inventSound(): string {
  const rate = 4_000;
  // Eleven words of 4 bytes fill the 44 bytes before the sound. The size in the second word leaves
  // out the first 8 bytes: 44 + 4,000 − 8 = 36 + 4,000.
  const header = [0x52494646, 36 + rate, 0x57415645, 0x666d7420, 16, 0x10001, rate, rate, 0x80001, 0x64617461, rate];
  const bytes = new DataView(new ArrayBuffer(44 + rate));
  const isText = [0, 2, 3, 9];
  // Words that hold text are written with the high byte first, so their letters stay in order. The
  // numbers need the low byte first, as WAV expects.
  for (const [place, word] of header.entries()) bytes.setUint32(place * 4, word, !isText.includes(place));
  // Samples of 8 bits are unsigned with silence at 128, so the wave moves between 88 and 168.
  for (let place = 0; place < rate; place++) bytes.setUint8(44 + place, 128 + 40 * Math.sin(place / 2));
  // `btoa` takes text with one character per byte. The bytes are passed as separate arguments,
  // which suits a short sound; engines limit how many a call can take.
  return `data:audio/wav;base64,${btoa(String.fromCharCode(...new Uint8Array(bytes.buffer)))}`;
}

/** Creates messages of every kind. */
function inventMixture(): ChatMessage[] {
  const minutesAgo = (minutes: number) => new Date(now - minutes * MINUTE_MS);
  // Created before the others because the reply below quotes its id and text.
  const question = inventMessage({ senderId: "luis", text: "¿Este es el que pidieron?" }, minutesAgo(50));
  const replyTo = { id: question.id, text: question.text, senderName: question.senderName };
  // Each entry starts with its age in minutes. They go from old to new, after the question at 50,
  // so the list is already in order of time.
  const messages: [number, Partial<ChatMessage>][] = [
    [49, { type: "image", fileUrl: shelf, fileName: "estante.jpg", senderId: "luis" }],
    [45, { text: "Ese mismo", senderId: "ana", replyTo, readBy: ["ana", "luis"], status: "read" }],
    [44, { type: "audio", fileUrl: inventSound(), fileName: "nota.wav", senderId: "luis" }],
    [40, { type: "file", fileUrl: "data:text/plain,hola", fileName: "lista de precios.txt", senderId: "ana" }],
    [38, { type: "image", viewOnce: true, fileUrl: receipt, senderId: "luis" }],
    [36, { type: "image", viewOnce: true, fileUrl: receipt, senderId: "luis", viewedBy: ["ana"] }],
    [30, { type: "image", fileUrl: parcel, senderId: "ana", status: "read", readBy: ["luis"] }],
    [
      25,
      {
        text: "El paquete va completo",
        senderId: "ana",
        edited: true,
        savedBy: ["ana"],
        reactions: [
          { emoji: "👍", userId: "luis" },
          { emoji: "❤️", userId: "eva" },
        ],
      },
    ],
    [20, { type: "authorization", text: "Solicito autorización para un descuento del 15 %", senderId: "luis" }],
    [3, { text: "¿Puedes venir a la caja un momento?", senderId: "luis" }],
    [2, { text: "Voy", senderId: "ana", status: "sent" }],
  ];
  return [question, ...messages.map(([minutes, message]) => inventMessage(message, minutesAgo(minutes)))];
}

function draftThread(
  id: string,
  participants: string[],
  messages: ChatMessage[],
  more: Partial<ChatThread> = {},
): ChatThread {
  // An empty conversation has no last message and takes a time two days ago for both dates.
  const last = messages.at(-1);
  const updatedAt = last?.createdAt ?? ago(2 * DAY_MS);
  return {
    ...emptyThread,
    id,
    participants,
    messages,
    createdAt: messages[0]?.createdAt ?? updatedAt,
    updatedAt,
    lastMessage: describeChatMessage(last),
    ...more,
  };
}

/** Creates conversations, of which the first has the given number of messages. */
export function inventThreads(messageCount: number): ChatThread[] {
  const mixture = inventMixture();
  // Chosen by position: 0 is the question and 8 the edited text with reactions. Adding a message
  // before them in the mixture changes what is pinned.
  const [pinned, otherPinned] = [mixture[0], mixture[8]] as [ChatMessage, ChatMessage];
  const unread = [2, 1].map((days) =>
    inventMessage({ senderId: "eva", text: "¿Abrimos el domingo?" }, new Date(now - days * DAY_MS)),
  );
  const everybody = people.map(({ id }) => id);
  // The last conversation is between two others, without "ana", who takes part in the rest.
  return sortThreads([
    draftThread("equipo", everybody, inventTalk(messageCount, everybody.slice(0, 4)), {
      type: "group",
      name: "Equipo de la tienda",
      createdBy: "ana",
    }),
    draftThread("luis", ["ana", "luis"], mixture, { pinnedBy: { ana: [pinned.id, otherPinned.id] } }),
    draftThread("eva", ["eva", "ana"], unread, { typingBy: ["eva"] }),
    draftThread("bodega", ["ana", "jose"], []),
    draftThread("privado", ["luis", "eva"], inventTalk(4, ["luis", "eva"])),
  ]);
}
