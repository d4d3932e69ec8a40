import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { cancelNativeLocalNotifications, getPendingNativeLocalNotifications } from "../../../core/native/notifications";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { getUpcomingInstallments } from "../records/debtSchedules";
import { buildDebtReminder, type DebtDue, REMINDER_DAYS } from "./debtReminder";
import { scheduleDebtReminder } from "./scheduleDebtReminders";

type Records = readonly FinanceDebtRecord[];

/** Cancelled since the application started. Whoever takes a payment back wants them again. */
const cancelled = new Set<number>();

let lastTurn = Promise.resolve();

/**
 * Nobody is reminded of what is paid, deleted or due on another day by now, wherever that happened. What is due again after
 * all brings its reminders back.
 */
export function followDueReminders(before: Records, after: Records): Promise<void> {
  if (before === after || !isQuorviNativeAndroid()) return lastTurn;
  lastTurn = lastTurn
    .then(() => follow(before, after))
    .catch((error) => console.warn("No se pudieron actualizar los recordatorios de deudas:", error));
  return lastTurn;
}

async function follow(before: Records, after: Records): Promise<void> {
  const [past, present] = [listChangedReminders(before, after), listChangedReminders(after, before)];
  const settled = [...past.keys()].filter((id) => !present.has(id));
  if (settled.length) {
    for (const { id } of await getPendingNativeLocalNotifications()) if (settled.includes(id)) cancelled.add(id);
    await cancelNativeLocalNotifications(settled);
  }
  for (const [id, schedule] of present) if (!past.has(id) && cancelled.delete(id)) await schedule();
}

/** Of the records that aren't the same among the others: all that a person can have asked for, by their ids. */
function listChangedReminders(records: Records, others: Records): Map<number, () => Promise<boolean>> {
  const known = new Map(others.map(({ id, updatedAt }) => [id, updatedAt]));
  const changed = records.filter(({ id, updatedAt }) => known.get(id) !== updatedAt);
  return new Map(
    changed.flatMap((record) =>
      listDues(record).flatMap((due) =>
        REMINDER_DAYS.map((days) => [
          buildDebtReminder(record, due, days).id,
          () => scheduleDebtReminder(record, due, days),
        ]),
      ),
    ),
  );
}

function listDues(record: FinanceDebtRecord): DebtDue[] {
  if (!record.currentBalance) return [];
  const installments = getUpcomingInstallments(record);
  return installments.length ? installments : [{ index: "free", dueDate: record.nextDueDate }];
}
