/*
 * Asks on which days before the next due date a debt should send a reminder, and hands the choice
 * to scheduleDebtReminders. The chosen days live in local state, while the panel decides whether
 * the dialog is open: closing it clears `reminderId`. Outside the Android app a notice explains
 * the limits, but the form can still be submitted.
 */
import { useState } from "react";
import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { REMINDER_DAYS } from "./debtReminder";
import { scheduleDebtReminders } from "./scheduleDebtReminders";

/**
 * Needs a label for each entry of REMINDER_DAYS, which is used as the key.
 */
const LABELS = { 2: "Dos dias antes", 1: "Un dia antes", 0: "El mismo dia" };

export function ReminderDialog({ panel, record }: { panel: DebtPanel; record: FinanceDebtRecord }) {
  // All days are on at first. A switch filters REMINDER_DAYS anew, so the choice keeps that order
  // whichever way it is clicked.
  const [chosen, setChosen] = useState<readonly number[]>(REMINDER_DAYS);
  const [isSaving, setIsSaving] = useState(false);
  const schedule = async () => {
    // Stays set until scheduling has finished, so the form shows that it is busy.
    setIsSaving(true);
    await scheduleDebtReminders(panel, record, chosen);
    setIsSaving(false);
  };
  return (
    <FormDialog
      title="Crear recordatorio"
      submitLabel="Programar"
      maxWidth="sm:max-w-md"
      backLayerId="finance:debt-reminder"
      backLayerLabel="Recordatorio deuda"
      backLayerPriority={958}
      isSaving={isSaving}
      onSubmit={schedule}
      onClose={() => panel.show({ reminderId: "" })}
    >
      <div>
        <p className="wrap-anywhere font-medium">{record.name}</p>
        <p className="text-muted">Quorvi programara avisos locales para la proxima fecha pendiente.</p>
      </div>
      {!isQuorviNativeAndroid() && (
        <p className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          Las notificaciones programadas de sistema solo estan disponibles en Quorvi instalado desde APK Android.
        </p>
      )}
      <div className="flex flex-col gap-1">
        {REMINDER_DAYS.map((days) => (
          <QuorviSwitch
            key={days}
            label={LABELS[days]}
            checked={chosen.includes(days)}
            onChange={({ target }) =>
              setChosen(REMINDER_DAYS.filter((each) => (each === days ? target.checked : chosen.includes(each))))
            }
          />
        ))}
      </div>
    </FormDialog>
  );
}
