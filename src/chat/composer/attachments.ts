import { readBlobAsBase64 } from "../../core/native/fileContents";
import { MAX_RECORD_BYTES, measureRecordBytes } from "../../core/rules/recordSize";
import { exportCanvasWithinBudget, scaleCanvas } from "../../ui/images/canvasExport";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";
import type { ChatState } from "../app/chatState";
import type { ChatMessageType } from "../records/chatMessage";

/**
 * Space that is reserved for some hundred text messages, so that people can always write, however many photos they
 * send.
 */
const TEXT_ROOM_BYTES = 150 * 1_024;

type StoredThreads = Pick<ChatState, "threads"> & { host: Pick<ChatState["host"], "supportMode"> };

/**
 * Returns how long the data URL of another photo, document or voice note can be. All conversations of a store share one
 * record in the cloud, while each conversation with support has its own.
 */
export function measureAttachmentRoom({ threads, host }: StoredThreads, threadId: string): number {
  const sharedThreads = host.supportMode ? threads.filter(({ id }) => id === threadId) : threads;
  return Math.max(0, MAX_RECORD_BYTES - TEXT_ROOM_BYTES - measureRecordBytes(sharedThreads));
}

const PHOTO_BYTES = { least: 20 * 1_024, most: 150 * 1_024 };
/**
 * The part of the remaining space that a photo can take. So photos get smaller as the chat fills up: the first ones are
 * sharp enough for a receipt, and about fifteen fit.
 */
const PHOTOS_SHARE = 1 / 6;

/** Returns how long a photo's data URL can be, or 0 when the photo would be unrecognisable. */
export function choosePhotoBytes(room: number): number {
  if (room < PHOTO_BYTES.least) return 0;
  return Math.min(PHOTO_BYTES.most, Math.max(PHOTO_BYTES.least, room * PHOTOS_SHARE));
}

/** Returns the message for the person when something doesn't fit. */
export function describeFullChat(type: ChatMessageType, room: number): string {
  if (type === "image") return "El chat está lleno: por ahora no caben más fotos";
  if (type === "audio") return "El chat está lleno: por ahora no caben más notas de voz";
  const kilobytes = Math.floor(toContentBytes(room) / 1_024);
  return kilobytes < SMALLEST_DOCUMENT_KB
    ? "El chat está lleno: por ahora no caben más documentos"
    : `El documento es muy pesado: en el chat caben hasta ${kilobytes} KB`;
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
export async function readPhoto(file: Blob, maxBytes: number): Promise<string> {
  const photo = await readScaledPhoto(file, LONGEST_SIDE_PX);
  const canvas = scaleCanvas(photo, photo.width);
  photo.close();
  return exportCanvasWithinBudget(canvas, toContentBytes(maxBytes), false, {
    candidateWidths: [1_200, 1_000, 840, 700, 560, 440, 320, 240],
    qualities: [0.82, 0.7, 0.58, 0.46],
    withoutPng: true,
  });
}

export async function readFileAsDataUrl(file: Blob): Promise<string> {
  return `data:${file.type || "application/octet-stream"};base64,${await readBlobAsBase64(file)}`;
}
