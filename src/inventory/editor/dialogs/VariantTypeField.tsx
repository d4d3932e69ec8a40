/*
 * Offers the store's variant types in a sheet and lets the person add one that is missing.
 * Choosing a type reports it and closes the sheet. Creating one closes the sheet first and opens a
 * dialog for the name, and the new type is chosen as soon as it has been created.
 */
import { ChevronDown, Plus } from "lucide-react";
import { useState } from "react";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { SelectOptionList } from "../../../ui/controls/SelectOptionList";
import { SheetField } from "../../../ui/controls/SheetField";
import { findSelectedOption, normalizeSelectOptions } from "../../../ui/controls/selectOptions";
import { NewNameDialog } from "./NewNameDialog";
import type { VariantTexts } from "./variantTexts";

interface VariantTypeFieldProps {
  texts: VariantTexts["type"];
  value: string;
  types: readonly string[];
  /**
   * Called for a type from the list as well as for one that was just created.
   */
  choose: (type: string) => void;
  /** Returns an empty text, after telling the person why, if nothing was created. */
  create: (name: string) => Promise<string>;
}

/** Chooses the type of a variant: a size, a colour, or whatever the store calls it. */
export function VariantTypeField({ texts, value, types, choose, create }: VariantTypeFieldProps) {
  // Kept outside the sheet, because the name dialog has to stay after the sheet has closed.
  const [isCreating, setIsCreating] = useState(false);
  const options = normalizeSelectOptions(types.map((type) => ({ value: type, label: type })));
  return (
    <LabelledField label={texts.label}>
      <SheetField modalTitle={texts.label} icon={ChevronDown} text={value}>
        {(close) => (
          <div className="flex flex-col gap-4">
            <SelectOptionList
              options={options}
              selected={findSelectedOption(options, value)}
              wrapLabels
              onChoose={(option) => {
                choose(option.value);
                close();
              }}
            />
            <QuorviSecondaryButton
              icon={Plus}
              onClick={() => {
                // Closes the sheet before the dialog opens, so that the two don't lie on top of
                // each other.
                close();
                setIsCreating(true);
              }}
            >
              Crear
            </QuorviSecondaryButton>
          </div>
        )}
      </SheetField>
      {isCreating && (
        <NewNameDialog
          title={texts.create}
          backLayerId="inventory:product-edit:custom-variant-type"
          label="Nombre del tipo"
          example="Ej: Aroma"
          note="Este tipo se guardara como parte de la tienda para que aparezca en otros dispositivos al sincronizar."
          submitLabel="Guardar"
          create={async (name) => {
            // The created type can differ from the typed name, so it is this result that gets
            // chosen: "acabado" comes back as "Acabado".
            const type = await create(name);
            // After a refusal the variant keeps the type it had.
            if (type) choose(type);
            // False tells the dialog that nothing was created. It then stays open for another
            // name.
            return type !== "";
          }}
          onClose={() => setIsCreating(false)}
        />
      )}
    </LabelledField>
  );
}
