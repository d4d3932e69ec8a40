/*
 * Asks for a first and a last day and has the shell export the suppliers' invoices between them.
 * The period lives only in this dialog, as two ISO dates, and starts again from the default each
 * time the dialog is mounted. The outcome of the export decides whether the dialog closes.
 */
import { useState } from "react";
import { toIsoDateText } from "../../../ui/controls/calendarDates";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviDateField } from "../../../ui/controls/QuorviDateField";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import { tellFailure } from "../supplierErrors";
import type { SuppliersPanel } from "../suppliersPanel";

export function InvoicePeriodDialog({ panel: { shell, show } }: { panel: SuppliersPanel }) {
  // Runs once, on opening. Somebody who opens the dialog on 14 March 2026 gets 2026-01-01 to
  // 2026-03-14; on 1 January both dates are the same day.
  const [period, setPeriod] = useState(() => {
    const today = new Date();
    return { startDate: `${today.getFullYear()}-01-01`, endDate: toIsoDateText(today) };
  });
  const close = () => show({ invoicePeriod: false });
  // The dialog closes only when the export reports a file. A failure skips close as well and is
  // reported by tellFailure, so the chosen period isn't lost.
  const save = () =>
    tellFailure(shell, async () => {
      // Without a file the dialog stays open, since another period may have invoices.
      if (await shell.actions.onExportInvoices(period)) close();
    });
  // Neither date can be cleared, so the export gets two dates. Each change copies the period
  // first, because setPeriod replaces the whole object and the other date would otherwise be lost.
  return (
    <SavingFormDialog
      title="Descargar facturas por periodo"
      backLayerId="suppliers:invoice-period"
      backLayerLabel="Descargar facturas"
      backLayerPriority={900}
      submitLabel="Descargar ZIP"
      savingLabel="Preparando..."
      save={save}
      onClose={close}
    >
      <div className="rounded-card bg-surface-2 px-4 py-3">
        <p className="font-medium">Selecciona el periodo</p>
        <p className="text-muted text-small">Quorvi solo conserva facturas de proveedores de los últimos dos años.</p>
      </div>
      <div className="grid gap-4 sm:grid-cols-2">
        <LabelledField label="Desde">
          <QuorviDateField
            clearable={false}
            modalTitle="Fecha inicial"
            value={period.startDate}
            onChange={(startDate) => setPeriod({ ...period, startDate })}
          />
        </LabelledField>
        <LabelledField label="Hasta">
          <QuorviDateField
            clearable={false}
            modalTitle="Fecha final"
            value={period.endDate}
            onChange={(endDate) => setPeriod({ ...period, endDate })}
          />
        </LabelledField>
      </div>
    </SavingFormDialog>
  );
}
