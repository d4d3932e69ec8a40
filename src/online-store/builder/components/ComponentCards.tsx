/*
 * Shows the component library as a list of cards below a search field. It keeps no state of its
 * own: the parent holds the query, picks the matching components and learns through callbacks what
 * was typed, chosen or inserted. A card has two separate buttons, since choosing a component for
 * editing shouldn't insert it.
 */
import { Plus } from "lucide-react";
import type { PremiumComponentDefinition } from "../../../store-design/components";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { FIELD } from "../controls/fields";
import { PanelButton } from "../controls/PanelButton";
import { Note } from "../inspector/InspectorParts";

interface ComponentCardsProps {
  /**
   * Only fills the search field. It isn't applied to the list here, so the parent has to keep both
   * in step.
   */
  query: string;
  /** The components that match the search. */
  shown: readonly PremiumComponentDefinition[];
  /** True when the owner has no components at all. */
  isEmpty: boolean;
  /**
   * The card with this id gets the darker border and counts as pressed. Without an id, no card
   * does.
   */
  editedId?: string;
  /** The id of the component that the selected section follows, or once followed. */
  usedId?: string;
  onSearch: (query: string) => void;
  onChoose: (componentId: string) => void;
  /**
   * Gets the whole definition as it was drawn, while onChoose gets an id that the parent has to
   * look up.
   */
  onInsert: (definition: PremiumComponentDefinition) => void;
}

export function ComponentCards(props: ComponentCardsProps) {
  const { query, shown, isEmpty, editedId, usedId, onSearch, onChoose, onInsert } = props;
  // An empty list has two possible reasons, and isEmpty tells them apart. With 3 components and a
  // search that fits none of them, the note says "Sin coincidencias".
  return (
    <div className="flex flex-col gap-2">
      <SearchInput
        label="Buscar componentes globales"
        placeholder="Buscar componentes..."
        value={query}
        onSearch={onSearch}
        className={`${FIELD} min-h-11! pr-11 pl-10`}
      />
      <ul aria-label="Biblioteca de componentes" className="flex flex-col gap-2">
        {shown.map((definition) => {
          // Being edited and being in use are independent, so one card can show both: the border
          // stands for the first, the badge for the second.
          const { id, name, revision, properties, variants } = definition;
          return (
            <li
              key={id}
              data-premium-builder-component-definition={id}
              className={`flex flex-col gap-1.5 rounded-control border p-2 ${id === editedId ? "border-ink bg-surface-2" : "border-line"}`}
            >
              <button type="button" aria-pressed={id === editedId} onClick={() => onChoose(id)} className="text-left">
                <span className="flex items-start justify-between gap-1.5">
                  <span className="min-w-0 break-words font-medium text-small">{name}</span>
                  {id === usedId && <QuorviStatusBadge tone="info" label="En uso" className="shrink-0" />}
                </span>
                <span className="block text-caption text-muted">
                  v{revision} · {properties.length} propiedades · {variants.length} variantes
                </span>
              </button>
              <PanelButton icon={Plus} aria-label={`Insertar ${name}`} onClick={() => onInsert(definition)}>
                Insertar instancia
              </PanelButton>
            </li>
          );
        })}
      </ul>
      {shown.length === 0 && <Note>{isEmpty ? "Aún no hay componentes globales" : "Sin coincidencias"}</Note>}
    </div>
  );
}
