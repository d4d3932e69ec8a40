import type {
  WhatsappLimit,
  WhatsappNotificationPreferences,
} from "../../src/integrations/whatsapp/whatsappPreferences";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import { toStoreKey } from "../storePlace";
import type { Notice } from "./notices";

interface Sent {
  count: number;
  /** The end of the time in which the notices are counted. It begins with the first one. */
  until: string;
}

const SENT_TABLE = "whatsapp-sent";
const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

const WINDOWS: { limit: WhatsappLimit; windowMs: number }[] = [
  { limit: "perRecipientPerDay", windowMs: DAY_MS },
  { limit: "perDay", windowMs: DAY_MS },
  { limit: "perMinute", windowMs: MINUTE_MS },
];

/**
 * Returns one of the store's limits that this notice would exceed, with the time when there is room again. Undefined if
 * there is room now.
 */
export function findReachedLimit(draft: Draft, notice: Notice, { limits }: WhatsappNotificationPreferences) {
  return listSent(draft, notice).find(({ limit, count }) => count + 1 > limits[limit]);
}

export function countSent(draft: Draft, notice: Notice): void {
  for (const { key, count, until } of listSent(draft, notice)) {
    draft.set(SENT_TABLE, key, { count: count + 1 }, { until });
  }
}

/** Takes back the count of a notice that wasn't sent after all. */
export function takeBackCount(draft: Draft, notice: Notice): void {
  for (const { key, count, until } of listSent(draft, notice)) {
    if (count > 1) draft.set(SENT_TABLE, key, { count: count - 1 }, { until });
    else draft.delete(SENT_TABLE, key);
  }
}

function listSent(draft: Draft, notice: Notice) {
  return WINDOWS.map(({ limit, windowMs }) => {
    const key = `${toStoreKey(notice)}/${limit}${limit === "perRecipientPerDay" ? `/${notice.to}` : ""}`;
    const sent = draft.get<Sent>(SENT_TABLE, key) ?? { count: 0, until: addTime(draft.now, windowMs) };
    return { ...sent, limit, key };
  });
}
