/*
 * Edits the recipe held in the product form, switching one dialog between two views: the overview
 * of the recipe and the picker for groups. Both write through `change` at once, so there is no
 * draft to confirm or discard, and closing keeps what was done. Without variants, the overview
 * lists the components of each chosen group with their quantities. As soon as the form has
 * variants, a text takes the place of those rows.
 */
import { Check, Plus, X } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import { createSearchMatcher } from "../../../core/rules/search";
import { listComponentGroups } from "../../../goods/model/itemKinds";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { EmptyPlace, showAll } from "../../../ui/EmptyPlace";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { SectionProps } from "../editorState";
import type { FormStore } from "../form/formStore";
import { getPhotoShape } from "../photos/PhotoTile";
import { listUsedGroupIds } from "../productForm";
import { selectComponentGroups } from "../recipe";
import { GroupChoice } from "./GroupChoice";
import { RequirementRows } from "./RequirementRows";
import { getRecipeTexts, type RecipeTexts } from "./recipeTexts";

interface RecipeDialogProps extends SectionProps {
  /**
   * Supplies the inventory from which the groups are listed, as well as the restaurant wording and
   * the proportions of photos.
   */
  store: FormStore;
  /** Sets the product aside until the new group is saved. Missing if the person may not create one. */
  createGroup?: () => void;
  onClose: () => void;
}

/** Chooses the components of a product, and how much of each one sold unit takes from the stock. */
export function RecipeDialog({ form, change, store, createGroup, onClose }: RecipeDialogProps) {
  const texts = getRecipeTexts(store.restaurantMode);
  // Swaps the content inside the same dialog. The buttons of the picker lead back to the overview,
  // while `onClose` leaves the dialog from either view.
  const [isChoosing, setIsChoosing] = useState(false);
  // The form changes with each quantity typed, but the groups depend on the inventory alone, so
  // they are listed again only when that changes.
  const groups = useMemo(() => listComponentGroups(store.inventory), [store.inventory]);
  const groupIds = listUsedGroupIds(form);
  // An id in the form whose group isn't in the inventory drops out here. With the ids a and b but
  // only a in stock, the button counts one group. The button for removing groups tests `groupIds`
  // instead, so it still appears when just b is left.
  const chosen = groups.filter(({ id }) => groupIds.includes(id));
  // Expects the complete new selection, not the difference from the last one. An empty list
  // therefore removes all groups.
  const choose = (ids: string[]) => change(selectComponentGroups(form, ids));
  // Stays undefined if the person may not create a group, and then neither view shows a button.
  const createButton = createGroup && (
    <QuorviSecondaryButton icon={Plus} onClick={createGroup}>
      {texts.createGroup}
    </QuorviSecondaryButton>
  );
  return (
    <QuorviModal
      isOpen
      title={isChoosing ? texts.chooseGroups : texts.title}
      backLayerId="inventory:product-edit:components"
      backLayerLabel={texts.title}
      backLayerPriority={940}
      mobileFull
      maxWidth="sm:max-w-xl"
      bodyClassName="flex flex-col gap-4"
      onClose={onClose}
    >
      {isChoosing ? (
        <GroupPicker
          groups={groups}
          groupIds={groupIds}
          choose={choose}
          texts={texts}
          createButton={createButton}
          close={() => setIsChoosing(false)}
        />
      ) : (
        <>
          <div>
            <p className="font-medium">{texts.intro}</p>
            <p className="text-muted text-small">{texts.note}</p>
          </div>
          <div className="grid gap-2 sm:grid-cols-2">
            <QuorviSecondaryButton icon={Check} onClick={() => setIsChoosing(true)}>
              {chosen.length > 0 ? `${chosen.length} grupo(s) seleccionado(s)` : "Seleccionar grupo/grupos"}
            </QuorviSecondaryButton>
            {createButton}
            {groupIds.length > 0 && (
              <QuorviSecondaryButton icon={X} onClick={() => choose([])}>
                Quitar grupos asignados
              </QuorviSecondaryButton>
            )}
          </div>
          {chosen.length === 0 && <EmptyPlace text={texts.noneChosen} />}
          {chosen.length > 0 && form.variants.length > 0 && <p className="text-muted">{texts.inVariants}</p>}
          {form.variants.length === 0 &&
            chosen.map((group) => (
              <RequirementRows
                key={group.id}
                group={group}
                requirements={form.componentRequirements ?? []}
                change={(componentRequirements) => change({ componentRequirements })}
                texts={texts}
                photoShape={getPhotoShape(store.photoAspectRatio)}
              />
            ))}
          <QuorviPrimaryButton onClick={onClose} className="mt-auto shrink-0">
            Listo
          </QuorviPrimaryButton>
        </>
      )}
    </QuorviModal>
  );
}

interface GroupPickerProps {
  groups: readonly InventoryProduct[];
  groupIds: readonly string[];
  choose: (groupIds: string[]) => void;
  texts: RecipeTexts;
  createButton: ReactNode;
  /**
   * Returns to the overview. Both buttons at the foot call it, because the selection has already
   * been applied by then.
   */
  close: () => void;
}

/** Chooses the component groups. Every change applies at once. */
function GroupPicker({ groups, groupIds, choose, texts, createButton, close }: GroupPickerProps) {
  // Lives only as long as the picker is shown, so each visit starts with the full list.
  const [query, setQuery] = useState("");
  const matches = createSearchMatcher(query);
  // A group matches by its own name or by that of any component. Searching for "Papa" also finds a
  // group "Despensa" that contains "Papa".
  const found = groups.filter(({ name, componentItems = [] }) => {
    const names = [name, ...componentItems.map((item) => item.name)];
    // A blank query keeps all groups, even nameless ones. Otherwise, missing names are skipped
    // before they reach the matcher.
    return !query.trim() || names.some((text) => text && matches(text));
  });
  return (
    <>
      <SearchInput
        label="Buscar grupos"
        placeholder="Buscar grupos..."
        value={query}
        onSearch={setQuery}
        boxClassName="shrink-0"
      />
      {createButton}
      {found.length > 0 ? (
        <GroupChoice groups={found} groupIds={groupIds} choose={choose} texts={texts} />
      ) : (
        <EmptyPlace
          text={query.trim() ? "No hay grupos que coincidan." : "Aún no hay grupos. Puedes crear uno aquí."}
          action={query.trim() !== "" && showAll(() => setQuery(""))}
        />
      )}
      <ModalActions className="mt-auto">
        <QuorviSecondaryButton onClick={close}>Volver</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={close}>Aplicar selección</QuorviPrimaryButton>
      </ModalActions>
    </>
  );
}
