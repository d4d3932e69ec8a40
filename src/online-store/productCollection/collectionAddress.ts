import { clamp } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";
import {
  isProductCollectionSort,
  type ProductCollectionSort,
} from "../../store-design/productCollection/collectionSettings";
import { normalizeProductCollectionFilters, type ProductCollectionFilters } from "./collectionFilters";

/**
 * The state of a list as it is stored in the page's address. Empty texts mean that the address doesn't contain the
 * value.
 */
export interface ProductCollectionUrlState {
  searchTerm: string;
  sortOrder: ProductCollectionSort | "";
  viewMode: "grid" | "list" | "";
  categoryId: string;
  page: number;
  filters: ProductCollectionFilters;
}

interface Place {
  /** Keeps lists apart that share one address. */
  namespace?: string;
}

/** The list's settings when the address doesn't contain any. */
interface UsualState {
  defaultSort?: ProductCollectionSort;
  layout?: "grid" | "list";
}

const LAST_PAGE = 999;
/** Longer lists aren't parsed: no filter gets this long. */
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

/** Writes the state of a list into the address. Other parameters stay, and default values are left out. */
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

/** The names of the main list. It always gets the same id, so that the page can scroll to it. */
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

/** Returns the value from the address while the page that controls the list hasn't taken it over yet. */
export function pickPendingCollectionValue(controlled: unknown, asked: unknown): string {
  return typeof controlled === "string" && controlled.trim() === "" ? toText(asked) : "";
}
