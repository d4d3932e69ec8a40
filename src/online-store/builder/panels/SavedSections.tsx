/*
 * Shows the saved sections of a draft with chips that filter them, and a button that saves the
 * selected section. The search text and the filter belong to the parent: a chip reports a whole
 * new filter through `onFilter`, and the list is worked out again from the props on the next
 * render. Category and favourites are applied first, then the search text, then the order. Saving,
 * inserting, removing and patching are passed on to the actions of the caller.
 */
import { BookmarkPlus } from "lucide-react";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumBuilderSection } from "../../../store-design/builderSection";
import {
  listPremiumSavedSectionCategories,
  listPremiumSavedSections,
  type PremiumSavedSectionChanges,
} from "../../../store-design/editing/savedSections";
import { createBuilderMatcher } from "../builderSearch";
import { PanelButton } from "../controls/PanelButton";
import { Note } from "../inspector/InspectorParts";
import { PremiumSavedSectionCard } from "./PremiumSavedSectionCard";
import { TrayBlock, TrayChip } from "./TrayParts";

/**
 * The first action takes the id of a section on the page, the other three the id of a saved one.
 * The two kinds of id are both plain strings, so the compiler won't notice if they are mixed up.
 */
export interface SavedSectionActions {
  onSaveReusable: (sectionId: string) => void;
  onInsertReusable: (savedId: string) => void;
  onRemoveReusable: (savedId: string) => void;
  onPatchReusable: (savedId: string, patch: PremiumSavedSectionChanges) => void;
}

export interface SavedSectionFilter {
  /** "all" or the id of a category. */
  category: string;
  /**
   * Works together with the category: with both set, a section has to meet both. The chips
   * therefore copy the filter and replace one field, which leaves the other as it was.
   */
  favoriteOnly: boolean;
}

interface SavedSectionsProps extends SavedSectionActions {
  builder: PremiumBuilder;
  /**
   * Missing when nothing is selected. A locked section is treated in the same way, and the save
   * button is then disabled.
   */
  selectedSection?: PremiumBuilderSection;
  query: string;
  filter: SavedSectionFilter;
  onFilter: (filter: SavedSectionFilter) => void;
}

/** Lists the sections that the owner has saved for other pages, favourites first. */
export function SavedSections({ builder, selectedSection, query, filter, onFilter, ...actions }: SavedSectionsProps) {
  const { category, favoriteOnly } = filter;
  // Looks at the type and the category too, so a saved section can be found by them even if its
  // label and description say something else.
  const matches = createBuilderMatcher(query);
  // "all" is a word of the filter, not a category, so it isn't handed on as one. Sorting subtracts
  // the favourite marks as 1 and 0, which puts favourites first. The sort is stable and makes a
  // copy: from A, B (favourite), C, D (favourite) comes B, D, A, C, and the order of the document
  // isn't touched.
  const saved = listPremiumSavedSections(builder, { category: category === "all" ? "" : category, favoriteOnly })
    .filter(({ label, description, type, category: kind }) => matches({ label, description, type, category: kind }))
    .toSorted((one, two) => Number(two.favorite) - Number(one.favorite));
  // "catalog" stands for having nothing to save, and it disables the button below. That covers
  // three cases: no selection, a locked section, and the section whose own id is "catalog". An
  // unlocked section with the id "faq" gives "faq" and enables the button.
  const keptId = selectedSection && !selectedSection.locked ? selectedSection.id : "catalog";
  // The cards get the action functions themselves, not new arrow functions, so that a memoised
  // card can skip a render when its section is unchanged. The numbers on the category chips are
  // asked for with the document alone, so they don't shrink with the search text or the favourites
  // filter.
  return (
    <TrayBlock
      title="Mis componentes"
      text="Secciones guardadas en este borrador"
      aside={
        <PanelButton
          icon={BookmarkPlus}
          disabled={keptId === "catalog"}
          onClick={() => actions.onSaveReusable(keptId)}
          data-premium-builder-save-reusable-section="true"
        >
          Guardar seleccionado
        </PanelButton>
      }
      data-premium-builder-reusable-sections="true"
    >
      <div data-premium-builder-reusable-filters="true" className="flex flex-wrap gap-1.5">
        <TrayChip
          isChosen={category === "all"}
          onClick={() => onFilter({ ...filter, category: "all" })}
          data-premium-builder-reusable-category="all"
        >
          Todos
        </TrayChip>
        <TrayChip
          isChosen={favoriteOnly}
          onClick={() => onFilter({ ...filter, favoriteOnly: !favoriteOnly })}
          data-premium-builder-reusable-favorites="true"
        >
          Favoritos
        </TrayChip>
        {listPremiumSavedSectionCategories(builder).map(({ id, label, count }) => (
          <TrayChip
            key={id}
            isChosen={category === id}
            onClick={() => onFilter({ ...filter, category: id })}
            data-premium-builder-reusable-category={id}
          >
            {label} {count > 0 && `(${count})`}
          </TrayChip>
        ))}
      </div>
      {saved.length === 0 && (
        <Note>Selecciona una seccion del canvas y guardala para reutilizarla en otra pagina.</Note>
      )}
      <ul className="grid grid-cols-[repeat(auto-fill,minmax(14rem,1fr))] gap-2">
        {saved.map((section) => (
          <PremiumSavedSectionCard
            key={section.id}
            saved={section}
            onPatch={actions.onPatchReusable}
            onRemove={actions.onRemoveReusable}
            onInsert={actions.onInsertReusable}
          />
        ))}
      </ul>
    </TrayBlock>
  );
}
