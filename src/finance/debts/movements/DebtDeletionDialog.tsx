/*
 * Asks for confirmation before a debt or charge is deleted. Nothing is deleted until the form is
 * submitted; closing just clears `deletionId`.
 */
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { deleteFinanceDebt } from "./deleteFinanceDebt";

export function DebtDeletionDialog({ panel, record }: { panel: DebtPanel; record: FinanceDebtRecord }) {
  // The title follows the direction, while the layer label is the same for both. A record without
  // a name is called "este credito" in the warning.
  return (
    <FormDialog
      title={record.direction === "charge" ? "Eliminar cobro" : "Eliminar deuda"}
      maxWidth="sm:max-w-md"
      backLayerId="finance:debt-delete"
      backLayerLabel="Eliminar deuda"
      backLayerPriority={960}
      submitLabel="Eliminar"
      isDangerous
      onSubmit={() => deleteFinanceDebt(panel, record)}
      onClose={() => panel.show({ deletionId: "" })}
    >
      <p className="wrap-anywhere text-muted">
        Esta accion elimina el registro local de {record.name || "este credito"} y su historial de cuotas en este
        modulo.
      </p>
    </FormDialog>
  );
}
