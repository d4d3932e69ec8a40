/*
 * Keeps the user's changes apart from the table it was given, shows the two merged in the fields,
 * and hands only the changes to the hub's edit action. After a save it closes only if that action
 * reports success.
 */
import { useState } from "react";
import { SavingFormDialog } from "../../ui/modal/SavingFormDialog";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { TableFields } from "./TableFields";
import type { AdministeredTable } from "./tableRecord";
import type { TableForm } from "./useTableActions";

interface EditTableDialogProps extends RestaurantTaskProps {
  table: AdministeredTable;
  onClose: () => void;
}

/** Changes a table's name or room. Its printed code stays valid. */
export function EditTableDialog({ hub, table, onClose }: EditTableDialogProps) {
  // Starts empty, so a field that nobody touched keeps showing the table's own value.
  const [changes, setChanges] = useState<Partial<TableForm>>({});
  const save = async () => {
    // A falsy result leaves the dialog open, with the typed changes still in it.
    if (await hub.tableActions.edit(table, changes)) onClose();
  };
  return (
    <SavingFormDialog
      title={`Editar ${table.label}`}
      submitLabel="Guardar mesa"
      backLayerId="restaurant:management:edit-table"
      backLayerPriority={940}
      mobileFull
      save={save}
      onClose={onClose}
    >
      <TableFields
        hub={hub}
        form={{ ...table, ...changes }}
        onChange={(patch) => setChanges((before) => ({ ...before, ...patch }))}
      />
    </SavingFormDialog>
  );
}
