/*
 * Pins down how addresses and the open state of a catalog convert into each other, and how the
 * words in an address lead back to products and categories. The route cases read, build and step
 * back through states, while the token cases index small product lists with clashing names. The
 * product round trip joins both halves: a token goes into an address, is read out again and must
 * find the same product. Two short tables at the end cover the suggested delivery mode and the
 * text of the offline limit.
 */
import { expect, test } from "vitest";
import {
  buildCatalogHomeUrl,
  buildCatalogRouteUrl,
  buildCatalogStateUrl,
  type CatalogRouteState,
  createClosedCatalogRouteState,
  getCatalogRouteStateAfterBack,
  normalizeCatalogRouteState,
  readCatalogRouteState,
} from "./catalogRouteState";
import {
  getCategorySlug,
  indexCatalogProducts,
  isRecentlyClosedProduct,
  matchesCatalogCategory,
} from "./catalogTokens";
import { suggestDeliveryMode } from "./deliveryMode";
import { formatOfflineMediaLimit } from "./offlineStorageLimit";

/**
 * Shared baseline: the cases spread it and never change it, so each table row names only what
 * differs from a closed catalog.
 */
const closed = createClosedCatalogRouteState();

// Flags count only with the value 1, so `cart=yes` opens nothing. The word "policies" opens the
// policies below `/catalogo/`, but in a short address that place belongs to a product. An address
// that can't be parsed gives the closed state instead of an error.
test.each<[string, Partial<CatalogRouteState>]>([
  ["/catalogo/mi-tienda?utm_source=x", {}],
  ["/catalogo/mi-tienda?carrito=1", { cartOpen: true }],
  ["/catalogo/mi-tienda?cart=yes", {}],
  ["/catalogo/mi-tienda/producto", {}],
  ["/catalogo/mi-tienda/producto/cafe", { productId: "cafe" }],
  ["/catalogo/mi-tienda/bebidas?producto=x", { categoryId: "bebidas", productId: "x" }],
  ["/catalogo/mi-tienda/policies", { policiesOpen: true }],
  ["/mi-tienda/policies", { productId: "policies" }],
  ["https://mi-tienda.quorvi.localhost/formulario", { formOpen: true }],
  ["/catalogo/mi-tienda/carrito?consultar_pedido=1", { cartOpen: true, trackingOpen: true }],
  ["http://[", {}],
])("%s opens %j", (address, open) => {
  expect(readCatalogRouteState(address)).toEqual({ ...closed, ...open });
});

// A short product address stays short for another product, but the cart needs the long
// `/catalogo/` form. Rows with `/tienda/t` have no catalog route, so everything goes into the
// query. Where several things are open, only the first in rank is written: the form beats cart and
// product, and the orders beat the form.
test.each<[string, Partial<CatalogRouteState>, string]>([
  ["/mi-tienda/camiseta-azul", { productId: "Gorra roja" }, "/mi-tienda/gorra-roja"],
  ["/mi-tienda/camiseta-azul", { cartOpen: true }, "/catalogo/mi-tienda/carrito"],
  ["/mi-tienda/sobre-nosotros", { aboutOpen: true }, "/mi-tienda/sobre-nosotros"],
  ["/catalogo/mi-tienda?utm=1&cart=1#top", { categoryId: "Té" }, "/catalogo/mi-tienda?utm=1&categoria=T%C3%A9#top"],
  ["/catalogo/t", { formOpen: true, cartOpen: true, productId: "x" }, "/catalogo/t/formulario"],
  ["https://t.quorvi.localhost/", { cartOpen: true }, "/carrito"],
  ["https://t.quorvi.localhost/mayorista/cafe", { cartOpen: true }, "/mayorista/carrito"],
  ["/tienda/t", { productId: "x", categoriesOpen: true }, "/tienda/t?producto=x&categorias=1"],
  ["/tienda/t", { cartOpen: true }, "/tienda/t?carrito=1"],
  ["/mi-tienda/gorra?a=1", { trackingOpen: true, formOpen: true }, "/catalogo/mi-tienda?a=1&consultar_pedido=1"],
])("on %s, %j is shown under %s", (address, state, shown) => {
  expect(buildCatalogRouteUrl(state, address)).toBe(shown);
});

// The home keeps the wholesale mode and a guest's `mesa` and `acceso`, but drops `utm`. The
// designed store's page keeps its path and loses only the parameters that open something, so
// `color=azul` stays.
test.each([
  ["/catalogo/mi-tienda?mayorista=1", "/catalogo/mi-tienda/mayorista"],
  ["https://t.quorvi.localhost/?mayorista=1", "/mayorista"],
  ["https://t.quorvi.localhost/cafe", "/"],
  ["/catalogo/mi-tienda/carrito?mesa=4&acceso=k&utm=1", "/catalogo/mi-tienda?mesa=4&acceso=k"],
  ["/tienda/x/nosotros?producto=pan&color=azul", "/tienda/x/nosotros?color=azul"],
])("the home of %s is %s", (address, home) => {
  expect(buildCatalogHomeUrl(address, "mi id")).toBe(home);
  // An empty state has nothing open, so the general builder must hand over to the home builder.
  expect(buildCatalogStateUrl({}, address, "mi id")).toBe(home);
});

test("back closes one thing at a time", () => {
  const state = { ...closed, cartOpen: true, categoryId: "te", categoriesOpen: true };
  // The first step closes the cart and keeps the category, the second leaves the category for the
  // list of categories, and the third closes that list.
  const category = getCatalogRouteStateAfterBack(state);
  const list = getCatalogRouteStateAfterBack(category);
  expect(category).toEqual({ ...closed, categoryId: "te", categoriesOpen: true });
  expect(list).toEqual({ ...closed, categoriesOpen: true });
  expect(getCatalogRouteStateAfterBack(list)).toEqual(closed);
  expect(normalizeCatalogRouteState({ aboutOpen: true, policiesOpen: true })).toEqual({ ...closed, aboutOpen: true });
});

test("categories are found by id, name or slug, and an unnamed one never by the slug for nothing", () => {
  expect(matchesCatalogCategory({ id: "c1", name: "Té frío" }, "te-frio")).toBe(true);
  expect(matchesCatalogCategory({ name: "Té" }, "c2", "c2")).toBe(true);
  // Without a name, nothing is slugified. Otherwise the slug for an empty text, "tienda", would
  // match here.
  expect(matchesCatalogCategory({ id: "c1" }, "tienda")).toBe(false);
  expect(matchesCatalogCategory({ id: "" }, " ")).toBe(false);
  expect(getCategorySlug({ id: "c1" })).toBe("c1");
});

// The list holds the awkward cases together: a shared slug, a name of 57 characters where address
// words end at 50, a renamed product, and a name that reads like another product's id.
test("a product is found by what its address names, also where another has its name", () => {
  const shirt = { id: "A_1", slug: "camiseta", name: "Camiseta" };
  const dearer = { id: "B_2", slug: "camiseta", name: "Camiseta" };
  const longName = { id: "C_3", name: "Mesa plegable para exteriores con cuatro sillas de madera" };
  const renamed = { id: "D_4", slug: "gorra", name: "Gorra roja" };
  // The name of this product is the id of another one.
  const confusing = { id: "E_5", name: "A 1" };
  const products = [shirt, dearer, longName, renamed, confusing];
  const { getToken, find } = indexCatalogProducts(products);
  for (const product of products) {
    const address = buildCatalogRouteUrl({ productId: getToken(product) }, "/catalogo/la-esquina");
    // The address holds slugified words, so the token "A_1" doesn't come back letter for letter.
    // `find` must therefore also compare ids in their address form.
    expect(find(readCatalogRouteState(address).productId)).toBe(product);
  }
  // The two shirts share the slug "camiseta", so the token falls back to the id. "gorra" belongs
  // to one product and remains, although its name has changed.
  expect([getToken(shirt), getToken(renamed)]).toEqual(["A_1", "gorra"]);
  // The shared slug leads to the first shirt, and "gorra-roja" is found through the current name,
  // the last thing that `find` tries.
  expect([find("camiseta"), find("gorra-roja"), find("B_2"), find("otra")]).toEqual([
    shirt,
    renamed,
    dearer,
    undefined,
  ]);
});

test("an old name leads to the renamed product, unless another one has that name now", () => {
  const renamed = { id: "1", slug: "gorra", name: "Gorra roja" };
  const newcomer = { id: "2", slug: "gorra", name: "Gorra" };
  expect(indexCatalogProducts([renamed]).find("gorra")).toBe(renamed);
  // The newcomer's own name matches the slug and the renamed product's doesn't, so the newcomer
  // takes "gorra". The slug now counts as shared, which makes the renamed product's token its id
  // "1".
  const { find, getToken } = indexCatalogProducts([renamed, newcomer]);
  expect([find("gorra"), find("gorra-roja"), find(getToken(renamed))]).toEqual([newcomer, renamed, renamed]);
});

test("the tap that closed a product doesn't open it again", () => {
  // The guard lasts 700 ms and includes its last moment: closed at 1,000, it still holds at 1,700
  // but not at 1,701. Within it, either the identity or the name's slug is enough for a match.
  const record = { productToken: "cafe", productIdentity: "p1", closedAt: 1_000 };
  expect(isRecentlyClosedProduct(record, { id: "p1", name: "Otro" }, "", 1_700)).toBe(true);
  expect(isRecentlyClosedProduct(record, { id: "p2", name: "Café" }, "", 1_700)).toBe(true);
  expect(isRecentlyClosedProduct(record, { id: "p2", name: "Té" }, "", 1_700)).toBe(false);
  expect(isRecentlyClosedProduct(record, { id: "p1" }, "", 1_701)).toBe(false);
});

// Cities match despite accents, case and spaces at the ends. A street address tips the same city
// towards shipping, and so does a store without pickup.
test.each([
  [{ customerCity: "Bogotá", storeCity: "bogota " }, "pickup"],
  [{ customerCity: "", storeCity: "Cali" }, "pickup"],
  [{ customerCity: "Cali", storeCity: "Cali", customerAddress: "Calle 9 # 3-21" }, "shipping"],
  [{ customerCity: "Cali", storeCity: "Bogotá" }, "shipping"],
  [{ customerCity: "Cali", storeCity: "Cali", pickupEnabled: false }, "shipping"],
])("%j suggests %s", (places, mode) => {
  expect(suggestDeliveryMode(places)).toBe(mode);
});

// Zero and text that isn't a number read as 5 GB. The small limit shows a decimal comma, while
// 12.4 is shown as a whole number.
test.each([
  [0, "5 GB"],
  ["x", "5 GB"],
  [2.5 * 1024 ** 3, "2,5 GB"],
  [12.4 * 1024 ** 3, "12 GB"],
])("a limit of %s bytes reads %s", (bytes, text) => {
  expect(formatOfflineMediaLimit(bytes)).toBe(text);
});
