/*
 * Builds the links that stores give to buyers and compares them with the expected addresses. Many
 * are then passed to the functions that read a route, which must find the same product or page
 * again. The cases differ in whether the store's name can be a host, can begin a short path, or is
 * already taken by another store.
 */
import { expect, test } from "vitest";
import { parsePublicCatalogRoute } from "../core/settings/catalogRoute";
import {
  getStoreAboutUrl,
  getStoreCatalogUrl,
  getStoreFormUrl,
  getStorePoliciesUrl,
  getStoreProductUrl,
  getStoreSubdomainUrl,
} from "./buyerLinks";
import { readCatalogRouteState } from "./catalogRouteState";

/**
 * Without a `publicSlug`, the short name is made from `name` and becomes `tienda-sol`.
 */
const store = { id: "S1", name: "Tienda Sol" };

test("a store's links lead to its own address", () => {
  expect(getStoreCatalogUrl(store, "Owner1")).toBe("https://tienda-sol.quorvi.localhost/");
  expect(getStoreProductUrl(store, "Owner1", "cafe")).toBe("https://tienda-sol.quorvi.localhost/producto/cafe");
  expect(getStoreFormUrl(store, "Owner1")).toBe("https://tienda-sol.quorvi.localhost/cliente/tienda-sol");
  expect(getStoreCatalogUrl({ ...store, publicSlug: "el-sol" }, "Owner1")).toBe("https://el-sol.quorvi.localhost/");
  // The page about the store is addressed by `name` even when there is a `publicSlug`, unlike the
  // catalog above.
  expect(getStoreAboutUrl({ ...store, publicSlug: "el-sol" }, "Owner1")).toBe(
    "https://quorvi.localhost/tienda-sol/sobre-nosotros",
  );
  // This word is reserved, so it can't be the name of a host.
  expect(getStoreSubdomainUrl({ id: "S1", name: "Admin" })).toBe("");
  expect(getStoreCatalogUrl({ id: "S1", name: "Admin" }, "Owner1")).toBe("https://quorvi.localhost/catalogo/admin");
});

// The short path needs both parts to be free. "Tienda" fails as its first part and "garantia" as
// its second, so both products get the long form.
test.each([
  { name: "Tienda Sol", token: "cafe", path: "/tienda-sol/cafe" },
  { name: "Tienda", token: "cafe", path: "/catalogo/tienda/producto/cafe" },
  { name: "Tienda Sol", token: "garantia", path: "/catalogo/tienda-sol/producto/garantia" },
])("$name's product $token is found at $path", ({ name, token, path }) => {
  // With the default option, "Tienda Sol" would get an address on its own host, and its short path
  // wouldn't be tested.
  const address = getStoreProductUrl({ id: "S1", name }, "Owner1", token, { preferStoreSubdomain: false });
  expect(address).toBe(`https://quorvi.localhost${path}`);
  expect(readCatalogRouteState(address).productId).toBe(token);
});

test("whose name another store has already, names its whole catalog in them", () => {
  const second = { ...store, catalogSlugTaken: true };
  expect(getStoreCatalogUrl(second, "Owner1")).toBe("https://quorvi.localhost/catalogo/tienda-sol-Owner1_S1");
  expect(getStoreFormUrl(second, "Owner1")).toBe("https://quorvi.localhost/cliente/tienda-sol-Owner1_S1");
  expect(getStoreSubdomainUrl(second)).toBe("");
  expect(readCatalogRouteState(getStoreAboutUrl(second, "Owner1")).aboutOpen).toBe(true);
  expect(readCatalogRouteState(getStorePoliciesUrl(second, "Owner1")).policiesOpen).toBe(true);
  // Both the catalog's id and the token contain hyphens, so this shows that the two are still told
  // apart.
  const productUrl = getStoreProductUrl(second, "Owner1", "cafe-500-g");
  expect(parsePublicCatalogRoute(productUrl)?.storeSegment).toBe("tienda-sol-Owner1_S1");
  expect(readCatalogRouteState(productUrl).productId).toBe("cafe-500-g");
});

// The first store shows the difference between the pages: policies use `publicSlug` and its host,
// while the other page uses `name`. A name without usable letters, such as "★ ★", ends up with the
// same addresses as "Tienda".
test.each([
  {
    name: "Tienda Sol",
    about: "/tienda-sol/sobre-nosotros",
    policies: "https://el-sol.quorvi.localhost/politicas",
    publicSlug: "el-sol",
  },
  // The short addresses that begin with this word belong to Quorvi itself.
  { name: "Tienda", about: "/catalogo/tienda/sobre-nosotros", policies: "/catalogo/tienda/politicas" },
  { name: "★ ★", about: "/catalogo/tienda/sobre-nosotros", policies: "/catalogo/tienda/politicas" },
  // This word can't be the name of a host, but it can be used in a path.
  { name: "Soporte", about: "/soporte/sobre-nosotros", policies: "/soporte/politicas" },
])("the pages of $name are found", ({ about, policies, ...named }) => {
  // Whatever else a row contains goes into the store, so `publicSlug` is set only where the row
  // has one.
  const [aboutUrl, policiesUrl] = [getStoreAboutUrl, getStorePoliciesUrl].map((getUrl) =>
    getUrl({ id: "S1", ...named }, "Owner1"),
  );
  expect(aboutUrl).toBe(new URL(about, "https://quorvi.localhost").href);
  // A full address in the row stays as it is, because `URL` uses the base only for paths.
  expect(policiesUrl).toBe(new URL(policies, "https://quorvi.localhost").href);
  expect(readCatalogRouteState(aboutUrl).aboutOpen).toBe(true);
  expect(readCatalogRouteState(policiesUrl).policiesOpen).toBe(true);
});
