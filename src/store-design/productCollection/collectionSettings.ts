import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { clamp, clampNumberOr } from "../../core/rules/rounding";
import { cutText, toText } from "../../core/rules/text";
import { pickListed } from "../storedValues";

/** The orders in which a list of products can be sorted. */
export const productCollectionSortOptions = [
  { value: "featured", label: "Relevancia" },
  { value: "newest", label: "Más recientes" },
  { value: "price-asc", label: "Menor precio" },
  { value: "price-desc", label: "Mayor precio" },
  { value: "name-asc", label: "Nombre A-Z" },
  { value: "name-desc", label: "Nombre Z-A" },
] as const;

export type ProductCollectionSort = (typeof productCollectionSortOptions)[number]["value"];

export function isProductCollectionSort(value: unknown): value is ProductCollectionSort {
  return productCollectionSortOptions.some((option) => option.value === value);
}

/** The filters of a list and their defaults. Each can be switched off. */
export const productCollectionFacetSwitches = {
  category: true,
  subcategory: true,
  attributes: true,
  price: true,
  availability: true,
  offer: true,
  brand: true,
  tags: true,
};

export type ProductCollectionFacet = keyof typeof productCollectionFacetSwitches;

export type ProductCollectionSettings = ReturnType<typeof normalizeProductCollectionSettings>;

const productCollectionDefaults = {
  catalog: {
    title: "",
    limit: 0,
    searchEnabled: true,
    filtersEnabled: true,
    sortEnabled: true,
    viewToggleEnabled: true,
    pageSize: 24,
    filterLayout: "sidebar",
  },
  featured: {
    title: "Productos destacados",
    limit: 8,
    searchEnabled: false,
    filtersEnabled: false,
    sortEnabled: false,
    viewToggleEnabled: false,
    pageSize: 8,
    filterLayout: "toolbar",
  },
};

interface CollectionOptions {
  /** "featured" is a shelf of chosen products, "catalog" the list of all products. */
  sectionType?: "featured" | "catalog";
  storefrontStyle?: string;
  /** The settings as the section stores them. */
  collectionConfig?: unknown;
  /** The following options override the section's own settings. */
  title?: unknown;
  limit?: unknown;
  layout?: unknown;
  cardStyle?: unknown;
  search?: unknown;
  filters?: unknown;
  /** Either a switch or the initial order of the list. */
  sort?: unknown;
  /** A switch, a mode, or a record with the mode and the size of a page. */
  pagination?: unknown;
  syncFiltersToUrl?: unknown;
}

export function normalizeProductCollectionSettings(options: CollectionOptions = {}) {
  const kind = options.sectionType === "featured" ? "featured" : "catalog";
  const isStructured = options.storefrontStyle === "structured-commerce";
  const stored: Fields = {
    ...productCollectionDefaults[kind],
    ...toFields(options.collectionConfig),
    ...listOverrides(options),
  };
  const isCatalog = kind === "catalog";
  const facets = toFields(stored.facets);
  const firstSort = stored.defaultSort || (typeof options.sort === "string" && options.sort);
  return {
    title: cutText(toText(stored.title).trim(), 120),
    /** The greatest number of products that are ever shown; 0 for all. */
    limit: readLimit(stored.limit),
    cardStyle: cutText(toText(stored.cardStyle).trim(), 32),
    layout: pickListed(["grid", "list"], stored.layout),
    searchEnabled: readSwitch(stored.searchEnabled, isCatalog),
    filtersEnabled: readSwitch(stored.filtersEnabled, isCatalog),
    sortEnabled: readSwitch(stored.sortEnabled, isCatalog),
    viewToggleEnabled: readSwitch(stored.viewToggleEnabled, isCatalog && isStructured),
    paginationMode: pickListed(["none", "load-more", "pages"], stored.paginationMode),
    pageSize: clampNumberOr(24, Math.trunc(Number(stored.pageSize)), 4, 96),
    filterLayout: pickListed(["toolbar", "sidebar"], stored.filterLayout || (isStructured && "sidebar")),
    /**
     * True to store the filters in the address, so that a filtered list can be shared as a link and survives a reload.
     */
    syncUrl: readSwitch(stored.syncUrl, false),
    defaultSort: isProductCollectionSort(firstSort) ? firstSort : "featured",
    facets: Object.fromEntries(
      Object.keys(productCollectionFacetSwitches).map((facet) => [facet, readSwitch(facets[facet], true)]),
    ) as Record<ProductCollectionFacet, boolean>,
  };
}

function listOverrides({ title, limit, layout, cardStyle, search, filters, sort, ...options }: CollectionOptions) {
  const { pagination, syncFiltersToUrl } = options;
  const { mode, pageSize } = isRecord(pagination) ? pagination : { mode: pagination, pageSize: undefined };
  const overrides = {
    title,
    limit,
    layout,
    cardStyle,
    searchEnabled: search,
    filtersEnabled: filters,
    sortEnabled: sort,
    paginationMode: mode === true ? "load-more" : mode,
    pageSize,
    syncUrl: syncFiltersToUrl,
  };
  return Object.fromEntries(Object.entries(overrides).filter(([, value]) => value !== undefined && value !== null));
}

/** Reads a switch. Some sections store it in a record, together with further settings. */
function readSwitch(stored: unknown, fallback: boolean): boolean {
  const isOn = isRecord(stored) ? stored.enabled : stored;
  return typeof isOn === "boolean" ? isOn : fallback;
}

function readLimit(stored: unknown): number {
  const limit = Math.trunc(Number(stored));
  return limit ? clamp(limit, 1, 500) : 0;
}
