import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import {
  type WhatsappEvent,
  whatsappRestaurantEvents,
  whatsappRetryableStatuses,
  whatsappStoreEvents,
} from "../../src/integrations/whatsapp/notificationEvents";
import type {
  ChosenTemplate,
  WhatsappNotificationPreferences,
} from "../../src/integrations/whatsapp/whatsappPreferences";
import type { WhatsappNotificationRecord } from "../../src/integrations/whatsapp/whatsappRecords";
import { addTime } from "../chance";
import type { Draft, RowReader } from "../draft";
import type { PlainRecord } from "../firestore/values";
import { type StorePlace, toStoreKey } from "../storePlace";
import type { NumberConnection } from "./connections";

/**
 * A notice to a customer, from the moment when it is due until it has arrived:
 *
 *     queued ─→ processing ─→ sent ─→ delivered
 *       │         ↑  ├→ failed     (Meta refused it, or nobody knows whether it was sent)
 *       │         └──┴→ retrying   (Meta was too busy to take it)
 *       ├→ rate_limited            (enough for today)
 *       └→ skipped                 (there is no number any more, or newer news has gone out)
 *
 * People can send a notice again that has failed or was one too many.
 */
export interface Notice extends StorePlace {
  id: string;
  eventType: string;
  status: "queued" | "processing" | "retrying" | "sent" | "delivered" | "failed" | "rate_limited" | "skipped";
  attempts: number;
  /** The order that the notice is about. Empty for a test, missing in older rows. */
  orderId?: string;
  /** The phone number: only digits, with the country's code. */
  to: string;
  template: ChosenTemplate;
  parameters: string[];
  createdAt: string;
  /** When the notice has to be sent. Kept while that is tried, and empty afterwards. */
  dueAt: string;
  /** Why the notice wasn't sent. */
  problem: string;
}

export const NOTICE_TABLE = "whatsapp-notices";
const KEPT_MS = 90 * 24 * 60 * 60_000;
const MOST_SHOWN = 20;

const toKey = ({ id, ...place }: StorePlace & { id: string }) => `${toStoreKey(place)}/${id}`;

export const findNotice = (reader: RowReader, place: StorePlace, id: string): Notice | undefined =>
  reader.get<Notice>(NOTICE_TABLE, toKey({ ownerUid: place.ownerUid, storeId: place.storeId, id }));

export function saveNotice(draft: Draft, notice: Notice): void {
  const { ownerUid, storeId, id, createdAt } = notice;
  draft.set(NOTICE_TABLE, toKey({ ownerUid, storeId, id }), notice, { until: addTime(createdAt, KEPT_MS) });
}

type NewNotice = Pick<
  Notice,
  "ownerUid" | "storeId" | "id" | "eventType" | "orderId" | "to" | "template" | "parameters"
>;

/** Queues a notice, unless its id is known: then it was sent, or is on its way. */
export function queueNotice(draft: Draft, notice: NewNotice): void {
  if (findNotice(draft, notice, notice.id)) return;
  const { now } = draft;
  saveNotice(draft, { ...notice, status: "queued", attempts: 0, createdAt: now, dueAt: now, problem: "" });
}

export function queueAgain(draft: Draft, notice: Notice): void {
  saveNotice(draft, { ...notice, status: "queued", dueAt: draft.now, problem: "" });
}

export const mayRetry = ({ status }: Notice): boolean => whatsappRetryableStatuses.includes(status);

/**
 * Returns true if a newer notice about the same order was sent. Customers who know that their parcel is on its way
 * needn't read afterwards that the order has arrived at the store.
 */
export function isOutdated(reader: RowReader, { ownerUid, storeId, orderId, createdAt }: Notice): boolean {
  if (!orderId) return false;
  return reader
    .find<Notice>(NOTICE_TABLE, { ownerUid, storeId, orderId })
    .some(([, other]) => other.createdAt > createdAt && ["sent", "delivered"].includes(other.status));
}

/** Lists the notices of the number that is connected now. */
export function listNotices(
  reader: RowReader,
  { ownerUid, storeId, connectedAt }: NumberConnection,
): WhatsappNotificationRecord[] {
  return reader
    .findPage<Notice>(NOTICE_TABLE, { ownerUid, storeId }, { newestBy: "createdAt", limit: MOST_SHOWN })
    .filter(([, { createdAt }]) => createdAt >= connectedAt)
    .map(([, { id, eventType, status, attempts, problem }]) => ({ id, eventType, status, attempts, problem }));
}

/** Lists the events of which the store's customers can be told. */
export const listEvents = (store: PlainRecord): readonly WhatsappEvent[] =>
  isRestaurantModeEnabled(store) ? whatsappRestaurantEvents : whatsappStoreEvents;

/**
 * Returns the template that the store has chosen for an event. Undefined if the event is turned off, or has no
 * template.
 */
export function findTemplate(
  { enabledEvents, templates }: WhatsappNotificationPreferences,
  eventType: string,
): ChosenTemplate | undefined {
  const { name, languageCode } = templates[eventType] ?? {};
  return enabledEvents[eventType] === true && name && languageCode ? { name, languageCode } : undefined;
}
