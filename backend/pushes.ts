import { addTime } from "./chance";
import { type Draft, isOver, type TableReader } from "./draft";
import type { PlainRecord } from "./firestore/values";
import { readText } from "./plainData";
import { accountTable } from "./plainDocuments";

/** A message as a device receives it from the push service. */
export interface PushMessage {
  /** The message's id, under the name that the service uses. */
  fcmMessageId: string;
  notification: { title: string; body: string };
  /** Texts only: the service takes nothing else. */
  data: Record<string, string>;
}

/** A device that the push service reaches under a token, and the row that keeps this token. */
export interface PushDevice {
  token: string;
  table: string;
  key: string;
}

/** A message on its way. Devices that have received it are taken off the list. */
export interface Push {
  devices: PushDevice[];
  message: Omit<PushMessage, "fcmMessageId">;
  until?: string;
}

export const PUSH_TABLE = "pushes";
/** How long a message is worth sending. Whoever turns on their phone later reads the news in the application. */
export const PUSH_LIFE_MS = 24 * 60 * 60_000;

/**
 * Adds a row for a message, which is sent once the change is saved (`deliverPushes.ts`). The local backend can't reach
 * any push service, so these rows are all that a test can read there.
 *
 * Code that follows a write can run again. It names the message after what has happened, and no second message with the
 * same name is sent. Returns the number of devices that the message is for.
 */
export function sendPush(
  draft: Draft,
  devices: readonly PushDevice[],
  message: Push["message"],
  name?: string,
): number {
  const known = new Map(devices.filter(({ token }) => token).map((device) => [device.token, device]));
  const push: Push = { devices: [...known.values()], message };
  const isNew = known.size > 0 && !(name && draft.get(PUSH_TABLE, name));
  if (isNew) draft.set(PUSH_TABLE, name ?? draft.newId(), push, { until: addTime(draft.now, PUSH_LIFE_MS) });
  return known.size;
}

/** Describes a device that an account has registered. */
export const toPushDevice = (ownerUid: string, [key, device]: [id: string, device: PlainRecord]): PushDevice => ({
  token: readText(device, "token"),
  table: accountTable(ownerUid, "notification_tokens"),
  key,
});

/** Lists the messages for a device, newest last. */
export const listPushes = (reader: TableReader, token: string): PushMessage[] =>
  [...reader.rows<Push>(PUSH_TABLE)]
    .filter(([, push]) => !isOver(push) && push.devices.some((device) => device.token === token))
    .map(([fcmMessageId, { message }]) => ({ fcmMessageId, ...message }));
