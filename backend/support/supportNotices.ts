import { buildNotificationDispatchPayload } from "../../src/core/backend/notificationPayload";
import { toFields } from "../../src/core/rules/cloudValues";
import type { TeamProfile } from "../../src/core/rules/profiles";
import { asArray } from "../../src/core/rules/text";
import { listEventTargets } from "../../src/notifications/eventTargets";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { toPushDevice } from "../pushes";
import { isMaker, requireMaker } from "../rights/makers";
import { notifyTeam, sendNotice } from "../teamNotices";
import type { SupportCaller } from "./supportSenders";
import { openSupportThread, type SupportMessage, toThreadId } from "./supportThreads";

/** The table of the members of Quorvi's staff who look after the inbox. Their devices are notified of new messages. */
const MAKER_TABLE = "support-makers";
const MOST_MAKERS = 50;

interface InboxKeeper {
  email: string;
}

/** Remembers who has opened the inbox, since they look after it from then on. */
export function noteInboxKeeper(call: FunctionCall): void {
  const { uid, email = "" } = requireMaker(call);
  const known = call.draft.get<InboxKeeper>(MAKER_TABLE, uid);
  if (known?.email !== email) call.draft.set(MAKER_TABLE, uid, { email } satisfies InboxKeeper);
}

/** Notifies the other side that somebody has written, without saying what. */
export function tellOtherSide(draft: Draft, caller: SupportCaller, message: SupportMessage): void {
  const { place, side } = caller;
  const dedupeKey = ["support", place.storeId, message.id].join(":");
  if (side === "developer") tellStore(draft, caller, dedupeKey);
  else tellMakers(draft, caller, dedupeKey);
}

/** Notifies those who may set up the store, and those who have written to support. */
function tellStore(draft: Draft, { place, store }: SupportCaller, dedupeKey: string): void {
  openSupportThread(draft, place).changeRecord({ toldAt: "" });
  if (store.notificationSupportEnabled === false) return;
  const profiles = new PlainDocuments(draft, accountDataPath(place.ownerUid)).list("profiles");
  const team = profiles
    .filter(([, profile]) => profile.storeId === place.storeId)
    .map(([id, profile]) => ({ ...profile, id }) as TeamProfile);
  const writers = asArray(openSupportThread(draft, place).chat.messages).map((known) =>
    readText(toFields(known), "senderId"),
  );
  const listeners = [...listEventTargets(team, "administrators"), ...writers];
  const notice = buildNotificationDispatchPayload({
    ...place,
    eventType: "developer_support_message_received",
    threadId: "support",
    route: "/?open=support",
    sourceModule: "support",
    targetUserIds: [place.ownerUid],
    targetProfileIds: team.map(({ id }) => id).filter((id) => listeners.includes(id)),
    dedupeKey,
  });
  notifyTeam(draft, notice);
}

/** How long Quorvi's staff aren't notified again when a store goes on writing and nobody has read it. */
const QUIET_MS = 30 * 60_000;

/**
 * Notifies Quorvi's staff on the devices where they are signed in themselves. The devices of the people who work in
 * their own shops aren't notified.
 */
function tellMakers(draft: Draft, { place }: SupportCaller, dedupeKey: string): void {
  const thread = openSupportThread(draft, place);
  if (readText(thread.record ?? {}, "toldAt") > addTime(draft.now, -QUIET_MS)) return;
  thread.changeRecord({ toldAt: draft.now });
  const keepers = draft.findPage<InboxKeeper>(MAKER_TABLE, {}, { limit: MOST_MAKERS });
  const makers = keepers.filter(([uid, { email }]) =>
    isMaker({ uid, email, provider: "google.com", isEmailVerified: true }),
  );
  const devices = makers.flatMap(([uid]) =>
    new PlainDocuments(draft, accountDataPath(uid))
      .list("notification_tokens")
      .filter(([, device]) => device.enabled === true && device.userId === uid)
      .map((registration) => toPushDevice(uid, registration)),
  );
  const notice = buildNotificationDispatchPayload({
    ...place,
    eventType: "support_message_received",
    threadId: toThreadId(place),
    route: "/?open=developer-support",
    sourceModule: "support",
    dedupeKey,
  });
  sendNotice(draft, devices, notice);
}
