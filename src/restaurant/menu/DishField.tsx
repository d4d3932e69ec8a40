/*
 * Offers the given dishes by name in a labelled select and reports the id of the chosen one. It
 * keeps no state, so whoever renders it holds the value.
 */
import type { InventoryProduct } from "../../goods/model/productRecord";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";

interface DishFieldProps {
  dishes: readonly InventoryProduct[];
  /** The chosen dish's id; empty for none. */
  value: string;
  onChange: (productId: string) => void;
  placeholder?: string;
  required?: boolean;
}

/** Chooses a dish or drink of the menu. */
export function DishField({ dishes, placeholder = "Selecciona", ...select }: DishFieldProps) {
  // `select` carries `value`, `onChange` and `required` on to the control unchanged.
  return (
    <LabelledField label="Plato o bebida">
      <QuorviSelect
        ariaLabel="Plato o bebida"
        modalTitle="Plato o bebida"
        placeholder={placeholder}
        options={dishes.map(({ id, name }) => ({ value: id, label: name }))}
        {...select}
      />
    </LabelledField>
  );
}
