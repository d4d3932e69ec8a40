import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { cancelNativeLocalNotifications, getPendingNativeLocalNotifications } from "../../../core/native/notifications";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { getUpcomingInstallments } from "../records/debtSchedules";
import { buildDebtReminder, type DebtDue, REMINDER_DAYS } from "./debtReminder";
import { scheduleDebtReminder } from "./scheduleDebtReminders";

type Records = readonly FinanceDebtRecord[];

/** Reminders that were cancelled since the application started, to be restored if the payment is taken back. */
const cancelled = new Set<number>();

let lastTurn = Promise.resolve();

/**
 * Cancels reminders of what was paid, deleted or moved to another day, on whichever device that happened, and restores
 * them when it is due again after all.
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

/** All reminders that somebody may have set for records that differ from the other list, by notification id. */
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
