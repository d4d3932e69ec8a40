/*
 * Renders the panel from which elements, whole sections and pages are added to a store design. One
 * search text, kept in the panel, narrows both grids of items, while the card of pages below them
 * keeps its own text for the name of a new page. The panel never changes the document: a press
 * goes up through a callback, and the result comes back as a new `builder` prop. The element
 * library and the rest of the catalog have no type in common, so an item stands in one grid at
 * most.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { MAX_PAGES, type PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumSectionType } from "../../../store-design/sectionTypes";
import { premiumElementCatalog } from "../../../store-design/templates/elementCatalog";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { createBuilderMatcher } from "../builderSearch";
import { FIELD } from "../controls/fields";
import { PanelButton } from "../controls/PanelButton";
import { PanelCard, PanelHead } from "../controls/panelParts";
import { premiumBlockLibrary, premiumBlockTypes } from "./blockLibrary";
import { type PremiumInsertItem, PremiumInsertItemCard } from "./PremiumInsertItemCard";

interface PremiumInsertPanelProps {
  /**
   * Read for its pages and for which of them is active; the items on offer don't depend on it.
   */
  builder: PremiumBuilder;
  onInsertSection: (type: PremiumSectionType) => void;
  /**
   * Gets a title that is trimmed and never blank.
   */
  onCreatePage: (options: { title: string }) => void;
  onSelectPage: (pageId: string) => void;
}

/** Every page already has a footer. */
const wholeSections = premiumElementCatalog.filter(({ type }) => type !== "footer" && !premiumBlockTypes.has(type));

/** Offers what can be added to the active page, and lists the pages. */
export function PremiumInsertPanel({ builder, onInsertSection, onCreatePage, onSelectPage }: PremiumInsertPanelProps) {
  const [query, setQuery] = useState("");
  // Built anew from the current text on each render. While the field is empty everything matches,
  // so both grids start out full.
  const matches = createBuilderMatcher(query);
  // Compares the label and the description but not the type, so a buyer-facing word such as
  // "portada" finds an item, while its internal type name counts only if one of the two texts
  // contains it.
  const find = (items: readonly PremiumInsertItem[]) =>
    items.filter(({ label, description }) => matches({ label, description }));
  // Both lists go through the same matcher, so one text can empty one grid and leave results in
  // the other: "portada" leaves no element but finds the hero section.
  const [elements, sections] = [find(premiumBlockLibrary), find(wholeSections)];
  return (
    <div data-premium-builder-insert-panel="true" className="flex flex-col gap-4 p-4">
      <PanelHead
        eyebrow="Insertar"
        title="Construye con libertad"
        text="Agrega elementos independientes, secciones completas o paginas. Todo queda editable y publicable desde el mismo contrato seguro."
      />
      <SearchInput
        label="Buscar elementos y secciones"
        placeholder="Buscar imagen, boton, portada..."
        value={query}
        onSearch={setQuery}
        className={`${FIELD} min-h-11! pr-11 pl-10`}
        data-premium-builder-insert-search="true"
      />
      <ItemGrid
        title="Elementos"
        text="Piezas precisas para componer la pagina."
        items={elements}
        onInsert={onInsertSection}
        data-premium-builder-insert-elements="true"
      />
      <ItemGrid
        title="Secciones"
        text="Estructuras completas listas para personalizar."
        items={sections}
        onInsert={onInsertSection}
        data-premium-builder-insert-sections="true"
      />
      <PagesCard builder={builder} onCreatePage={onCreatePage} onSelectPage={onSelectPage} />
    </div>
  );
}

/**
 * The data attributes that callers add aren't declared here, because TypeScript doesn't check JSX
 * attribute names with a hyphen against the props.
 */
interface ItemGridProps {
  title: string;
  text: string;
  items: readonly PremiumInsertItem[];
  onInsert: (type: PremiumSectionType) => void;
}

/**
 * Shows one titled group of items with their number. The number is that of the items passed in, so
 * it follows the search. The remaining props land on the grid itself, not on the section around
 * it, which is where the tests look for the buttons.
 */
function ItemGrid({ title, text, items, onInsert, ...marks }: ItemGridProps) {
  return (
    <section>
      <div className="mb-2 flex items-start justify-between gap-2">
        <div>
          <h3 className="font-semibold text-small">{title}</h3>
          <p className="text-caption text-muted">{text}</p>
        </div>
        <QuorviStatusBadge label={items.length} />
      </div>
      <div {...marks} className="grid grid-cols-2 gap-2">
        {items.map((item) => (
          <PremiumInsertItemCard key={item.type} item={item} onInsert={onInsert} />
        ))}
      </div>
    </section>
  );
}

/**
 * Creates pages and switches between them. The name being typed lives here, so typing it doesn't
 * render the item grids again.
 */
function PagesCard({ builder, onCreatePage, onSelectPage }: Omit<PremiumInsertPanelProps, "onInsertSection">) {
  const { pages, activePageId } = builder;
  const [title, setTitle] = useState("");
  // Compares with "at least", so a document that somehow holds more pages than the limit is full
  // as well. With a limit of 8, seven pages leave the form open and eight close it.
  const isFull = pages.length >= MAX_PAGES;
  // Doesn't check the limit itself. Each way in has to do so: the form checks `isFull` before the
  // call, and the button is disabled by it.
  const create = () => {
    // " Regalos " becomes "Regalos", and a text of nothing but spaces becomes "Nueva pagina".
    onCreatePage({ title: title.trim() || "Nueva pagina" });
    // Empties the field for the next page, so that a second press doesn't create another one with
    // the same name.
    setTitle("");
  };
  return (
    <PanelCard
      title="Paginas"
      text="Crea una ruta nueva con encabezado, contenido inicial y footer."
      aside={<QuorviStatusBadge label={`${pages.length}/${MAX_PAGES}`} />}
      data-premium-builder-insert-pages="true"
    >
      <form
        className="flex gap-2"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page again, which
          // would lose the state of the builder.
          event.preventDefault();
          // Enter in the text field can submit the form without the button, whose disabled state
          // therefore isn't enough.
          if (!isFull) create();
        }}
      >
        <input
          aria-label="Nombre de la pagina"
          placeholder="Nombre de la pagina"
          maxLength={90}
          value={title}
          onChange={({ target }) => setTitle(target.value)}
          className={FIELD}
          data-premium-builder-new-page-title="true"
        />
        <PanelButton icon={Plus} onClick={create} disabled={isFull} data-premium-builder-create-page="true">
          Crear
        </PanelButton>
      </form>
      {isFull && (
        <p className="text-caption text-muted">Caben {MAX_PAGES}. En Contenido puedes eliminar una que ya no uses.</p>
      )}
      <div className="flex flex-wrap gap-1.5">
        {pages.map((page) => (
          <PanelButton
            key={page.id}
            aria-pressed={page.id === activePageId}
            onClick={() => onSelectPage(page.id)}
            className="max-w-full rounded-full!"
            data-premium-builder-insert-page={page.id}
          >
            <span className="truncate">{page.title || "Inicio"}</span>
          </PanelButton>
        ))}
      </div>
    </PanelCard>
  );
}
