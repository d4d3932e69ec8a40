/*
 * Pins down how the settings of a product list are read: the defaults of both kinds, the repair of
 * unusable stored values, and the precedence of a page's options over stored settings. Most checks
 * compare just the named settings, so others may change without failing them.
 */
import { expect, test } from "vitest";
import { normalizeProductCollectionSettings } from "./collectionSettings";

test("featured products are a short shelf without tools, the catalog has all of them", () => {
  expect(normalizeProductCollectionSettings({ sectionType: "featured" })).toMatchObject({
    title: "Productos destacados",
    limit: 8,
    searchEnabled: false,
    filtersEnabled: false,
    sortEnabled: false,
    viewToggleEnabled: false,
    paginationMode: "none",
    pageSize: 8,
    filterLayout: "toolbar",
    defaultSort: "featured",
  });
  // Without any options the kind is "catalog", where a limit of 0 means all products.
  const catalog = normalizeProductCollectionSettings();
  expect(catalog).toMatchObject({ limit: 0, searchEnabled: true, pageSize: 24, filterLayout: "sidebar" });
  expect(Object.values(catalog.facets)).toEqual(Array(8).fill(true));
});

// A limit is truncated before it is clamped to 1 to 500: 12.9 gives 12 and -3 gives 1, while 0 and
// unreadable text mean no limit. "yes" isn't a boolean, so the catalog's default of true applies.
test.each([
  { stored: { limit: "0" }, read: { limit: 0 } },
  { stored: { limit: "abc" }, read: { limit: 0 } },
  { stored: { limit: 600 }, read: { limit: 500 } },
  { stored: { limit: -3 }, read: { limit: 1 } },
  { stored: { limit: 12.9 }, read: { limit: 12 } },
  { stored: { pageSize: 2 }, read: { pageSize: 4 } },
  { stored: { pageSize: 200 }, read: { pageSize: 96 } },
  { stored: { searchEnabled: "yes" }, read: { searchEnabled: true } },
  { stored: { searchEnabled: { enabled: false } }, read: { searchEnabled: false } },
  { stored: { filterLayout: "" }, read: { filterLayout: "toolbar" } },
  { stored: { filterLayout: "floating" }, read: { filterLayout: "toolbar" } },
  { stored: { facets: { brand: false } }, read: { facets: { brand: false, tags: true } } },
])("$stored is read as $read", ({ stored, read }) => {
  expect(normalizeProductCollectionSettings({ collectionConfig: stored })).toMatchObject(read);
});

test("what a page asks for wins over what the section keeps", () => {
  const collectionConfig = { limit: 4, paginationMode: "pages", sortEnabled: false };
  // The pagination record names no mode, so the stored "pages" remains. The text in `sort`
  // replaces the stored false; not being a boolean, it leaves sorting at the catalog's default,
  // and it also sets the initial order.
  const asked = { limit: 12, pagination: { pageSize: 12 }, sort: "price-asc", search: false };
  expect(normalizeProductCollectionSettings({ collectionConfig, ...asked })).toMatchObject({
    limit: 12,
    paginationMode: "pages",
    pageSize: 12,
    sortEnabled: true,
    defaultSort: "price-asc",
    searchEnabled: false,
  });
  expect(normalizeProductCollectionSettings({ pagination: true }).paginationMode).toBe("load-more");
  // An empty layout counts as not chosen, so the storefront style decides.
  const structured = { storefrontStyle: "structured-commerce", collectionConfig: { filterLayout: "" } };
  expect(normalizeProductCollectionSettings(structured).filterLayout).toBe("sidebar");
});
