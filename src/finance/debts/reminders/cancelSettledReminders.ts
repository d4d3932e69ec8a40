/*
 * Withdraws scheduled phone notifications that a change of the debt list has made pointless. No
 * list of set reminders is consulted: the ids that a changed record could have had are rebuilt
 * from its dues and day offsets, and those its present version still yields are kept. This relies
 * on the same store, debt, installment, days and date giving the same id as when the reminder was
 * set.
 */
import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { cancelNativeLocalNotifications } from "../../../core/native/notifications";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { getUpcomingInstallments } from "../records/debtSchedules";
import { buildDebtReminder, type DebtDue, REMINDER_DAYS } from "./debtReminder";

/** Nobody is reminded of what is paid, deleted or due on another day by now, wherever that happened. */
export async function cancelSettledReminders(
  before: readonly FinanceDebtRecord[],
  after: readonly FinanceDebtRecord[],
): Promise<void> {
  if (before === after || !isQuorviNativeAndroid()) return;
  const present = new Map(after.map((record) => [record.id, record]));
  const settled = before.flatMap((record) => {
    const now = present.get(record.id);
    // A deleted record has no present version, so it passes this check and all its ids are
    // cancelled.
    if (now?.updatedAt === record.updatedAt) return [];
    const open = now ? listReminderIds(now) : [];
    return listReminderIds(record).filter((id) => !open.includes(id));
  });
  if (!settled.length) return;
  await cancelNativeLocalNotifications(settled).catch((error) =>
    console.warn("No se pudieron cancelar recordatorios de deudas:", error),
  );
}

const listReminderIds = (record: FinanceDebtRecord): number[] =>
  listDues(record).flatMap((due) => REMINDER_DAYS.map((days) => buildDebtReminder(record, due, days).id));

function listDues(record: FinanceDebtRecord): DebtDue[] {
  // Without a balance nothing is due, so every id of the earlier version counts as settled.
  if (!record.currentBalance) return [];
  const installments = getUpcomingInstallments(record);
  return installments.length ? installments : [{ index: "free", dueDate: record.nextDueDate }];
}
