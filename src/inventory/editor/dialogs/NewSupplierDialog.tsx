/*
 * Asks for the name of a new supplier through NewNameDialog, which does the creating and closing.
 */
import { NewNameDialog } from "./NewNameDialog";

interface NewSupplierDialogProps {
  /**
   * Fills the field at the start. Without it the field is empty.
   */
  initialName?: string;
  create: (name: string) => Promise<boolean>;
  onClose: () => void;
}

export function NewSupplierDialog(dialog: NewSupplierDialogProps) {
  return (
    <NewNameDialog
      {...dialog}
      title="Nuevo proveedor"
      backLayerId="inventory:product-edit:supplier-create"
      label="Nombre del proveedor"
      example="Ej. Distribuidora principal"
    />
  );
}
