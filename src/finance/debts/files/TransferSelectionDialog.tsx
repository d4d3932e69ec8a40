/*
 * Lets a person tick debts of the shown side and share them as one file.
 * `openDebtTransferSelection` is the way in and sets the `transferSelection` window; closing the
 * dialog clears it. The dialog keeps only the ticked ids and a sharing flag of its own, and works
 * out the records again on each draw, so what is shared comes from the panel's current list.
 */
import { useState } from "react";
import { toggleListValue } from "../../../core/rules/listValues";
import { formatMoney } from "../../../core/rules/money";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { listSectionRecords } from "../records/sectionRecords";
import { shareDebtTransferFile } from "./shareDebtTransferFile";

/** Opens the selection with all debts of the shown side, including paid ones. */
export function openDebtTransferSelection({ shell, records, section, show }: DebtPanel): void {
  // A side without records gets an error message, so the dialog does not open with nothing to
  // tick.
  if (listSectionRecords(records, section).length) show({ transferSelection: true });
  else shell.showNotification(`No hay ${section === "charges" ? "cobros" : "creditos"} para compartir.`, "error");
}

/** Chooses the debts that go into a file for another Quorvi. */
export function TransferSelectionDialog({ panel }: { panel: DebtPanel }) {
  const { records, section, show } = panel;
  // Starts empty: nothing is shared that was not ticked, and the submit button stays off until
  // something is.
  const [chosenIds, setChosenIds] = useState<readonly string[]>([]);
  const [isSharing, setIsSharing] = useState(false);
  const offered = listSectionRecords(records, section);
  // Filtering the offered records, not looking up the ids, drops an id whose record is no longer
  // listed and keeps the list's order, whatever the order of ticking.
  const chosen = offered.filter(({ id }) => chosenIds.includes(id));
  const share = async () => {
    // Marks the form as saving until the file has been handed over. Nothing here closes the dialog
    // afterwards.
    setIsSharing(true);
    await shareDebtTransferFile(panel, chosen);
    setIsSharing(false);
  };
  return (
    <FormDialog
      title="Compartir archivo de creditos"
      submitLabel="Compartir"
      maxWidth="sm:max-w-2xl"
      backLayerId="finance:debt-transfer"
      backLayerLabel="Compartir creditos"
      backLayerPriority={958}
      canSubmit={chosen.length > 0}
      isSaving={isSharing}
      onSubmit={share}
      onClose={() => show({ transferSelection: false })}
    >
      <div>
        <p className="text-muted text-small">{section === "charges" ? "Cobros creados" : "Creditos creados"}</p>
        <p className="font-medium">Selecciona los registros que vas a compartir</p>
        <p className="text-muted">
          El archivo conserva saldos, cuotas, pagos y ajustes actuales para importarlos en otro Quorvi.
        </p>
      </div>
      <ul className="rounded-card border border-line">
        {offered.map((record) => (
          <li key={record.id} className="border-line border-b px-3 last:border-b-0">
            <QuorviCheckbox
              className="min-h-14 py-2"
              checked={chosenIds.includes(record.id)}
              label={<span className="wrap-anywhere line-clamp-2">{record.name}</span>}
              description={describeRest(record)}
              onChange={() => setChosenIds((ids) => toggleListValue(ids, record.id))}
            />
          </li>
        ))}
      </ul>
    </FormDialog>
  );
}

/**
 * Joins the balance and the installments left, such as "$ 360.000 · 4 cuotas pendientes". A debt
 * without installments says so instead of showing a count.
 */
function describeRest({ currentBalance, installmentsEnabled, remainingInstallments }: FinanceDebtRecord): string {
  const rest = installmentsEnabled ? `${remainingInstallments} cuotas pendientes` : "Sin cuotas fijas";
  return `${formatMoney(currentBalance)} · ${rest}`;
}
