/*
 * Checks how the document that buyers' pages read first is built for a store before, during and
 * after a publication. Most cases start from describePublication, which makes a payload and a
 * successful publication result from the same store, and some compare with the shared published
 * document below. The cases then vary one thing, such as the status, the previous document, a
 * store setting or the number of chunks, and look at the fields that depend on it. The last case
 * tests the guard against forbidden fields and too large documents.
 */
import { expect, test } from "vitest";
import { getCatalogThemeStyle } from "../catalogTheme";
import { describeFormCatalog } from "../customerForm/formCatalog";
import { buildPublicCatalogSnapshot } from "../snapshot/buildSnapshot";
import {
  assertPublicCatalogIndexDoc,
  buildPublicCatalogAliasDoc,
  buildPublicCatalogIndexDoc,
  measureIndexDocBytes,
} from "./indexDocument";
import { buildCatalogPublishPayload } from "./publishPayload";
import { buildPublishResult } from "./publishResult";

const now = "2026-12-24T20:00:00.000Z";
const store = {
  id: "s1",
  name: "Tienda Sol",
  primaryColor: "#0F766E",
  catalogMarketingIntegrations: { metaPixelId: "123456789" },
};

/**
 * The changes go into the store before both the payload and the snapshot are built, so the two
 * agree. No status is returned, so each caller has to choose one. The fixed time makes publishedAt
 * predictable.
 */
function describePublication(changes: object = {}) {
  const input = { uid: "u1", store: { ...store, ...changes } };
  const snapshot = buildPublicCatalogSnapshot({ ...input, inventoryItems: [], sales: [] });
  const paths = { storagePath: "catalog.json", publicUrl: "https://files.test/catalog.json" };
  const publishResult = buildPublishResult({ ok: true, mode: "published", snapshot, json: "{}", ...paths });
  return { payload: buildCatalogPublishPayload(input), publishResult, now };
}

const published = buildPublicCatalogIndexDoc({ ...describePublication(), status: "published" });

test("a first publication opens the catalog when its files are there, not before", () => {
  const { payload } = describePublication();
  // Without a publishResult there is no published mode and no path, so isPublished is false and
  // the paths become empty texts. There is no previous document either from which fields could be
  // kept.
  const preparing = buildPublicCatalogIndexDoc({ payload, status: "preparing", now });
  expect(preparing).toMatchObject({ status: "preparing", isPublished: false, catalogJsonPath: "", publishedAt: "" });
  expect(preparing.catalogSeoIndex).toMatchObject({ robots: "noindex,nofollow", title: "Tienda Sol | Catalogo" });
  expect(published).toMatchObject({ status: "published", isPublished: true, publishedAt: now, sitemapEligible: true });
  expect(published.catalogSeoIndex).toMatchObject({
    robots: "index,follow",
    snapshotVersion: published.snapshotVersion,
  });
});

test("while the next one is prepared, buyers keep what is published, and see the store's new settings", () => {
  const { payload } = describePublication({ catalogPickupEnabled: false, catalogPaused: true });
  // The previous document is open and no new result is given, so the builder copies the
  // publication fields from it over the new ones. This is why the expected status is "published"
  // although "preparing" is requested.
  const source = { payload, status: "preparing", previousIndexDoc: published } as const;
  // The later time matters: publishedAt must still be that of the first publication, which an
  // equal time couldn't show.
  const preparing = buildPublicCatalogIndexDoc({ ...source, now: "2026-12-25T08:00:00.000Z" });
  const { isPublished, status, catalogJsonPath, snapshotVersion, catalogSeoIndex, publishedAt } = published;
  expect(preparing).toMatchObject({
    isPublished,
    status,
    catalogJsonPath,
    snapshotVersion,
    catalogSeoIndex,
    publishedAt,
  });
  // These settings aren't among the kept publication fields, so they come from the new payload at
  // once.
  expect(preparing).toMatchObject({ catalogPickupEnabled: false, catalogPaused: true });
  expect(preparing.catalogMarketingIntegrations.metaPixelId).toBe("123456789");
});

test("the page of the buyers' form is in the store's colour, which it reads here", () => {
  const form = describeFormCatalog(published, "");
  expect(getCatalogThemeStyle(form)).toMatchObject({ "--store-primary-color": "#0f766e" });
});

test.each([
  { name: "blocked", changes: { catalogStatus: "blocked" }, isPublished: false },
  { name: "paused", changes: { catalogPaused: true }, isPublished: true },
])("search engines keep away from a $name catalog", ({ changes, isPublished }) => {
  // The previous document is open and indexable, so the test would fail if its fields were kept. A
  // new published result replaces them for the paused store. For the blocked one the builder drops
  // the published mode, and the blocked status itself prevents the keeping.
  const source = { ...describePublication(changes), status: "published", previousIndexDoc: published } as const;
  const indexDoc = buildPublicCatalogIndexDoc(source);
  expect(indexDoc).toMatchObject({ isPublished, sitemapEligible: false, catalogSeoIndex: { indexable: false } });
  // Both cases request "published", but a blocked payload overrides the requested status. A pause
  // leaves it as it is.
  expect(indexDoc.status).toBe(isPublished ? "published" : "blocked");
});

test("a catalog in chunks names its manifest alone", () => {
  const { payload, publishResult } = describePublication();
  // The result was built with a storage path and a public address for a single file. A chunkCount
  // other than zero makes the builder leave both out, so that readers have to go through the
  // manifest.
  const chunked = { ...publishResult, chunkCount: 3, manifestPath: "manifest.json" };
  const indexDoc = buildPublicCatalogIndexDoc({ payload, publishResult: chunked, status: "published", now });
  expect(indexDoc).toMatchObject({
    chunkCount: 3,
    manifestPath: "manifest.json",
    catalogJsonPath: "",
    catalogJsonUrl: "",
  });
});

test("another name leads to the same catalog, which search engines know under one alone", () => {
  const source = { ...describePublication(), status: "published" } as const;
  // An alias changes id and publicSlug, but canonicalCatalogId continues to name the main
  // document.
  const lead = { canonicalCatalogId: "tienda-sol-u1_s1", snapshotAliasOnly: true, sitemapEligible: false };
  expect(buildPublicCatalogAliasDoc(source)).toMatchObject({ ...lead, id: "tienda-sol", publicSlug: "tienda-sol" });
  const earlier = buildPublicCatalogAliasDoc(source, "el-sol");
  expect(earlier).toMatchObject({ ...lead, id: "el-sol", publicSlug: "el-sol" });
  // The alias's own name is put in front of the candidates and duplicates are removed, so the
  // short name follows in second place.
  expect(earlier.slugCandidates.slice(0, 2)).toEqual(["el-sol", "tienda-sol"]);
  // The short address belongs to another shop with the same name.
  const taken = buildPublicCatalogIndexDoc({ ...source, isSlugTaken: true });
  const { canonicalUrl } = taken.catalogSeoIndex;
  expect(taken.premiumSeoIndex.canonicalUrl).toBe(canonicalUrl.replace("/catalogo/", "/tienda/"));
  expect(canonicalUrl).toMatch(/\/catalogo\/tienda-sol-u1_s1$/);
});

test("a document that is too large, or holds what it may not, isn't written", () => {
  // Measuring the empty text gives the size of the JSON around it. An "x" takes one byte, so the
  // filler brings the document to exactly 51,200 bytes, which the limit still admits. With 138
  // more it has 51,338.
  const filler = 51_200 - measureIndexDocBytes({ text: "" });
  const largest = { text: "x".repeat(filler) };
  expect(assertPublicCatalogIndexDoc(largest)).toBe(largest);
  const tooLarge = { text: "x".repeat(filler + 138) };
  expect(() => assertPublicCatalogIndexDoc(tooLarge)).toThrow(
    "public_catalogs index doc pesa 51.338 bytes y supera 50 KB.",
  );
  // An empty list is refused too, because the check asks whether the key exists and not what it
  // contains.
  expect(() => assertPublicCatalogIndexDoc({ items: [] })).toThrow("public_catalogs no debe incluir items.");
});
