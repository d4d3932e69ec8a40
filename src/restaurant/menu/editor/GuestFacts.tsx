import { useState } from "react";
import { toggleListValue } from "../../../core/rules/listValues";
import { restaurantDietaryTags } from "../../../goods/menu/menuData";
import { FoldedBlock } from "../../../store-settings/FoldedBlock";
import { BoundedNumberField } from "../../../ui/controls/BoundedNumberField";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { AllergensField } from "../../settings/tasks/AllergensField";
import type { ProfileEdit } from "./profileEdit";

/** What guests have to know before they order, and how much they choose themselves. */
export function GuestFacts({ profile, change }: ProfileEdit) {
  const { allergens, dietaryTags, modifierMinimum, modifierMaximum } = profile;
  const [isOpen, setOpen] = useState(false);
  const tags = restaurantDietaryTags.filter(({ value }) => dietaryTags.includes(value));
  return (
    <FoldedBlock
      title="Lo que deben saber los comensales"
      text="Alérgenos, dieta y cuántas adiciones pueden elegir."
      badge={[...allergens, ...tags.map(({ label }) => label)].join(" · ")}
      isOpen={isOpen}
      onToggle={() => setOpen(!isOpen)}
    >
      <AllergensField
        label="Alérgenos"
        placeholder="Gluten, maní, lácteos"
        value={allergens}
        onChange={(typed) => change({ allergens: typed })}
      />
      <fieldset>
        <legend className="font-medium text-small">Etiquetas dietarias</legend>
        <div className="grid grid-cols-2 gap-x-3 sm:grid-cols-4">
          {restaurantDietaryTags.map(({ value, label }) => (
            <QuorviCheckbox
              key={value}
              label={label}
              checked={dietaryTags.includes(value)}
              onChange={() => change({ dietaryTags: toggleListValue<string>(dietaryTags, value) })}
            />
          ))}
        </div>
      </fieldset>
      <div className="quorvi-field-row grid grid-cols-2 gap-3">
        <BoundedNumberField
          label="Mínimo de modificadores"
          min={0}
          max={30}
          value={modifierMinimum}
          onChange={(typed) => change({ modifierMinimum: typed })}
        />
        <BoundedNumberField
          label="Máximo de modificadores"
          min={modifierMinimum}
          max={30}
          value={modifierMaximum}
          onChange={(typed) => change({ modifierMaximum: typed })}
        />
      </div>
    </FoldedBlock>
  );
}
