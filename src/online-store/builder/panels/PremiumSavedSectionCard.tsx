/*
 * Renders one saved section as a card on which it can be renamed, described, categorised, marked
 * as a favourite, removed or inserted. The card holds no state of its own: it shows the values of
 * `saved`, and each change goes up at once as a patch with the id of the section. The caller
 * stores the patch and passes the changed section back down. Since the callbacks take the id as an
 * argument, one set of functions serves all cards of a list.
 */
import { Plus, Star, Trash2 } from "lucide-react";
import { memo } from "react";
import type { PremiumSavedSection } from "../../../store-design/builderSection";
import type { PremiumSavedSectionChanges } from "../../../store-design/editing/savedSections";
import { type PremiumSavedSectionCategory, premiumSavedSectionCategories } from "../../../store-design/sectionTypes";
import { premiumSectionTypeIcons } from "../builderTables";
import { PremiumTextArea, PremiumTextInput } from "../controls/fields";
import { PanelButton } from "../controls/PanelButton";
import { SmallIconButton } from "../controls/SmallIconButton";
import { BareSelect } from "../inspector/InspectorParts";

interface PremiumSavedSectionCardProps {
  /**
   * Has to be a new object after a change. The card is memoised and compares its props by
   * identity, so a section that was changed in place would go on being shown with its old values.
   */
  saved: PremiumSavedSection;
  /**
   * The patch holds just the field that was touched, such as `{ favorite: true }`. It is called on
   * each change event of the text fields, not once at the end of typing.
   */
  onPatch: (savedId: string, patch: PremiumSavedSectionChanges) => void;
  onRemove: (savedId: string) => void;
  onInsert: (savedId: string) => void;
}

/**
 * The select works with `value` where the categories have `id`. These options are also what
 * justifies the cast of the chosen text further down: a value that isn't a category must not be
 * added here without changing that cast.
 */
const CATEGORIES = premiumSavedSectionCategories.map(({ id, label }) => ({ value: id, label }));

/** A section that the owner has saved for use on any page. Sections that follow it are renamed along with it. */
export const PremiumSavedSectionCard = memo(function PremiumSavedSectionCard({
  saved,
  onPatch,
  onRemove,
  onInsert,
}: PremiumSavedSectionCardProps) {
  // The label is used in the accessible names of the buttons as well, since otherwise the buttons
  // of all cards in a list would sound the same to a screen reader.
  const { id, type, label, description, category, favorite } = saved;
  // Starts with a capital letter because JSX takes a lowercase name for an HTML tag. Each section
  // type that can be saved needs an entry in this table, or there is no component to render.
  const Icon = premiumSectionTypeIcons[type];
  return (
    <li
      data-premium-builder-reusable-section={id}
      className="flex min-w-0 flex-col gap-2 rounded-control border border-line p-2.5"
    >
      <div className="flex items-center gap-1">
        <Icon size={17} className="mr-auto shrink-0 text-muted" aria-hidden />
        <SmallIconButton
          icon={Star}
          name={`Marcar favorito: ${label}`}
          title="Marcar favorito"
          aria-pressed={favorite}
          onClick={() => onPatch(id, { favorite: !favorite })}
          data-premium-builder-favorite-reusable-section="true"
        />
        <SmallIconButton
          icon={Trash2}
          name={`Eliminar componente: ${label}`}
          title="Eliminar componente"
          onClick={() => onRemove(id)}
          data-premium-builder-remove-reusable-section="true"
        />
      </div>
      <PremiumTextInput
        aria-label="Nombre del componente"
        value={label}
        onChange={({ target }) => onPatch(id, { label: target.value })}
        data-premium-builder-reusable-label="true"
      />
      <PremiumTextArea
        aria-label="Descripcion del componente"
        rows={2}
        value={description}
        onChange={({ target }) => onPatch(id, { description: target.value })}
        data-premium-builder-reusable-description="true"
      />
      <div className="flex gap-1.5">
        <div data-premium-builder-reusable-category-select="true" className="min-w-0 flex-1">
          <BareSelect
            label="Categoria del componente"
            value={category}
            options={CATEGORIES}
            onChange={(chosen) => onPatch(id, { category: chosen as PremiumSavedSectionCategory })}
          />
        </div>
        <PanelButton
          icon={Plus}
          aria-label={`Insertar ${label}`}
          onClick={() => onInsert(id)}
          data-premium-builder-insert-reusable-section="true"
        >
          Insertar
        </PanelButton>
      </div>
    </li>
  );
});
