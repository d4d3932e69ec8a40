import { addTime } from "./chance";
import { type Draft, isOver, type TableReader } from "./draft";
import type { PlainRecord } from "./firestore/values";
import { readText } from "./plainData";
import { accountTable } from "./plainDocuments";

/** What a device gets from the push service. */
export interface PushMessage {
  /** As the service names it. */
  fcmMessageId: string;
  notification: { title: string; body: string };
  /** The service takes texts only. */
  data: Record<string, string>;
}

/** Whom the push service reaches under a token, and the row that keeps it. */
export interface PushDevice {
  token: string;
  table: string;
  key: string;
}

/** A message on its way. Whoever has it is on the list no more. */
export interface Push {
  devices: PushDevice[];
  message: Omit<PushMessage, "fcmMessageId">;
  until?: string;
}

export const PUSH_TABLE = "pushes";
/** Whoever turns on their telephone later reads it in the application. */
export const PUSH_LIFE_MS = 24 * 60 * 60_000;

/**
 * A row for each message, which leaves once the change is kept: `deliverPushes.ts`. No push service can be reached from the local backend,
 * so the rows are all that a test can read there.
 *
 * What follows a write can run again, and names the message after what happened: under a known name none leaves any more.
 * Gives how many devices it is for.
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

/** One of those that an account has registered. */
export const toPushDevice = (ownerUid: string, [key, device]: [id: string, device: PlainRecord]): PushDevice => ({
  token: readText(device, "token"),
  table: accountTable(ownerUid, "notification_tokens"),
  key,
});

/** The newest last. */
export const listPushes = (reader: TableReader, token: string): PushMessage[] =>
  [...reader.rows<Push>(PUSH_TABLE)]
    .filter(([, push]) => !isOver(push) && push.devices.some((device) => device.token === token))
    .map(([fcmMessageId, { message }]) => ({ fcmMessageId, ...message }));
