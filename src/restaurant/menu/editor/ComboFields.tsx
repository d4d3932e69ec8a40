import { X } from "lucide-react";
import { useState } from "react";
import { MOST_COMBO_ITEMS } from "../../../goods/menu/gastronomyProfile";
import type { ComboItem } from "../../../goods/menu/menuData";
import { FoldedBlock } from "../../../store-settings/FoldedBlock";
import { BoundedNumberField } from "../../../ui/controls/BoundedNumberField";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { RowButton } from "../../../ui/controls/RowButton";
import { type ProfileEdit, replaceAt } from "./profileEdit";

/** Dishes and drinks that are served together, for this one's price. */
export function ComboFields({ profile, change, dishes }: ProfileEdit) {
  const { comboItems, productId } = profile;
  const [isOpen, setOpen] = useState(false);
  const others = dishes.filter(({ id }) => id !== productId).map(({ id, name }) => ({ value: id, label: name }));
  const describe = (id: string) => ({
    productId: id,
    label: others.find(({ value }) => value === id)?.label ?? "",
  });
  const changeItem = (index: number, patch: Partial<ComboItem>) =>
    change({ comboItems: replaceAt(comboItems, index, patch) });
  return (
    <FoldedBlock
      title="Combo"
      text="Publica los platos y bebidas incluidos; la receta consolidada descuenta todos sus ingredientes."
      badge={comboItems.length > 0 ? String(comboItems.length) : ""}
      isOpen={isOpen}
      onToggle={() => setOpen(!isOpen)}
    >
      {comboItems.map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same dish can be there twice, and rows have no other name
        <div key={index} className="grid grid-cols-[1fr_5rem_auto] items-end gap-2">
          <QuorviSelect
            ariaLabel="Incluido en el combo"
            modalTitle="Plato o bebida"
            placeholder={item.label || "Plato o bebida retirado"}
            options={others}
            value={item.productId}
            onChange={(id) => changeItem(index, describe(id))}
          />
          <BoundedNumberField
            label="Cantidad"
            min={0.001}
            max={1_000}
            decimals={3}
            value={item.quantity}
            onChange={(quantity) => changeItem(index, { quantity })}
          />
          <RowButton
            icon={X}
            name={`Quitar ${item.label}`}
            onClick={() => change({ comboItems: comboItems.toSpliced(index, 1) })}
          />
        </div>
      ))}
      <QuorviSelect
        ariaLabel="Plato o bebida"
        modalTitle="Plato o bebida"
        placeholder="Agregar plato o bebida"
        disabled={others.length === 0 || comboItems.length >= MOST_COMBO_ITEMS}
        options={others}
        onChange={(id) => change({ comboItems: [...comboItems, { ...describe(id), quantity: 1 }] })}
      />
    </FoldedBlock>
  );
}
