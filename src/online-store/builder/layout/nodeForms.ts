/*
 * Describes as plain data the forms in which a layout node is edited: one list of fields per
 * container mode, one per element kind, and one for styling. An entry ties the name of a value to
 * its Spanish label, to a kind of control, and to what that control needs, such as a range or the
 * choices. The order within a list matters, because a half-width field shares its line with the
 * one after it.
 */
import type { PremiumLayoutElementKind, PremiumLayoutElementProps } from "../../../store-design/layoutNodes";
import { LINK_PLACES } from "../inspector/sections/LinkPlaces";

/**
 * The key is the value itself and the string is what the owner reads. Renaming a key therefore
 * changes the value, while the wording can be changed freely.
 */
interface Labels {
  [value: string]: string;
}

/**
 * The name is a type parameter so that a list can be restricted to the values its node really has.
 * Left at plain string, a misspelled name would compile.
 */
interface FieldOf<Name extends string> {
  name: Name;
  label: string;
  /** True when the field shares its line with the next one. */
  isHalf?: boolean;
}

/** One line of a node's form: which value it shows, and how it is changed. */
export type NodeField<Name extends string = string> =
  | (FieldOf<Name> & { control: "text" | "area" })
  | (FieldOf<Name> & { control: "link"; placeholder?: string; suggestionsId?: string })
  | (FieldOf<Name> & { control: "goods" })
  | (FieldOf<Name> & { control: "number"; min: number; max: number })
  | (FieldOf<Name> & { control: "choice" | "list"; labels: Labels })
  | (FieldOf<Name> & { control: "check" });

/**
 * Nothing in this declaration ties the keys to the values a section can have, so a new one has to
 * be added here by hand.
 */
export const SEMANTIC_LABELS = {
  section: "Sección",
  header: "Encabezado",
  main: "Contenido principal",
  aside: "Contenido lateral",
  footer: "Pie",
};

/**
 * Shared by both container modes. In flex it ends the line that "justify" begins; in grid it
 * begins the line that "rowGap" ends. The const assertion keeps "number" a literal, without which
 * the object would not fit the union of controls.
 */
const gap = { name: "gap", label: "Separacion", control: "number", min: 0, max: 160, isHalf: true } as const;

/**
 * "satisfies" checks the shape of the entries but keeps their literal types, so the names stay
 * known to the compiler. It accepts any string as a name, however, and doesn't compare it with the
 * container's fields.
 */
export const containerFields = {
  flex: [
    { name: "direction", label: "Direccion", control: "choice", labels: { row: "Fila", column: "Columna" } },
    { name: "wrap", label: "Ajuste", control: "choice", labels: { wrap: "Envolver", nowrap: "Sin envolver" } },
    {
      name: "justify",
      label: "Distribuir",
      control: "list",
      isHalf: true,
      labels: {
        start: "Al inicio",
        center: "Al centro",
        end: "Al final",
        "space-between": "De borde a borde",
        "space-around": "Con espacio alrededor",
        "space-evenly": "Con espacios iguales",
      },
    },
    gap,
  ],
  grid: [
    { name: "columns", label: "Columnas", control: "number", min: 1, max: 12, isHalf: true },
    { name: "minColumnWidth", label: "Ancho minimo", control: "number", min: 120, max: 720, isHalf: true },
    gap,
    { name: "rowGap", label: "Filas", control: "number", min: 0, max: 160, isHalf: true },
  ],
} as const satisfies Record<string, readonly NodeField[]>;

/**
 * Requires a list for each element kind, so a new kind doesn't compile until it has one here. The
 * names must be props of that same kind: "href" is accepted for a button because a button has it.
 * A prop without a field isn't reported.
 */
type ElementFields = {
  [Kind in PremiumLayoutElementKind]: readonly NodeField<keyof PremiumLayoutElementProps[Kind] & string>[];
};

/**
 * The two "href" fields point to the same list of suggestions, whereas the image's "src" has just
 * a placeholder. In the product collection, "limit" and "columns" share a line, so a field put
 * between them would change the pairs.
 */
export const elementFields: ElementFields = {
  text: [
    { name: "text", label: "Texto", control: "area" },
    {
      name: "as",
      label: "Etiqueta",
      control: "list",
      labels: {
        p: "Párrafo",
        span: "Texto corrido",
        h1: "Título 1",
        h2: "Título 2",
        h3: "Título 3",
        h4: "Título 4",
        blockquote: "Cita",
      },
    },
    {
      name: "align",
      label: "Alinear",
      control: "choice",
      labels: { left: "Izquierda", center: "Centro", right: "Derecha" },
    },
  ],
  image: [
    { name: "src", label: "URL de imagen", control: "link", placeholder: "https://..." },
    { name: "alt", label: "Texto alternativo", control: "text" },
    {
      name: "objectFit",
      label: "Ajuste",
      control: "choice",
      labels: { cover: "Cubrir", contain: "Contener", fill: "Estirar" },
    },
  ],
  button: [
    { name: "label", label: "Etiqueta", control: "text" },
    { name: "href", label: "Destino", control: "link", suggestionsId: LINK_PLACES },
    {
      name: "variant",
      label: "Variante",
      control: "choice",
      labels: { primary: "Principal", secondary: "Secundario", outline: "Con borde", ghost: "Sin fondo" },
    },
  ],
  link: [
    { name: "label", label: "Texto del enlace", control: "text" },
    { name: "href", label: "Destino", control: "link", suggestionsId: LINK_PLACES },
  ],
  divider: [
    { name: "thickness", label: "Grosor", control: "number", min: 1, max: 12 },
    {
      name: "style",
      label: "Estilo",
      control: "choice",
      labels: { solid: "Solido", dashed: "Guiones", dotted: "Puntos" },
    },
  ],
  spacer: [{ name: "size", label: "Tamano del espacio", control: "number", min: 0, max: 320 }],
  productCollection: [
    {
      name: "source",
      label: "Fuente",
      control: "choice",
      labels: { all: "Todos", featured: "Destacados", category: "Categoria", manual: "Manual" },
    },
    { name: "sourceId", label: "ID de fuente", control: "goods" },
    { name: "limit", label: "Limite", control: "number", min: 1, max: 100, isHalf: true },
    { name: "columns", label: "Columnas", control: "number", min: 1, max: 6, isHalf: true },
    { name: "showSearch", label: "Busqueda", control: "check" },
    { name: "showFilters", label: "Filtros", control: "check" },
    { name: "showSort", label: "Orden", control: "check" },
  ],
  slot: [
    { name: "slotId", label: "ID del slot", control: "text" },
    { name: "emptyLabel", label: "Texto vacio", control: "text" },
  ],
};

/**
 * Kept apart from the lists above, as these names belong to no single container mode or element
 * kind. The first two fields share a line and the padding has its own.
 */
export const styleFields: readonly NodeField[] = [
  { name: "borderRadius", label: "Radio", control: "number", min: 0, max: 999, isHalf: true },
  { name: "minHeight", label: "Altura minima", control: "number", min: 0, max: 1_600, isHalf: true },
  { name: "padding", label: "Padding uniforme", control: "number", min: 0, max: 240 },
];
