import { getCloudTime } from "../../core/backend/cloudTime";
import { readBlobAsBase64 } from "../../core/native/fileContents";
import { MAX_RECORD_BYTES } from "../../core/rules/recordSize";
import { exportCanvasWithinBudget, scaleCanvas } from "../../ui/images/canvasExport";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";
import type { ChatState } from "../app/chatState";
import { DAY_MS } from "../keptDays";
import type { ChatMessageType } from "../records/chatMessage";
import { measureFilesSince, measureLasting } from "../sync/makeRoom";

/**
 * Space that is reserved for some hundred text messages, so that people can always write, however many photos they
 * send.
 */
const TEXT_ROOM_BYTES = 150 * 1_024;

/**
 * The length of a file that always fits, unless saved and pinned messages fill the chat. The oldest files give way to
 * it. A longer one would remove a whole day's photos at once, and the document that was sent a moment before, which
 * nobody has opened yet. So it only gets the room of files that are older than a day.
 */
export const USUAL_FILE_BYTES = 300 * 1_024;

type StoredThreads = Pick<ChatState, "threads"> & { host: Pick<ChatState["host"], "supportMode"> };

/**
 * Returns how long the data URL of another photo, document or voice note can be. All conversations of a store share one
 * record in the cloud, while each conversation with support has its own.
 */
export function measureAttachmentRoom({ threads, host }: StoredThreads, threadId: string): number {
  const sharedThreads = host.supportMode ? threads.filter(({ id }) => id === threadId) : threads;
  const room = MAX_RECORD_BYTES - TEXT_ROOM_BYTES - measureLasting(sharedThreads);
  const yesterday = Date.parse(getCloudTime()) - DAY_MS;
  return Math.max(0, Math.min(room, USUAL_FILE_BYTES), room - measureFilesSince(yesterday, sharedThreads));
}

/** The length of a photo's data URL. A receipt can be read at this size, and more than fifteen photos are there at a time. */
export const PHOTO_BYTES = 50 * 1_024;

/**
 * Returns the message for the person when something doesn't fit. It names what takes the room, because that stays until
 * somebody no longer wants to keep it.
 */
export function describeFullChat(type: ChatMessageType, room: number): string {
  const kilobytes = Math.floor(toContentBytes(room) / 1_024);
  if (type === "file" && kilobytes >= SMALLEST_DOCUMENT_KB) {
    return `El documento es muy pesado: en el chat caben hasta ${kilobytes} KB`;
  }
  const files = type === "image" ? "fotos" : type === "audio" ? "notas de voz" : "documentos";
  return `Los mensajes guardados y anclados llenan el chat: no caben más ${files}`;
}

const SMALLEST_DOCUMENT_KB = 10;

/**
 * These convert between the size of a file and the length of its data URL, which has four characters for three bytes.
 */
export const toContentBytes = (addressLength: number): number => (addressLength * 3) / 4;
export const toAddressLength = (contentBytes: number): number => Math.ceil(contentBytes / 3) * 4;

const LONGEST_SIDE_PX = 1_440;

/**
 * Scales a photo and returns it as a data URL. Drawing it again also removes the camera's data, such as the place where
 * it was taken. Throws when the file contains no picture.
 */
export async function readPhoto(file: Blob): Promise<string> {
  const photo = await readScaledPhoto(file, LONGEST_SIDE_PX);
  const canvas = scaleCanvas(photo, photo.width);
  photo.close();
  return exportCanvasWithinBudget(canvas, toContentBytes(PHOTO_BYTES), false, {
    candidateWidths: [1_200, 1_000, 840, 700, 560, 440, 320, 240],
    qualities: [0.82, 0.7, 0.58, 0.46],
    withoutPng: true,
  });
}

export async function readFileAsDataUrl(file: Blob): Promise<string> {
  return `data:${file.type || "application/octet-stream"};base64,${await readBlobAsBase64(file)}`;
}
