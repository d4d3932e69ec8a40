/*
 * Shows the component groups as checkboxes and reports each click as a complete new selection. The
 * caller owns the selection, so a box changes only when new ids come back as a prop.
 */
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { toggleGroup } from "../recipe";
import type { RecipeTexts } from "./recipeTexts";

interface GroupChoiceProps {
  groups: readonly InventoryProduct[];
  groupIds: readonly string[];
  /**
   * Gets the full list of ids after the click, not the clicked id, so the caller can store it as
   * it is.
   */
  choose: (groupIds: string[]) => void;
  texts: RecipeTexts;
}

/** Chooses the component groups from which something is made. */
export function GroupChoice({ groups, groupIds, choose, texts }: GroupChoiceProps) {
  return (
    <ul className="rounded-card border border-line">
      {groups.map(({ id, name, componentItems = [] }) => (
        <li key={id} className="border-line border-t px-3 py-1 first:border-t-0">
          <QuorviCheckbox
            label={name || texts.unnamedGroup}
            description={`${componentItems.length} ${texts.components}`}
            checked={groupIds.includes(id)}
            onChange={() => choose(toggleGroup(groupIds, id))}
          />
        </li>
      ))}
    </ul>
  );
}
