import { Plus } from "lucide-react";
import { useState } from "react";
import { LabelledField } from "../../../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { QuorviSelect } from "../../../../ui/controls/QuorviSelect";
import { NewSupplierDialog } from "../../dialogs/NewSupplierDialog";
import type { SectionProps } from "../../editorState";

const NO_SUPPLIER = "Sin proveedor";

interface SupplierSectionProps extends SectionProps {
  suppliers: readonly { id: string; name: string }[];
  createSupplier?: (name: string) => Promise<boolean>;
}

export function SupplierSection({ form, change, suppliers, createSupplier }: SupplierSectionProps) {
  const [isCreating, setIsCreating] = useState(false);
  const choose = (id: string) => {
    const name = suppliers.find((supplier) => supplier.id === id)?.name ?? "";
    change({ primarySupplierId: id, supplierNameSnapshot: name });
  };
  return (
    <LabelledField label="Proveedor">
      <div className="flex gap-2">
        <QuorviSelect
          ariaLabel="Proveedor"
          modalTitle="Seleccionar proveedor"
          placeholder={NO_SUPPLIER}
          value={form.primarySupplierId}
          options={[
            { value: "", label: NO_SUPPLIER },
            ...suppliers.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          onChange={choose}
        />
        {createSupplier && (
          <QuorviSecondaryButton icon={Plus} onClick={() => setIsCreating(true)} className="shrink-0">
            Crear
          </QuorviSecondaryButton>
        )}
      </div>
      {createSupplier && isCreating && (
        <NewSupplierDialog create={createSupplier} onClose={() => setIsCreating(false)} />
      )}
    </LabelledField>
  );
}
