import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { isVoid } from "../../core/rules/orderState";
import { listStoredKeys, readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { playNotificationChime } from "../../core/runtime/sounds";
import { showSystemNotification } from "../../core/runtime/systemNotices";
import { isLayawayDue, isLayawayPaid, sortLayawaysByCollectionUrgency } from "../../customers/credit/creditStatus";
import { getCalendarDaysBetween, getLayawayNextDueDate } from "../../customers/credit/layawayDates";
import { findCancelledCredit } from "../../customers/credit/layawayLinks";
import { getLayawayRemainingBalance } from "../../customers/credit/layawayPayments";
import type { CreditRecord } from "../../customers/credit/paymentActions";
import { showNotification } from "../services/notices";

/** The store credit of which a part is to be collected today, or was before. */
export interface FiadoDueSummary {
  count: number;
  total: number;
  /** The most urgent. */
  rows: CreditRecord[];
}

interface OwedCredit {
  storeId: string;
  profileId: string;
  layaways: readonly CreditRecord[];
  orders: readonly CreditRecord[];
  /** How many days before the due date the store wants to be told. */
  offsets: readonly number[];
  today: string;
}

const MOST_ROWS = 6;

/** Tells each person once a day what is due, and then what will be soon: one thing at a time. */
export function showFiadoDueNotices(owed: OwedCredit, openDialog: (summary: FiadoDueSummary) => void): void {
  const { storeId, profileId, offsets, today } = owed;
  const cancelled = findCancelledCredit(owed.layaways, owed.orders);
  const layaways = owed.layaways.filter((layaway) => !cancelled.has(layaway));
  const isNews = (kind: string) => markAsTold(`${KEY_START}${kind}-notice-${storeId}-${profileId}-`, today);
  const due = offsets.includes(0) ? layaways.filter((layaway) => isLayawayDue(layaway, today)) : [];
  if (due.length > 0 && isNews("due")) {
    openDialog({
      count: due.length,
      total: due.reduce((sum, layaway) => sum + getLayawayRemainingBalance(layaway), 0),
      rows: sortLayawaysByCollectionUrgency(due, today).slice(0, MOST_ROWS),
    });
    playNotificationChime();
    const body = `Tienes ${due.length} ${due.length === 1 ? "vencimiento" : "vencimientos"} de fiados hoy.`;
    tellOutside("fiados por cobrar", body, "quorvi-fiados-hoy");
    return;
  }
  for (const offset of offsets.filter((days) => days > 0)) {
    const count = layaways.filter((layaway) => isDueIn(offset, layaway, today)).length;
    if (count === 0 || !isNews(`offset-${offset}`)) continue;
    const body = `En ${offset} días vencen ${count} ${count === 1 ? "fiado" : "fiados"}.`;
    showNotification(body);
    tellOutside("próximos cobros", body, `quorvi-fiados-${offset}-dias`);
    return;
  }
}

function isDueIn(days: number, layaway: CreditRecord, today: string): boolean {
  const isOwed = !isVoid(layaway) && !isLayawayPaid(layaway);
  return isOwed && getCalendarDaysBetween(today, getLayawayNextDueDate(layaway)) === days;
}

/** A phone has reminders of its own, which come while the application is closed too. */
function tellOutside(title: string, body: string, tag: string): void {
  if (isQuorviNativeAndroid()) return;
  void showSystemNotification(`Quorvi: ${title}`, { body, tag, data: { url: "/?open=fiados" } });
}

const KEY_START = "quorvi-fiados-";

/** Storage can refuse: then it holds until the page is loaded anew. */
const toldHere = new Set<string>();

/**
 * Notes that somebody was told. Returns false if that already happened today. Marks of earlier days are removed, since
 * they would fill up the storage in time.
 */
function markAsTold(keyStart: string, today: string): boolean {
  const key = keyStart + today;
  if (toldHere.has(key) || readStored(key)) return false;
  for (const old of listStoredKeys()) {
    if (old.startsWith(keyStart) && old < key) removeStored(old);
  }
  toldHere.add(key);
  writeStored(key, "1");
  return true;
}
