/*
 * Translates between the address of a catalog and what a buyer has open in it. Reading combines
 * the words behind the catalog's path with the query; building first reduces the state to a single
 * cover, then writes it as path words where the address is a catalog route and as query parameters
 * elsewhere. A state with nothing open leads to the home address, which keeps the wholesale mode.
 * Nothing is stored here: the functions work on the address they are given, or on the browser's
 * current one.
 */
import { slugifyStoreName } from "../core/rules/codes";
import { toText } from "../core/rules/text";
import { carryRestaurantMenuParams, parsePublicCatalogRoute, resolveAddress } from "../core/settings/catalogRoute";
import {
  ABOUT_PATH_SEGMENTS,
  isOnlineStorePath,
  isWholesaleCatalogPath,
  POLICIES_PATH_SEGMENTS,
  reencodePathSegment,
} from "../core/settings/storeAddresses";
import { getCatalogIdFromLocation } from "./catalogIdFromLocation";

/** What a buyer has open in a catalog. It is part of the address, so that it can be shared and "back" closes it. */
export interface CatalogRouteState {
  /**
   * The list of categories lies beneath the covers, so it can stay true together with a category,
   * a product or the cart.
   */
  categoriesOpen: boolean;
  /**
   * The word from the address, which may be a slug, a name or an id. It has to be matched against
   * the categories, not compared with ids alone.
   */
  categoryId: string;
  productId: string;
  cartOpen: boolean;
  aboutOpen: boolean;
  policiesOpen: boolean;
  formOpen: boolean;
  /** True when the page with the buyer's orders is open. */
  trackingOpen: boolean;
}

/** The names of the query parameters. New links have the Spanish ones, older links the English ones. */
const QUERY_KEYS = {
  categoriesOpen: ["categorias", "categories"],
  categoryId: ["categoria", "category"],
  productId: ["producto", "product"],
  cartOpen: ["carrito", "cart"],
  aboutOpen: ["info", "about"],
  policiesOpen: ["politicas", "policies"],
  formOpen: ["formulario", "form"],
  trackingOpen: ["consultar_pedido"],
} as const;

/**
 * Both languages are needed here: building an address deletes all these keys, so an old `cart=1`
 * can't survive beside a new `carrito`.
 */
const publicCatalogRouteQueryKeys: readonly string[] = Object.values(QUERY_KEYS).flat();

/** Marks the history entry of an open payment. */
export const publicCatalogCheckoutHistoryKey = "quorviPublicCatalogCheckout";

export function createClosedCatalogRouteState(): CatalogRouteState {
  return {
    categoriesOpen: false,
    categoryId: "",
    productId: "",
    cartOpen: false,
    aboutOpen: false,
    policiesOpen: false,
    formOpen: false,
    trackingOpen: false,
  };
}

/**
 * Counts a chosen category and the list of categories as open too, not just the covers. Missing
 * fields count as closed.
 */
export function hasOpenCatalogRouteState(state: Partial<CatalogRouteState>): boolean {
  return (Object.keys(QUERY_KEYS) as (keyof CatalogRouteState)[]).some((field) => Boolean(state[field]));
}

/**
 * Makes sure that only one thing covers the catalog. The buyer's orders come first, then the form, the cart, the page
 * about the store, the policies and the product.
 */
export function normalizeCatalogRouteState(state: Partial<CatalogRouteState>): CatalogRouteState {
  // The order of this list is the ranking, as `find` stops at the first field that is set.
  const covers = (["trackingOpen", "formOpen", "cartOpen", "aboutOpen", "policiesOpen"] as const).find(
    (field) => state[field],
  );
  // The category and its list survive beneath a cover, but a product doesn't: with both `cartOpen`
  // and `productId` set, only the cart remains.
  return {
    ...createClosedCatalogRouteState(),
    categoriesOpen: Boolean(state.categoriesOpen),
    categoryId: toText(state.categoryId),
    productId: covers ? "" : toText(state.productId),
    ...(covers && { [covers]: true }),
  };
}

/**
 * Gives the state one step back: first the cover or product closes, then the category, then the
 * list of categories. A category opened without the list goes straight to the closed catalog.
 */
export function getCatalogRouteStateAfterBack(state: Partial<CatalogRouteState>): CatalogRouteState {
  const { categoriesOpen, categoryId, ...covers } = normalizeCatalogRouteState(state);
  const closed = createClosedCatalogRouteState();
  if (hasOpenCatalogRouteState(covers)) return { ...closed, categoriesOpen, categoryId };
  // With "te" chosen from the list, the list stays open and the category is cleared. Called again,
  // the category is empty, so the list closes as well.
  return { ...closed, categoriesOpen: categoriesOpen && categoryId !== "" };
}

/**
 * True only for a catalog route without further words or known parameters. Others, such as
 * `utm_source`, don't count. An address that is no catalog route isn't bare, so its query is still
 * read.
 */
function isBareCatalogUrl(address?: string): boolean {
  const route = parsePublicCatalogRoute(address);
  const query = resolveAddress(address ?? globalThis.location?.href ?? "")?.searchParams;
  return route?.extraSegments.length === 0 && !publicCatalogRouteQueryKeys.some((key) => query?.has(key));
}

/**
 * The result isn't normalized: `/carrito?consultar_pedido=1` reports both the cart and the orders
 * as open. Code that needs a single cover must call `normalizeCatalogRouteState`.
 */
export function readCatalogRouteState(address = globalThis.location?.href ?? ""): CatalogRouteState {
  const url = resolveAddress(address);
  if (!url || isBareCatalogUrl(address)) return createClosedCatalogRouteState();
  const state = parseCatalogRouteSegments(address);
  // Query and path are alternatives, so `carrito=0` can't close a cart that the path opens.
  const readFlag = (field: Exclude<keyof CatalogRouteState, "categoryId" | "productId">) =>
    QUERY_KEYS[field].some((key) => url.searchParams.get(key) === "1") || state[field];
  // A filled parameter wins over the path, the Spanish key before the English one. An empty one,
  // as in `producto=`, is skipped and the path decides.
  const readToken = (field: "categoryId" | "productId") =>
    QUERY_KEYS[field].map((key) => url.searchParams.get(key)).find(Boolean) ?? state[field];
  return {
    categoriesOpen: readFlag("categoriesOpen"),
    categoryId: readToken("categoryId"),
    productId: readToken("productId"),
    cartOpen: readFlag("cartOpen"),
    aboutOpen: readFlag("aboutOpen"),
    policiesOpen: readFlag("policiesOpen"),
    formOpen: readFlag("formOpen"),
    trackingOpen: readFlag("trackingOpen"),
  };
}

/** Reads what the words behind the catalog's address open, as in `/catalogo/la-esquina/carrito`. */
function parseCatalogRouteSegments(address: string): CatalogRouteState {
  const closed = createClosedCatalogRouteState();
  const route = parsePublicCatalogRoute(address);
  const [first, second] = (route?.extraSegments ?? []).map(slugifyStoreName);
  if (!first) return closed;
  // Must come before the fixed words: in a short address, a product called "policies" or "carrito"
  // is still a product.
  if (route?.routeKind === "product") return { ...closed, productId: first };
  if (["carrito", "cart"].includes(first)) return { ...closed, cartOpen: true };
  if (ABOUT_PATH_SEGMENTS.includes(first)) return { ...closed, aboutOpen: true };
  if (first === "policies" || POLICIES_PATH_SEGMENTS.includes(first)) return { ...closed, policiesOpen: true };
  if (["formulario", "form"].includes(first)) return { ...closed, formOpen: true };
  if (["producto", "product"].includes(first)) return { ...closed, productId: second ?? "" };
  // Any other word is taken for a category; whether it exists isn't checked here.
  return { ...closed, categoryId: first };
}

/** Returns the address for this state. */
export function buildCatalogStateUrl(state: Partial<CatalogRouteState>, address?: string, catalogId = ""): string {
  // The two branches treat foreign parameters differently: with something open they are kept,
  // while the catalog's home drops those such as `utm`.
  const shown = normalizeCatalogRouteState(state);
  return hasOpenCatalogRouteState(shown)
    ? buildCatalogRouteUrl(shown, address)
    : buildCatalogHomeUrl(address, catalogId);
}

export function buildCatalogRouteUrl(
  state: Partial<CatalogRouteState>,
  address = globalThis.location?.href ?? "",
): string {
  const url = resolveAddress(address);
  // An address that can't be parsed is returned unchanged.
  if (!url) return address || "/";
  const shown = normalizeCatalogRouteState(state);
  const route = parsePublicCatalogRoute(address);
  for (const key of publicCatalogRouteQueryKeys) url.searchParams.delete(key);

  if (route) {
    const words = chooseViewWords(shown, route.routeKind === "product");
    // A short address stays short while the page shows what it names.
    const isShort =
      (route.routeKind === "clean-about" && shown.aboutOpen) ||
      (route.routeKind === "clean-policies" && shown.policiesOpen) ||
      (route.routeKind === "product" && shown.productId !== "");
    // Leaving the named page switches to the long form: on `/mi-tienda/camiseta-azul`, another
    // product gives `/mi-tienda/gorra-roja`, but the cart gives `/catalogo/mi-tienda/carrito`.
    const base = isShort ? `/${reencodePathSegment(route.storeSegment)}` : route.basePath;
    // Removing the last slash lets the root "/" become "/carrito" and not "//carrito". Without
    // words the result would be empty, hence the final "/".
    url.pathname = [base.replace(/\/$/, ""), ...words.map(encodeURIComponent)].join("/") || "/";
  }
  // The category goes into the query even on a catalog route, because the path words belong to the
  // cover above it.
  if (shown.categoryId) url.searchParams.set("categoria", shown.categoryId);
  if (!route && shown.productId) url.searchParams.set("producto", shown.productId);
  if (shown.categoriesOpen) url.searchParams.set("categorias", "1");
  // The orders have no path word, so they use the query on every kind of address.
  if (shown.trackingOpen) url.searchParams.set("consultar_pedido", "1");
  if (!route) {
    for (const field of ["cartOpen", "aboutOpen", "policiesOpen", "formOpen"] as const) {
      if (shown[field]) url.searchParams.set(QUERY_KEYS[field][0], "1");
    }
  }
  // Leaves out the host, so the result is meant for the same origin. The part after "#" is kept.
  return url.pathname + url.search + url.hash;
}

/**
 * Expects a normalized state, where at most one cover or product is set. The orders yield no
 * words, as they go into the query.
 */
function chooseViewWords(state: CatalogRouteState, isProductRoute: boolean): string[] {
  const product = state.productId && slugifyStoreName(state.productId);
  if (product) return isProductRoute ? [product] : ["producto", product];
  if (state.cartOpen) return ["carrito"];
  if (state.aboutOpen) return ["sobre-nosotros"];
  if (state.policiesOpen) return ["politicas"];
  return state.formOpen ? ["formulario"] : [];
}

/**
 * Returns the address of the catalog without anything open. It keeps the wholesale prices, a guest's table and the
 * designed online store.
 */
export function buildCatalogHomeUrl(address = globalThis.location?.href ?? "", catalogId = ""): string {
  // The designed store has to be handled first, as the code below would lead its visitors to
  // `/catalogo/`.
  if (isOnlineStorePath(resolveAddress(address)?.pathname ?? "")) return buildCatalogRouteUrl({}, address);
  const route = parsePublicCatalogRoute(address);
  // Used only if the address is no catalog route: the given id first, then the name in the
  // browser's address, then "tienda".
  const store = reencodePathSegment(catalogId || getCatalogIdFromLocation() || "tienda");
  // Removes a last slash or `/mayorista`, so that the next line can't add the word twice. On a
  // store's own host this leaves an empty text, which becomes "/".
  const home = (route?.basePath ?? `/catalogo/${store}`).replace(/\/(mayorista)?$/, "");
  return carryRestaurantMenuParams(isWholesaleAddress(address) ? `${home}/mayorista` : home || "/", address);
}

/**
 * Accepts three forms: the wholesale path on a store's own host, the one below a catalog, and the
 * parameter `mayorista=1`. The home address turns the last into a path, so
 * `/catalogo/mi-tienda?mayorista=1` becomes `/catalogo/mi-tienda/mayorista`.
 */
export function isWholesaleAddress(address = globalThis.location?.href ?? ""): boolean {
  const url = resolveAddress(address);
  return (
    parsePublicCatalogRoute(address)?.routeKind === "subdomain-wholesale" ||
    isWholesaleCatalogPath(url?.pathname ?? "") ||
    url?.searchParams.get("mayorista") === "1"
  );
}
