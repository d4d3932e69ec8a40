import type { Draft, RunChange } from "./draft";
import { ServiceError } from "./errors";
import { deleteDocument, tableCollection } from "./firestore/documents";
import type { Follower } from "./followWrites";
import { FOLLOWED_TABLE, leaveOrderByToken } from "./orderFollowers";
import { PUSH_TABLE, type Push, type PushDevice } from "./pushes";
import { readRowField } from "./rowFields";

/** What the push service answers for one device. "gone" means that nobody has this token any more. */
export type PushOutcome = "sent" | "gone" | "unreachable" | "refused";

/** Sends a message to several devices. The outcomes have the order of the tokens. */
export type PushSender = (tokens: readonly string[], message: Push["message"]) => Promise<PushOutcome[]>;

/**
 * Hands each message to the push service by a trigger on the message's row. That costs two writes, two reads and a
 * deletion, however many devices there are. If the function that wrote the message sent it itself, the message would be
 * lost when the server instance dies at that moment, and a store's sales would wait for the push service. A device that
 * gets a message twice, because the trigger died halfway, shows it once, since both have the same tag.
 */
export const createPushDelivery = (send: PushSender): Follower => ({
  table: PUSH_TABLE,
  problem: "A push message didn't leave",
  follow: (change, { key, before }) => (before ? undefined : deliver(change, send, key)),
});

async function deliver(change: RunChange, send: PushSender, key: string): Promise<void> {
  const push = await change((draft) => draft.get<Push>(PUSH_TABLE, key));
  // The trigger ran a second time, or only after the message had expired.
  if (!push || push.devices.length === 0) return;
  const { devices, message } = push;
  const outcomes = await send(
    devices.map(({ token }) => token),
    message,
  );
  const pick = (outcome: PushOutcome) => devices.filter((_, index) => outcomes[index] === outcome);
  const unreachable = pick("unreachable");
  await change((draft) => {
    draft.set(PUSH_TABLE, key, { ...push, devices: unreachable } satisfies Push);
    for (const device of pick("gone")) forgetToken(draft, device);
  });
  if (unreachable.length > 0) throw new ServiceError("UNAVAILABLE", `${unreachable.length} devices weren't reached.`);
}

/** Forgets a token that nobody has any more, unless the device has registered a new one since. */
function forgetToken(draft: Draft, { token, table, key }: PushDevice): void {
  const row = draft.get(table, key);
  if (table === FOLLOWED_TABLE) leaveOrderByToken(draft, key, token);
  else if (row && readRowField(table, row, "token") === token)
    deleteDocument(draft, `${tableCollection(table)}/${key}`);
}
