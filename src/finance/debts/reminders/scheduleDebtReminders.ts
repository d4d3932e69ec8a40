/*
 * Turns the chosen day offsets into local notifications for one due date of a debt. The outer
 * function checks platform, choice and date, starts one scheduling per offset and reports a single
 * outcome to the user. The inner one builds id, time and text for a single offset, and can also be
 * called alone to restore a reminder.
 */
import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { scheduleNativeLocalNotification } from "../../../core/native/notifications";
import { toValidDate } from "../../../core/rules/text";
import type { DebtPanel } from "../debtPanel";
import { countWords } from "../files/importDebts";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { getUpcomingInstallments } from "../records/debtSchedules";
import { buildDebtReminder, type DebtDue } from "./debtReminder";

/** Sets reminders on this phone for the record's next due date. The window closes once one is set. */
export async function scheduleDebtReminders(
  { shell, show }: DebtPanel,
  record: FinanceDebtRecord,
  chosenDays: readonly number[],
): Promise<void> {
  const refuse = (message: string) => shell.showNotification(message, "error");
  if (!isQuorviNativeAndroid()) {
    return refuse("Los recordatorios de sistema estan disponibles en Quorvi instalado desde APK Android.");
  }
  if (!chosenDays.length) return refuse("Selecciona al menos un aviso.");
  // Only the first upcoming installment gets reminders. The default applies when there is none,
  // and its index "free" has to match the one used when reminders are listed for cancelling, or
  // the ids would differ.
  const [due = { index: "free" as const, dueDate: record.nextDueDate }] = getUpcomingInstallments(record);
  // Both NaN and time 0 are falsy, so either is refused as a date.
  if (!toValidDate(due.dueDate).getTime()) {
    return refuse("No hay una fecha de pago valida para crear el recordatorio.");
  }
  try {
    const answers = await Promise.all(chosenDays.map((days) => scheduleDebtReminder(record, due, days)));
    // One success is enough: for a debt due tomorrow, at 9:00 today the offsets 2 and 1 have
    // passed and only 0 is counted.
    const count = answers.filter(Boolean).length;
    if (!count) {
      return refuse("No se programaron avisos porque las fechas ya pasaron o falta permiso de notificaciones.");
    }
    show({ reminderId: "" });
    shell.showNotification(`${countWords(count, "recordatorio", "programado")}.`);
  } catch (error) {
    console.error("No se pudo programar el recordatorio:", error);
    refuse("No se pudo programar el recordatorio local.");
  }
}

/** Returns false when the time has passed already, or notifications aren't allowed. */
export async function scheduleDebtReminder(record: FinanceDebtRecord, due: DebtDue, days: number): Promise<boolean> {
  const { id, at } = buildDebtReminder(record, due, days);
  // An equal time counts as passed too, so a notice for 8:00 can't be set at 8:00 sharp.
  if (at.getTime() <= Date.now()) return false;
  const when = days ? `vence en ${countWords(days, "dia")}` : "vence hoy";
  const { scheduled } = await scheduleNativeLocalNotification({
    id,
    at,
    body: `${record.name}: ${when}.`,
    title: record.direction === "charge" ? "Cobro pendiente en Quorvi" : "Pago pendiente en Quorvi",
    data: { source: "finance-debts", debtId: record.id, storeId: record.storeId },
  });
  return scheduled;
}
