import { clamp } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";
import {
  isProductCollectionSort,
  type ProductCollectionSort,
} from "../../store-design/productCollection/collectionSettings";
import { normalizeProductCollectionFilters, type ProductCollectionFilters } from "./collectionFilters";

/** A filtered list in the page's address. An empty text is what the address doesn't say. */
export interface ProductCollectionUrlState {
  searchTerm: string;
  sortOrder: ProductCollectionSort | "";
  viewMode: "grid" | "list" | "";
  categoryId: string;
  page: number;
  filters: ProductCollectionFilters;
}

interface Place {
  /** Several lists share one address. */
  namespace?: string;
}

/** How the list is without a word in the address. */
interface UsualState {
  defaultSort?: ProductCollectionSort;
  layout?: "grid" | "list";
}

const LAST_PAGE = 999;
/** A longer one would be somebody's attempt, no filter. */
const LONGEST_LIST = 2_400;

export function buildProductCollectionQueryKey(namespace: string, key: string): string {
  return `${namespace.replace(/[^\w-]/g, "").slice(0, 24) || "productos"}_${key}`;
}

export function readProductCollectionUrlState(
  query: string,
  { namespace = "" }: Place = {},
): ProductCollectionUrlState {
  const params = new URLSearchParams(query);
  const read = (key: string) => params.get(buildProductCollectionQueryKey(namespace, key)) ?? "";
  const readList = (key: string) => parseList(read(key));
  const [sortOrder, viewMode] = [read("orden"), read("vista")];
  return {
    searchTerm: read("q").slice(0, 160),
    sortOrder: isProductCollectionSort(sortOrder) ? sortOrder : "",
    viewMode: viewMode === "grid" || viewMode === "list" ? viewMode : "",
    categoryId: read("categoria").slice(0, 100),
    page: clamp(Math.trunc(Number(read("pagina"))) || 1, 1, LAST_PAGE),
    filters: normalizeProductCollectionFilters({
      subcategoryIds: readList("subcategorias"),
      attributeFilters: readList("atributos"),
      minimumPrice: read("precio_min"),
      maximumPrice: read("precio_max"),
      availability: readList("disponibilidad"),
      offerOnly: read("oferta") === "1",
      brandIds: readList("marcas"),
      tagIds: readList("etiquetas"),
    }),
  };
}

function parseList(text: string): unknown {
  if (!text || text.length > LONGEST_LIST) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The page's own parts of the address stay as they are. What is as usual isn't written. */
export function writeProductCollectionUrlState(
  query: string,
  { searchTerm, sortOrder, viewMode, categoryId, page, filters }: ProductCollectionUrlState,
  { namespace = "", defaultSort = "featured", layout = "grid" }: Place & UsualState = {},
): string {
  const params = new URLSearchParams(query);
  const entries = {
    q: searchTerm.trim().slice(0, 160),
    orden: sortOrder === defaultSort ? "" : sortOrder,
    vista: viewMode === layout ? "" : viewMode,
    categoria: categoryId.trim().slice(0, 100),
    pagina: page > 1 ? Math.min(page, LAST_PAGE) : "",
    subcategorias: writeList(filters.subcategoryIds),
    atributos: writeList(filters.attributeFilters),
    precio_min: filters.minimumPrice,
    precio_max: filters.maximumPrice,
    disponibilidad: writeList(filters.availability),
    oferta: filters.offerOnly ? "1" : "",
    marcas: writeList(filters.brandIds),
    etiquetas: writeList(filters.tagIds),
  };
  for (const [key, value] of Object.entries(entries)) {
    const name = buildProductCollectionQueryKey(namespace, key);
    if (value) params.set(name, toText(value));
    else params.delete(name);
  }
  const written = params.toString();
  return written && `?${written}`;
}

const writeList = (entries: object) => (Object.keys(entries).length > 0 ? JSON.stringify(entries) : "");

/** The page scrolls to the main list, however its section is called. */
const MAIN_LISTS = ["productos", "productos-catalog", "productos-catalogo"];

export function getProductCollectionAnchor({
  namespace = "",
  suffix = "collection",
}: Place & { suffix?: string } = {}) {
  const name =
    namespace
      .trim()
      .toLowerCase()
      .replace(/[^\w-]+/g, "-") || "productos";
  const id = `premium-products-${name}-${suffix.replace(/[^\w-]/g, "")}`;
  return { id: MAIN_LISTS.includes(name) ? "premium-products" : id, namespace: name };
}

/** What the address asks for and the page, which rules the list, hasn't heard of yet. */
export function pickPendingCollectionValue(controlled: unknown, asked: unknown): string {
  return typeof controlled === "string" && controlled.trim() === "" ? toText(asked) : "";
}
