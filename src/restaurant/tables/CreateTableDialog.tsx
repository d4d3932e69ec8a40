/*
 * Shows the form for a new table and warns while its code is already in use. The form's values
 * live with the caller: typing goes out through onChange as a patch, and saving runs create.
 */
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { SavingFormDialog } from "../../ui/modal/SavingFormDialog";
import type { RestaurantHub } from "../settings/hub/restaurantHub";
import { TableFields } from "./TableFields";
import type { TableForm } from "./useTableActions";

interface CreateTableDialogProps {
  hub: RestaurantHub;
  form: TableForm;
  onChange: (patch: Partial<TableForm>) => void;
  /**
   * Gets no arguments, so whoever passes it needs the current form at hand.
   */
  create: () => Promise<unknown>;
  onClose: () => void;
}

/** Asks for a table, which is there with its code as soon as the cloud has it. */
export function CreateTableDialog({ hub, form, onChange, create, onClose }: CreateTableDialogProps) {
  // Trimmed and in lower case for the comparison only: " Terraza 2 " meets an existing "TERRAZA
  // 2", while the form keeps what was typed.
  const code = form.tableCode.trim().toLowerCase();
  const isTaken = hub.tables.tables.some(({ tableCode }) => tableCode.toLowerCase() === code);
  return (
    <SavingFormDialog
      title="Crear mesa"
      submitLabel="Crear y generar QR"
      backLayerId="restaurant:management:create-table"
      backLayerLabel="Crear mesa"
      backLayerPriority={940}
      mobileFull
      save={create}
      onClose={onClose}
    >
      <QuorviTextField
        id="restaurant-table-code"
        label="Número o código"
        placeholder="Ej. 12 o Terraza 2"
        required
        autoFocus
        maxLength={40}
        fault={isTaken && "Ya existe una mesa con este código."}
        value={form.tableCode}
        onChange={({ target }) => onChange({ tableCode: target.value })}
      />
      <TableFields hub={hub} form={form} onChange={onChange} />
    </SavingFormDialog>
  );
}
