/*
 * Edits the component part of a variant's draft: a switch, the choice of groups, and the
 * quantities for each chosen group. Each control sends just the fields it alters through `change`,
 * and the draft stays with the caller. The groups come from the inventory, and without any the
 * switch can't be turned on.
 */
import { useMemo } from "react";
import { listComponentGroups } from "../../../goods/model/itemKinds";
import { FormOption } from "../form/FormOption";
import type { FormStore } from "../form/formStore";
import { getPhotoShape } from "../photos/PhotoTile";
import type { VariantDraft } from "../variantDraft";
import { GroupChoice } from "./GroupChoice";
import { RequirementRows } from "./RequirementRows";
import { getRecipeTexts } from "./recipeTexts";
import type { VariantTexts } from "./variantTexts";

interface VariantComponentsProps {
  draft: VariantDraft;
  change: (fields: Partial<VariantDraft>) => void;
  store: FormStore;
  texts: VariantTexts["components"];
}

/** Chooses what goes into each unit of a variant. All variants of a product use the same groups. */
export function VariantComponents({ draft, change, store, texts }: VariantComponentsProps) {
  const { componentStockEnabled, componentGroupIds, componentRequirements } = draft;
  const groups = useMemo(() => listComponentGroups(store.inventory), [store.inventory]);
  // Follows the order of the inventory, not the order in which the groups were chosen, and leaves
  // out ids without a group.
  const chosen = groups.filter(({ id }) => componentGroupIds.includes(id));
  // Takes the wording of the recipe dialog, except for the stock label, which is that of the
  // variant.
  const recipeTexts = { ...getRecipeTexts(store.restaurantMode), stock: texts.stock };
  const toggle = (isOn: boolean) => {
    // Turning the switch off discards the quantities but leaves `componentGroupIds` alone. Turned
    // on again, the same groups are still selected, with empty quantities.
    if (!isOn) change({ componentStockEnabled: false, componentRequirements: [] });
    else if (groups.length > 0) change({ componentStockEnabled: true });
    else store.showNotification(texts.noGroups, "info");
  };
  return (
    <FormOption label={texts.label} description={texts.description} isOn={componentStockEnabled} onChange={toggle}>
      {groups.length === 0 && <p className="text-muted text-small">{texts.noGroups}</p>}
      {groups.length > 0 && (
        <div className="flex flex-col gap-1.5">
          <span className="font-medium text-small">{texts.groups}</span>
          <GroupChoice
            groups={groups}
            groupIds={componentGroupIds}
            choose={(ids) => change({ componentGroupIds: ids })}
            texts={recipeTexts}
          />
        </div>
      )}
      {groups.length > 0 && chosen.length === 0 && <p className="text-muted text-small">{texts.noneChosen}</p>}
      {chosen.map((group) => (
        <RequirementRows
          key={group.id}
          group={group}
          requirements={componentRequirements}
          change={(requirements) => change({ componentRequirements: requirements })}
          texts={recipeTexts}
          photoShape={getPhotoShape(store.photoAspectRatio)}
        />
      ))}
    </FormOption>
  );
}
