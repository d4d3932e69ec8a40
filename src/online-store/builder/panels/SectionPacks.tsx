/*
 * Lists packs of sections by category and search text, and opens a preview of one pack from which
 * it can be inserted. The parent holds the category and the id of the previewed pack as one value,
 * which each press replaces as a whole. The list and the preview are looked up separately from the
 * same document. Inserting reports the id of the pack and then closes the preview by clearing that
 * id.
 */
import { Eye, Plus } from "lucide-react";
import { useEffect, useRef } from "react";
import { countOf } from "../../../core/rules/text";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import {
  getPremiumSectionPack,
  listPremiumSectionPacks,
  premiumSectionPackCategories,
} from "../../../store-design/templates/sectionPacks";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { createBuilderMatcher } from "../builderSearch";
import { PanelButton } from "../controls/PanelButton";
import { SectionSummary } from "../controls/SectionSummary";
import { Note } from "../inspector/InspectorParts";
import { TrayBlock, TrayChip } from "./TrayParts";

interface PackChoice {
  /** "all" or the id of a category. */
  category: string;
  /** The id of the previewed pack; empty for none. */
  packId: string;
}

interface SectionPacksProps {
  builder: PremiumBuilder;
  /**
   * Narrows the list but not the preview, which is looked up by its id. An open preview therefore
   * stays while the search hides its pack.
   */
  query: string;
  choice: PackChoice;
  /**
   * Replaces both fields at once, so a caller that changes one has to pass the other along.
   * Choosing a category clears the pack on purpose, which closes a preview that may not belong to
   * the new category.
   */
  onChoose: (choice: PackChoice) => void;
  onInsertPack: (packId: string) => void;
}

/**
 * "all" comes first and has the same shape as a real category, so one loop renders all chips. No
 * real category may use this id, or its chip would show everything.
 */
const CATEGORIES = [{ id: "all", label: "Todos" }, ...premiumSectionPackCategories];

/** Offers groups of sections, each for one purpose of a page. */
export function SectionPacks({ builder, query, choice, onChoose, onInsertPack }: SectionPacksProps) {
  const { category, packId } = choice;
  const matches = createBuilderMatcher(query);
  // "all" is replaced before the lookup, because it is no category there. The search then runs
  // over what the lookup returned, so the number beside the title counts the packs that are really
  // listed. The document takes part in the lookup, so another active page can change the list.
  const packs = listPremiumSectionPacks(builder, { category: category === "all" ? "" : category }).filter(
    ({ name, description, category: kind }) => matches({ name, description, category: kind }),
  );
  return (
    <TrayBlock
      title="Paquetes profesionales"
      text="Grupos de secciones por objetivo de pagina"
      aside={<QuorviStatusBadge label={countOf(packs.length, "disponible", "disponibles")} />}
      data-premium-builder-component-packs="true"
    >
      <div className="flex flex-wrap gap-1.5">
        {CATEGORIES.map(({ id, label }) => (
          <TrayChip
            key={id}
            isChosen={id === category}
            onClick={() => onChoose({ category: id, packId: "" })}
            data-premium-builder-pack-category={id}
          >
            {label}
          </TrayChip>
        ))}
      </div>
      {packs.length === 0 && (
        <Note>No hay paquetes para esta pagina y filtro. Cambia de categoria o pagina activa.</Note>
      )}
      <ul className="grid grid-cols-[repeat(auto-fill,minmax(14rem,1fr))] gap-2">
        {packs.map(({ id, name, description, sectionCount }) => (
          <li
            key={id}
            data-premium-builder-component-pack={id}
            className={`flex flex-col items-start gap-1 rounded-control border p-2.5 ${id === packId ? "border-ink bg-surface-2" : "border-line"}`}
          >
            <span className="text-caption text-muted">{sectionCount} secciones</span>
            <span className="font-medium text-small">{name}</span>
            <span className="text-caption text-muted">{description}</span>
            <PanelButton
              icon={Eye}
              aria-label={`Vista previa de ${name}`}
              onClick={() => onChoose({ category, packId: id })}
              className="mt-auto"
              data-premium-builder-open-pack-preview="true"
            >
              Vista previa
            </PanelButton>
          </li>
        ))}
      </ul>
      <PackPreview
        pack={getPremiumSectionPack(builder, packId)}
        onClose={() => onChoose({ category, packId: "" })}
        onInsert={onInsertPack}
      />
    </TrayBlock>
  );
}

interface PackPreviewProps {
  /**
   * Follows the return type of the lookup, including its result for an id without a pack, which
   * the preview has to expect: that is the normal state while nothing is previewed.
   */
  pack: ReturnType<typeof getPremiumSectionPack>;
  onClose: () => void;
  onInsert: (packId: string) => void;
}

/**
 * Stays mounted while no pack is chosen and then renders nothing. That lets the effect notice the
 * change from no pack to one, and from one pack to another.
 */
function PackPreview({ pack, onClose, onInsert }: PackPreviewProps) {
  const preview = useRef<HTMLDivElement>(null);
  // The preview opens below all packs, where it may be out of sight.
  useEffect(() => {
    // Depends on the id and not on the pack object, so a render that yields the same pack again
    // doesn't move the page under the user. "nearest" scrolls as little as needed, and not at all
    // if the preview is already in sight.
    if (pack?.id) preview.current?.scrollIntoView({ block: "nearest" });
  }, [pack?.id]);
  // Has to stay below the hooks: React needs the same hooks in the same order on each render,
  // whether there is a pack or not.
  if (!pack) return null;
  const { id, name, description, sectionCount, sections } = pack;
  // Closes after inserting, so the button goes away and another copy takes a new visit to the
  // preview.
  const insert = () => {
    onInsert(id);
    onClose();
  };
  return (
    <div
      ref={preview}
      data-premium-builder-pack-preview={id}
      className="flex flex-col gap-2 rounded-control bg-surface-2 p-3"
    >
      <div>
        <p className="text-caption text-muted">Preview del paquete · {sectionCount} secciones</p>
        <p className="font-medium text-small">{name}</p>
        <p className="text-caption text-muted">{description}</p>
      </div>
      <ol data-premium-builder-pack-preview-sections="true" className="flex flex-wrap gap-2">
        {sections.map((section, place) => (
          <li key={section.id} className="min-w-0 rounded-control bg-surface px-2.5 py-1.5">
            <SectionSummary type={section.type} order={place + 1} name={section.name} />
          </li>
        ))}
      </ol>
      <div className="flex gap-1.5">
        <PanelButton onClick={onClose} data-premium-builder-cancel-pack-preview="true">
          Cancelar
        </PanelButton>
        <PanelButton icon={Plus} aria-pressed onClick={insert} data-premium-builder-insert-component-pack="true">
          Insertar paquete
        </PanelButton>
      </div>
    </div>
  );
}
