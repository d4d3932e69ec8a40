import { readBlobAsBase64 } from "../../core/native/fileContents";
import { MAX_RECORD_BYTES, measureRecordBytes } from "../../core/rules/recordSize";
import { exportCanvasWithinBudget, scaleCanvas } from "../../ui/images/canvasExport";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";
import type { ChatState } from "../app/chatState";
import type { ChatMessageType } from "../records/chatMessage";

/** Some hundred messages: what people write always finds room, however many photos they send. */
const TEXT_ROOM_BYTES = 150 * 1_024;

type StoredThreads = Pick<ChatState, "threads"> & { host: Pick<ChatState["host"], "supportMode"> };

/**
 * How long the address of another photo, document or voice note may be. All conversations of a store lie in one record of the
 * cloud; with support, each has its own.
 */
export function measureAttachmentRoom({ threads, host }: StoredThreads, threadId: string): number {
  const sharedThreads = host.supportMode ? threads.filter(({ id }) => id === threadId) : threads;
  return Math.max(0, MAX_RECORD_BYTES - TEXT_ROOM_BYTES - measureRecordBytes(sharedThreads));
}

const PHOTO_BYTES = { least: 20 * 1_024, most: 150 * 1_024 };
/** The fuller the chat, the smaller its photos: the first can show a receipt, and some fifteen find room. */
const PHOTOS_SHARE = 1 / 6;

/** How long a photo's address may be. 0 where only a smear would fit. */
export function choosePhotoBytes(room: number): number {
  if (room < PHOTO_BYTES.least) return 0;
  return Math.min(PHOTO_BYTES.most, Math.max(PHOTO_BYTES.least, room * PHOTOS_SHARE));
}

/** What a person reads when something doesn't fit. */
export function describeFullChat(type: ChatMessageType, room: number): string {
  if (type === "image") return "El chat está lleno: por ahora no caben más fotos";
  if (type === "audio") return "El chat está lleno: por ahora no caben más notas de voz";
  const kilobytes = Math.floor(toContentBytes(room) / 1_024);
  return kilobytes < SMALLEST_DOCUMENT_KB
    ? "El chat está lleno: por ahora no caben más documentos"
    : `El documento es muy pesado: en el chat caben hasta ${kilobytes} KB`;
}

const SMALLEST_DOCUMENT_KB = 10;

/** An address writes three bytes as four characters. */
export const toContentBytes = (addressLength: number): number => (addressLength * 3) / 4;
export const toAddressLength = (contentBytes: number): number => Math.ceil(contentBytes / 3) * 4;

const LONGEST_SIDE_PX = 1_440;

/** Drawn anew, it also loses what a camera writes into its files: where it was taken. Fails when the file holds no picture. */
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
