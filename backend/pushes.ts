import type { Draft, RowReader } from "./draft";

/**
 * What the cloud would send to people's devices. No push service can be reached from here, so the newest messages for each
 * device are kept where a test can read them.
 */
export interface PushMessage {
  /** As the service names it. */
  fcmMessageId: string;
  notification: { title: string; body: string };
  /** The service takes texts only. */
  data: Record<string, string>;
}

const PUSH_TABLE = "pushes";
const KEPT_MESSAGES = 20;

export function sendPush(draft: Draft, token: string, message: Omit<PushMessage, "fcmMessageId">): void {
  const sent = { fcmMessageId: draft.newId(), ...message };
  draft.set(PUSH_TABLE, token, { messages: [...listPushes(draft, token), sent].slice(-KEPT_MESSAGES) });
}

/** The newest last. */
export function listPushes(reader: RowReader, token: string): PushMessage[] {
  return reader.get<{ messages: PushMessage[] }>(PUSH_TABLE, token)?.messages ?? [];
}
