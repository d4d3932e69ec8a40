/*
 * Draws the form for the two section types that list products and turns what the owner changes
 * into patches for `onChange`. No state is held here: values are read from `section.settings`, and
 * a change comes back through new props. Title, limit, layout and card style go to both the
 * section and its `collectionConfig`, the source with its category or ids goes to the section
 * alone, and the discovery settings go to `collectionConfig` alone. A new setting has to be sent
 * to the level it is read from, or its control won't show the change.
 */
import {
  type ProductCollectionFacet,
  type ProductCollectionSettings,
  productCollectionSortOptions,
} from "../../../../store-design/productCollection/collectionSettings";
import { PremiumField, PremiumTextArea, PremiumTextInput } from "../../controls/fields";
import { PanelCard } from "../../controls/panelParts";
import type { Patch } from "../../editingOperations";
import { CheckRow, ChoiceField, choicesOf, Note, SelectField } from "../InspectorParts";
import { ProductChoice } from "./ProductChoice";
import type { SectionEditing } from "./sectionEditing";

type ProductEditing = SectionEditing<"featuredProducts" | "catalog">;

/**
 * The keys are the values written to `source`, and the labels are what the owner reads.
 * `ProductSource` compares with "category" and "manual", so renaming one of those keys here would
 * stop its extra fields from appearing.
 */
const SOURCES = choicesOf({
  featured: "Destacados",
  all: "Todos",
  recent: "Recientes",
  category: "Categoria",
  manual: "Manual",
});
const LAYOUTS = choicesOf({ grid: "Cuadricula", list: "Lista" });
const CARD_STYLES = choicesOf({ soft: "Suave", elevated: "Elevada", minimal: "Minima" });
const PAGINATION = choicesOf({ none: "Sin paginar", "load-more": "Cargar mas", pages: "Por paginas" });
const FILTER_PLACES = choicesOf({ toolbar: "Barra superior", sidebar: "Lateral" });

const TOOLS = [
  { setting: "searchEnabled", label: "Busqueda instantanea" },
  { setting: "filtersEnabled", label: "Filtros facetados" },
  { setting: "sortEnabled", label: "Ordenamiento" },
  { setting: "viewToggleEnabled", label: "Cambiar cuadricula/lista" },
  { setting: "syncUrl", label: "Guardar filtros en la URL" },
] as const;

/**
 * The type rejects a misspelt facet, but not a forgotten one: a facet missing from this list
 * simply gets no checkbox.
 */
const FACETS: readonly { facet: ProductCollectionFacet; label: string }[] = [
  { facet: "category", label: "Categorias" },
  { facet: "subcategory", label: "Subcategorias" },
  { facet: "attributes", label: "Atributos" },
  { facet: "price", label: "Precio" },
  { facet: "availability", label: "Disponibilidad" },
  { facet: "offer", label: "Ofertas" },
  { facet: "brand", label: "Marcas" },
  { facet: "tags", label: "Etiquetas" },
];

/** Edits which products a section lists, how their cards look, and what buyers can do with the list. */
export function ProductCollection(editing: ProductEditing) {
  const { section, onChange } = editing;
  const { collectionConfig } = section.settings;
  // Sends a copy of the whole `collectionConfig` with the patch on top, so the settings that were
  // not touched travel along. The merge is shallow, so a nested object such as `facets` must
  // arrive complete.
  const setTool = (patch: Patch<ProductCollectionSettings>) =>
    onChange({ collectionConfig: { ...collectionConfig, ...patch } });
  /** The section also has these settings itself, and reads its own first, so both are changed. */
  const setLook = (patch: object) => onChange({ ...patch, collectionConfig: { ...collectionConfig, ...patch } });
  // Number inputs hand over text: typing 24 as the quantity sends `limit: "24"`, once for the
  // section and once inside `collectionConfig`. `min` and `max` do not stop somebody from typing
  // 900, so code that receives the patch can't count on the range.
  return (
    <div data-premium-builder-product-collection-inspector="true" className="flex flex-col gap-3">
      <PremiumField label="Titulo">
        <PremiumTextInput value={collectionConfig.title} onChange={({ target }) => setLook({ title: target.value })} />
      </PremiumField>
      <ProductSource {...editing} />
      <div>
        <PremiumField label="Cantidad">
          <PremiumTextInput
            type="number"
            min={0}
            max={500}
            value={collectionConfig.limit}
            onChange={({ target }) => setLook({ limit: target.value })}
          />
        </PremiumField>
        <Note>Usa 0 para no limitar la coleccion; la paginacion controla cuanto se muestra.</Note>
      </div>
      <ChoiceField
        label="Distribucion"
        name="product-collection-layout"
        value={collectionConfig.layout}
        options={LAYOUTS}
        onChange={(layout) => setLook({ layout })}
      />
      <ChoiceField
        label="Estilo tarjeta"
        name="product-card-style"
        value={collectionConfig.cardStyle}
        options={CARD_STYLES}
        onChange={(cardStyle) => setLook({ cardStyle })}
      />
      <Discovery config={collectionConfig} onChange={setTool} />
    </div>
  );
}

/**
 * Writes to the section's own settings, not to `collectionConfig`. A new source is sent by itself,
 * so this patch does not clear the category or the products chosen under another source.
 */
function ProductSource({ section, onChange, catalog }: ProductEditing) {
  const { source, productIds } = section.settings;
  // The picker needs a catalog, but the text area doesn't, so ids can be entered without one. Both
  // write the same `productIds`. Pasted text such as "a1, b2" with "c3" on the next line becomes
  // ["a1", "b2", "c3"], without spaces or empty entries.
  return (
    <>
      <SelectField label="Fuente" value={source} options={SOURCES} onChange={(next) => onChange({ source: next })} />
      {source === "category" && (
        <CategoryChoice
          categoryId={section.settings.categoryId}
          categories={catalog?.categories ?? []}
          onChange={(categoryId) => onChange({ categoryId })}
        />
      )}
      {source === "manual" && (
        <>
          {catalog && (
            <ProductChoice
              products={catalog.items}
              chosenIds={productIds}
              onChange={(chosen) => onChange({ productIds: chosen })}
            />
          )}
          <PremiumField label="IDs de productos">
            <PremiumTextArea
              rows={4}
              placeholder="Un ID por linea"
              value={productIds.join("\n")}
              onChange={({ target }) => onChange({ productIds: splitProductIds(target.value) })}
            />
          </PremiumField>
        </>
      )}
    </>
  );
}

/** Reads ids from a list that was pasted from a table or a message. */
const splitProductIds = (text: string): string[] =>
  text
    .split(/\r?\n|,/)
    .map((id) => id.trim())
    .filter(Boolean);

interface CategoryChoiceProps {
  categoryId: string;
  categories: readonly { id: string; name: string }[];
  onChange: (categoryId: string) => void;
}

/** Chooses a category by name. If the catalog has no categories yet, the owner can type one. */
export function CategoryChoice({ categoryId, categories, onChange }: CategoryChoiceProps) {
  const options = categories.map(({ id, name }) => ({ value: id, label: name }));
  // An empty id counts as known, because having chosen nothing yet is no reason to hide the list.
  // With the categories "shoes" and "bags", an id of "bags" is known and "hats" is not.
  const isKnown = !categoryId || options.some(({ value }) => value === categoryId);
  if (options.length > 0 && isKnown) {
    return <SelectField label="Categoria" value={categoryId} options={options} onChange={onChange} />;
  }
  // Reached when there are no categories, and also when the saved id is not among them. In the
  // second case a select would have no option for the value, whereas the text field shows the id
  // and lets the owner correct it.
  return (
    <PremiumField label="ID categoria">
      <PremiumTextInput
        placeholder="categoria-destacada"
        value={categoryId}
        onChange={({ target }) => onChange(target.value)}
      />
    </PremiumField>
  );
}

interface DiscoveryProps {
  config: ProductCollectionSettings;
  onChange: (patch: Patch<ProductCollectionSettings>) => void;
}

function Discovery({ config, onChange }: DiscoveryProps) {
  // The facet panel follows `filtersEnabled`, but hiding it sends no change to `facets`, so the
  // choices are not cleared. Each box sends the full `facets` object with one key replaced:
  // `setTool` merges only the top level, and `{ brand: false }` by itself would drop the other
  // facets.
  return (
    <>
      <PanelCard
        title="Busqueda y descubrimiento"
        text="Decide que herramientas vera el cliente en esta coleccion."
        data-premium-builder-product-discovery="true"
      >
        <div>
          {TOOLS.map(({ setting, label }) => (
            <CheckRow
              key={setting}
              label={label}
              checked={config[setting]}
              onChange={(isOn) => onChange({ [setting]: isOn })}
            />
          ))}
        </div>
      </PanelCard>
      <div className="grid grid-cols-2 gap-x-2 gap-y-3">
        <SelectField
          label="Paginacion"
          value={config.paginationMode}
          options={PAGINATION}
          onChange={(paginationMode) => onChange({ paginationMode })}
        />
        <PremiumField label="Por pagina">
          <PremiumTextInput
            type="number"
            min={4}
            max={96}
            value={config.pageSize}
            onChange={({ target }) => onChange({ pageSize: target.value })}
          />
        </PremiumField>
        <SelectField
          label="Zona de filtros"
          value={config.filterLayout}
          options={FILTER_PLACES}
          onChange={(filterLayout) => onChange({ filterLayout })}
        />
        <SelectField
          label="Orden inicial"
          value={config.defaultSort}
          options={productCollectionSortOptions}
          onChange={(defaultSort) => onChange({ defaultSort })}
        />
      </div>
      {config.filtersEnabled && (
        <PanelCard title="Filtros disponibles" data-premium-builder-product-facets="true">
          <div className="grid grid-cols-2 gap-x-2">
            {FACETS.map(({ facet, label }) => (
              <CheckRow
                key={facet}
                label={label}
                checked={config.facets[facet]}
                onChange={(isOn) => onChange({ facets: { ...config.facets, [facet]: isOn } })}
              />
            ))}
          </div>
        </PanelCard>
      )}
    </>
  );
}
