/*
 * Builds the record of a store's internal chats: three threads whose messages are dated back from
 * a given moment. A line of a conversation names a sender, an age in minutes and a text;
 * createThread turns the lines into normalized messages and derives the thread's dates and preview
 * from the first and the last. createSampleChats then sorts the threads and copies the newest
 * one's preview and date to the record itself.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { type ChatMessage, getChatMessagePreview, normalizeChatMessage } from "../../../src/chat/records/chatMessage";
import { type ChatThread, emptyThread } from "../../../src/chat/records/chatThread";
import { addTime } from "../../chance";
import type { PlainRecord } from "../../firestore/values";
import { SCENES_FOLDER } from "../drawing";

const MINUTE_MS = 60_000;
/**
 * In minutes, like DAY, because the lines give their age in minutes; MINUTE_MS turns the result
 * into milliseconds.
 */
const HOUR = 60;
const DAY = 24 * HOUR;

/** The people of the sample store. The first two work in it from the start. */
export const team = { owner: "Ana Torres", cashier: "Caja 1", stockroom: "Camila Duarte", courier: "Jhon Restrepo" };
/**
 * The keys are also the ids of profiles, so someone added to the team needs a profile as well, or
 * the chats would name a participant who does not exist.
 */
type Person = keyof typeof team;

/**
 * Lines run from old to new. An age of 2 * DAY - 8 is 2,872 minutes, so that line comes eight
 * minutes after one at 2 * DAY.
 */
type Line = [from: Person, minutesAgo: number, text: string, more?: Partial<ChatMessage>];

const photo = (scene: string): Partial<ChatMessage> => ({
  type: "image",
  fileName: `${scene}.webp`,
  fileUrl: `data:image/webp;base64,${readFileSync(join(SCENES_FOLDER, `${scene}.webp`), "base64")}`,
});

/** Returns what the people of "La Esquina" have written to each other in the last days. */
export function createSampleChats(now: string): PlainRecord {
  const everybody = Object.keys(team) as Person[];
  const threads = [
    createThread(now, { id: "general", type: "group", name: "General", participants: everybody }, [
      ["owner", 2 * DAY, "Buenos días. El viernes abrimos a las 7, llega el pedido de lácteos temprano."],
      ["cashier", 2 * DAY - 8, "Listo, yo abro.", { reactions: [{ emoji: "👍", userId: "owner" }] }],
      ["stockroom", DAY + 40, "Así quedó la estantería nueva.", photo("esquina")],
      ["owner", DAY + 31, "¡Quedó muy bien! Gracias.", { reactions: [{ emoji: "❤️", userId: "stockroom" }] }],
      ["courier", 3 * HOUR, "Entregué los dos pedidos de Palermo. El de la carrera 17 pagó en efectivo."],
      ["cashier", 2 * HOUR, "Anotado. Quedan dos bolsas por salir."],
    ]),
    createThread(now, { id: "c_stockroom", type: "direct", participants: ["owner", "stockroom"] }, [
      ["stockroom", 5 * HOUR, "Nos quedan 4 panelas y 6 aceites. ¿Pido más?"],
      ["owner", 5 * HOUR - 3, "Sí, dos cajas de cada uno, por favor."],
      ["stockroom", 95, "El proveedor llega mañana antes de las 10."],
    ]),
    createThread(
      now,
      { id: "g_deliveries", type: "group", name: "Domicilios", createdBy: "owner", participants: DELIVERIES },
      [
        ["owner", 4 * HOUR, "Aquí ponemos lo que sale a domicilio."],
        ["courier", 4 * HOUR - 6, "Perfecto. Hoy trabajo hasta las 6."],
      ],
    ),
  ];
  // Newest first. The last lines are 120, 95 and 234 minutes old, so the direct chat leads, and
  // its preview becomes the record's lastMessage.
  threads.sort((one, other) => (one.updatedAt < other.updatedAt ? 1 : -1));
  return {
    threads,
    messages: [],
    lastMessage: threads[0]?.lastMessage ?? "",
    participants: everybody.map((id) => ({ id, name: team[id] })),
    createdAt: addTime(now, -2 * DAY * MINUTE_MS),
    updatedAt: threads[0]?.updatedAt ?? now,
  };
}

const DELIVERIES: Person[] = ["owner", "cashier", "courier"];

function createThread(
  now: string,
  thread: Pick<ChatThread, "id" | "type" | "participants"> & Partial<ChatThread>,
  lines: Line[],
): ChatThread {
  const messages = lines.map(([from, minutesAgo, text, more], place) =>
    normalizeChatMessage({
      id: `${thread.id}-${place + 1}`,
      text,
      senderId: from,
      senderName: team[from],
      createdAt: addTime(now, -minutesAgo * MINUTE_MS),
      readBy: [from],
      ...more,
    }),
  );
  const last = messages.at(-1);
  // The derived fields come after the spread thread, so they win over anything it passes in. A
  // thread without lines gets now for both dates.
  return {
    ...emptyThread,
    ...thread,
    messages,
    createdAt: messages[0]?.createdAt ?? now,
    updatedAt: last?.createdAt ?? now,
    lastMessage: getChatMessagePreview(last),
  };
}
