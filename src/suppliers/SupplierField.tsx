import { Plus } from "lucide-react";
import { useMemo, useState } from "react";
import { NewSupplierDialog } from "../inventory/editor/dialogs/NewSupplierDialog";
import { LabelledField } from "../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../ui/controls/QuorviButtons";
import { QuorviSelect } from "../ui/controls/QuorviSelect";
import { getSupplierName, type SupplierRecord } from "./supplierRecord";

interface SupplierFieldProps {
  suppliers: readonly SupplierRecord[];
  /** The id of the chosen supplier. Empty when none is chosen. */
  supplierId: string;
  required?: boolean;
  onChange: (supplierId: string) => void;
  title: string;
  /** The label of the choice without a supplier. */
  nobody: string;
  /**
   * Creates a supplier that the store doesn't have yet and returns its id. Returns an empty text when that failed,
   * after telling the person why.
   */
  createSupplier: (name: string) => Promise<string>;
  /** The name that the form for a new supplier begins with, such as the one on an invoice. */
  suggestedName?: string;
}

/** Lets the person choose a supplier, or create a new one without leaving the form. */
export function SupplierField(props: SupplierFieldProps) {
  const { suppliers, supplierId, onChange, title, nobody, createSupplier, suggestedName } = props;
  const [isCreating, setIsCreating] = useState(false);
  const options = useMemo(() => {
    const choices = suppliers.map((supplier) => ({ value: supplier.id, label: getSupplierName(supplier) }));
    return [{ value: "", label: nobody }, ...choices.sort((one, other) => one.label.localeCompare(other.label, "es"))];
  }, [suppliers, nobody]);
  const create = async (name: string) => {
    const id = await createSupplier(name);
    if (id) onChange(id);
    return id !== "";
  };
  return (
    <LabelledField label="Proveedor">
      <div className="flex gap-2">
        <QuorviSelect
          required={props.required}
          placeholder={nobody}
          modalTitle={title}
          className="min-w-0 flex-1"
          value={supplierId}
          options={options}
          onChange={onChange}
        />
        <QuorviSecondaryButton
          icon={Plus}
          aria-label="Crear proveedor"
          onClick={() => setIsCreating(true)}
          className="shrink-0"
        >
          Crear
        </QuorviSecondaryButton>
      </div>
      {isCreating && (
        <NewSupplierDialog initialName={suggestedName} create={create} onClose={() => setIsCreating(false)} />
      )}
    </LabelledField>
  );
}
