/*
 * Checks the addresses of stores in both directions: names become slugs, paths and whole links,
 * while hosts and paths are read back into a store and a kind of page. Most cases call the
 * functions imported at the top, with the settings the test run starts with. The last two tables
 * change settings, so each of their rows loads the module afresh after stubbing them.
 */
import { expect, test, vi } from "vitest";
import { parsePublicCatalogRoute } from "./catalogRoute";
import {
  buildCatalogPathUrl,
  buildPublicCatalogUrl,
  buildPublicProductUrl,
  buildStoreSubdomainUrl,
  findStoreWithSameName,
  getCatalogIdSlug,
  getCatalogPath,
  getStorePagePath,
  isWholesaleCatalogPath,
  normalizeStoreSlug,
  parseStoreSubdomainHost,
} from "./storeAddresses";

// A name without usable characters falls back to "tienda". In the last row the dash for the space
// is the fiftieth character; a slug cut right behind it must lose it.
test.each([
  ["Mi Tienda Ñandú", "mi-tienda-nandu"],
  ["¡!", "tienda"],
  [undefined, "tienda"],
  [`${"a".repeat(49)} bcd`, "a".repeat(49)],
])("a store called %j is found under %j", (name, slug) => {
  expect(normalizeStoreSlug(name)).toBe(slug);
});

// A label names a store only if slugifying leaves it unchanged and it isn't reserved: "a.b" and
// "-a" fail the first rule, "www" the second. Lower case and the removal of a final dot come
// before that.
test.each([
  ["La-Esquina.quorvi.localhost.", "la-esquina"],
  ["www.quorvi.localhost", undefined],
  ["a.b.quorvi.localhost", undefined],
  ["quorvi.localhost", undefined],
  ["-a.quorvi.localhost", undefined],
  ["la-esquina.example.com", undefined],
])("the host %s is the store %s", (host, slug) => {
  expect(parseStoreSubdomainHost(host)?.publicSlug).toBe(slug);
});

// "policies" isn't among the words for that page, so it reads as a product's slug. A first part
// that is reserved, a dot in either part or a third part rules the form out. The broken code "%zz"
// stays as text and must not throw.
test.each([
  ["/mi-tienda/sobre-nosotros", "about"],
  ["/mi-tienda/garantia?x=1", "policies"],
  ["/mi-tienda/policies", "product"],
  ["/mi-tienda/camiseta-azul", "product"],
  ["/catalogo/camiseta", undefined],
  ["/mi-tienda/foto.jpg", undefined],
  ["/mi-tienda/ropa/camiseta", undefined],
  ["/%zz/camiseta", "product"],
])("%s shows the store's page %s", (path, page) => {
  expect(getStorePagePath(path)).toBe(page);
});

// The store's part of the base path keeps its case and encoding, while the further segments come
// decoded. The wholesale word belongs to the base path, not to the segments.
test.each([
  ["https://la-esquina.quorvi.localhost/cafe", "subdomain", "/", ["cafe"]],
  ["https://la-esquina.quorvi.localhost/Mayorista/cafe", "subdomain-wholesale", "/mayorista", ["cafe"]],
  ["/mi%20tienda/info", "clean-about", "/catalogo/mi%20tienda", ["info"]],
  ["/catalog/mi-tienda/mayorista/caf%C3%A9", "catalog", "/catalog/mi-tienda/mayorista", ["café"]],
  ["/CATALOGO/MI-TIENDA", "catalogo", "/catalogo/MI-TIENDA", []],
])("%s is a %s whose home is %s", (address, routeKind, basePath, extraSegments) => {
  expect(parsePublicCatalogRoute(address)).toMatchObject({ routeKind, basePath, extraSegments });
});

// The last address can't be parsed at all and must give null instead of an error.
test.each(["/tienda/mi-tienda", "/catalogo", "/", "http://["])("%s is no catalog", (address) => {
  expect(parsePublicCatalogRoute(address)).toBeNull();
});

test("links name a host that others can open", () => {
  const product = "https://quorvi.localhost";
  // A single argument without a scheme or leading slashes is taken for the store, not for an
  // origin.
  expect(buildCatalogPathUrl("La Esquina")).toBe(`${product}/catalogo/la-esquina`);
  // Local hosts give way to the product's address, also when the origin has no scheme, as in the
  // next case.
  expect(buildCatalogPathUrl("http://localhost:5173", "la-esquina")).toBe(`${product}/catalogo/la-esquina`);
  expect(buildCatalogPathUrl("//192.168.0.7", "la-esquina")).toBe(`${product}/catalogo/la-esquina`);
  // The path starts with a slash, so it replaces the origin's own "/x".
  expect(buildCatalogPathUrl("https://tienda.co/x", "la-esquina")).toBe("https://tienda.co/catalogo/la-esquina");
  // This looks like an origin but has no host. Parsing gives null and the product's address steps
  // in.
  expect(buildCatalogPathUrl("https://", "la-esquina")).toBe(`${product}/catalogo/la-esquina`);
  expect(buildPublicCatalogUrl("", "la-esquina", { preferStoreSubdomain: true })).toBe(
    "https://la-esquina.quorvi.localhost/",
  );
  // "soporte" is a reserved host, so the subdomain comes back empty and the catalog's path is
  // used.
  expect(buildPublicCatalogUrl("", "soporte", { preferStoreSubdomain: true })).toBe(`${product}/catalogo/soporte`);
  expect(buildPublicProductUrl("", "la-esquina", { productSlug: "Café 500 g" })).toBe(
    `${product}/la-esquina/cafe-500-g`,
  );
  // Without a product the link leads to the catalog.
  expect(buildPublicProductUrl("", "la-esquina", { productSlug: "" })).toBe(`${product}/catalogo/la-esquina`);
  expect(buildPublicProductUrl("", "la-esquina", { productSlug: "café", preferStoreSubdomain: true })).toBe(
    "https://la-esquina.quorvi.localhost/producto/cafe",
  );
  expect(buildStoreSubdomainUrl("www")).toBe("");
});

test("older ids of a catalog still name its store", () => {
  // The id splits into "la-esquina", "Abc123" and "store-1": the last part may hold dashes, the
  // middle one can't.
  expect(getCatalogIdSlug(" la-esquina-Abc123_store-1 ")).toBe("la-esquina");
  expect(getCatalogIdSlug("La Esquina")).toBe("la-esquina");
  expect(getCatalogPath("La Esquina")).toBe("/catalogo/la-esquina");
  expect(isWholesaleCatalogPath("/catalogo/la-esquina/Mayorista")).toBe(true);
  // The third part alone isn't enough; the first must be "catalog" or "catalogo".
  expect(isWholesaleCatalogPath("/la-esquina/cafe/mayorista")).toBe(false);
});

test.each([
  { name: " la ESQUINA ", taken: "1" },
  { name: "La-Esquina", taken: "1" },
  { name: "La Esquina 2", taken: undefined },
])("a new store called «$name» meets $taken", ({ name, taken }) => {
  // The second store has no name, which the comparison must bear. "La-Esquina" differs as text and
  // meets store 1 through the slug "la-esquina".
  const stores = [{ id: "1", name: "La Esquina" }, { id: "2" }];
  expect(findStoreWithSameName(stores, name)?.id).toBe(taken);
  // A store that is being renamed doesn't collide with itself.
  expect(findStoreWithSameName(stores, name, "1")).toBeNull();
});

test.each([
  ["http://quorvi.localhost:5173", "http://la-esquina.quorvi.localhost:5173/"],
  // Phones beside the machine know it by its number alone, which can't name a store.
  ["http://192.168.1.7:5173", "http://192.168.1.7:5173/catalogo/la-esquina"],
])("a site at %s sends buyers to %s", async (site, address) => {
  vi.stubEnv("VITE_PRODUCT_ADDRESS", site);
  vi.resetModules();
  // This name covers the import at the top, which was loaded before the setting was stubbed.
  const { buildPublicCatalogUrl } = await import("./storeAddresses");
  expect(buildPublicCatalogUrl("", "la-esquina", { preferStoreSubdomain: true })).toBe(address);
  vi.unstubAllEnvs();
});

// Without the setting, the request for a subdomain yields nothing and the link falls back to the
// catalog's path on the same domain.
test.each([
  { setting: "", address: "https://tienda.test/catalogo/la-esquina" },
  { setting: "yes", address: "https://la-esquina.tienda.test/" },
])("on a project whose stores have hosts of their own ('$setting') a catalog is at $address", async (row) => {
  vi.resetModules();
  vi.stubEnv("VITE_FIREBASE_PROJECT_ID", "shop");
  vi.stubEnv("VITE_PRODUCT_DOMAIN", "tienda.test");
  vi.stubEnv("VITE_STORE_HOSTS", row.setting);
  const addresses = await import("./storeAddresses");
  expect(addresses.buildPublicCatalogUrl("", "la-esquina", { preferStoreSubdomain: true })).toBe(row.address);
  vi.unstubAllEnvs();
});
