/*
 * Checks the online store's settings from the stored record to what visitors and search engines
 * get. The tests normalize configurations, publish them and derive links and summaries, mostly
 * from one small store record that is spread and varied. The pilot list is set once for the whole
 * file, and whether a store is offered or live depends on its slug being in that list.
 */
import { expect, test, vi } from "vitest";
import type { Fields } from "../core/rules/cloudValues";

// Must run before the modules below are loaded, so that code which reads the variable while
// loading sees these slugs. Static imports would be evaluated first, which is why the modules are
// imported with await.
vi.stubEnv("VITE_PREMIUM_STORE_PILOT_SLUGS", "cafe-luna, la-esquina");

const { normalizePremiumStoreConfig } = await import("./storeConfig");
const { buildPublicPremiumStoreConfig } = await import("./publicConfig");
const { getPremiumStoreSummary } = await import("./storeSummary");
const { buildPremiumStoreProductUrl, getPremiumStoreCanonicalUrl, isPremiumStoreLive } = await import("./storeLinks");

/**
 * The name becomes the slug "cafe-luna", which is in the pilot list above.
 */
const store = { name: "Café Luna", primaryColor: "#123456" };

test("a store without an online store has its own name and colour in it, hidden from search engines", () => {
  const config = normalizePremiumStoreConfig(undefined, store);
  expect(config).toMatchObject({ enabled: false, mode: "disabled", approvalStatus: "draft", noindex: true });
  expect(config).toMatchObject({ slug: "cafe-luna", brand: { name: "Café Luna", primaryColor: "#123456" } });
  expect(config.hero.ctaPrimaryLabel).toBe("Ver productos");
  expect(config.sections.enabledSections).toHaveLength(9);
});

test("what is right already stays as it is", () => {
  // Each value needs a repair: markup in a text, a domain written as an address, a rating above
  // the maximum, an empty order and a testimonial that is null.
  const once = normalizePremiumStoreConfig(
    {
      sections: { testimonials: false, sectionOrder: ["contact"], featuredProductsList: [{ id: "p1" }, " p2 "] },
      policies: { returns: "<b>Ocho</b> días" },
      domain: { domain: "HTTPS://Www.CafeLuna.co/inicio" },
      testimonials: [{ text: "Rico", rating: 7.5, order: "" }, null],
    },
    store,
  );
  // Normalizing the result again must change nothing, or settings would drift each time they are
  // read and saved.
  expect(normalizePremiumStoreConfig(once, store)).toEqual(once);
  expect(once.sections.enabledSections).not.toContain("testimonials");
  // The stored order names only "contact", so that comes first and the sections it leaves out
  // follow, beginning with "hero".
  expect(once.sections.sectionOrder.slice(0, 2)).toEqual(["contact", "hero"]);
  expect(once.sections.featuredProductIds).toEqual(["p1", "p2"]);
  expect(once.policies.returns).toBe("Ocho días");
  expect(once.domain).toMatchObject({ requestedDomain: "www.cafeluna.co", mode: "custom_domain_requested" });
  // The rating 7.5 is limited to 5 and the empty order becomes 0. The null entry isn't dropped but
  // gets an id from its position, the second.
  expect(once.testimonials).toMatchObject([{ rating: 5, order: 0 }, { id: "testimonial-2" }]);
});

test.each([
  { brand: { primaryColor: "blue", colors: { primary: "#ff0000" } }, shows: { primaryColor: "#123456" } },
  { brand: { primaryColor: "#F00" }, shows: { primaryColor: "#ff0000" } },
  { brand: { logoUrl: "data:image/png;base64,AAAA" }, shows: { logoUrl: "" } },
  { brand: { logoAsset: { path: "a", url: "/relative" } }, shows: { logoAsset: null } },
  { brand: { cardStyle: "neon", coverImageFit: "contain" }, shows: { cardStyle: "soft", coverImageFit: "contain" } },
])("repairs a brand of $brand", ({ brand, shows }) => {
  expect(normalizePremiumStoreConfig({ brand }, store).brand).toMatchObject(shows);
});

test("what a newer version has written stays in the settings, and isn't published", () => {
  // Unknown fields sit at three depths, since the configuration, the brand and its colours are
  // merged separately and each merge could lose them.
  const stored = { newer: 1, brand: { newer: 2, colors: { primary: "#ff0000", newer: 3 } } };
  expect(normalizePremiumStoreConfig(stored, store)).toMatchObject(stored);
  // Searching the serialized text finds the name at any depth.
  expect(JSON.stringify(buildPublicPremiumStoreConfig(stored, store))).not.toContain("newer");
});

test("nothing of the account reaches visitors unless the store wrote it into its online store", () => {
  const account = { email: "ana@privado.co", ownerEmail: "duena@privado.co", phone: "3001112233" };
  const notes = { audit: { approvedBy: "u-9" }, secretKey: "s3cret", brand: { apiKey: "s3cret" } };
  // The store's whatsapp number is public data and may be published, so it isn't among the values
  // searched for below.
  const published = JSON.stringify(buildPublicPremiumStoreConfig(notes, { ...store, ...account, whatsapp: "310" }));
  for (const secret of [...Object.values(account), "u-9", "s3cret"]) expect(published).not.toContain(secret);

  // The same address and phone number do get through once they stand in the brand itself.
  const written = { brand: { contactEmail: account.email, whatsapp: account.phone } };
  const { brand } = buildPublicPremiumStoreConfig(written, { ...store, ...account });
  expect(brand).toMatchObject({ contactEmail: account.email, whatsapp: account.phone });
});

// Neither store has a configuration, so both start as "disabled". Only the slug "cafe-luna" is in
// the pilot list and gets the offered mode.
test.each([
  { name: "Café Luna", mode: "premium_store_active" },
  { name: "Otra", mode: "disabled" },
])("the online store that $name doesn't have yet is published as $mode", ({ name, mode }) => {
  expect(buildPublicPremiumStoreConfig({}, { name }).mode).toBe(mode);
});

// The second record differs from the first only in the missing noindex, which counts as true. The
// third has the same settings as the first, but its slug "otra" isn't in the pilot list.
test.each<{ record: Fields; isLive: boolean }>([
  { record: { ...store, premiumStoreConfig: { enabled: true, published: true, noindex: false } }, isLive: true },
  { record: { ...store, premiumStoreConfig: { enabled: true, published: true } }, isLive: false },
  { record: { name: "Otra", premiumStoreConfig: { enabled: true, published: true, noindex: false } }, isLive: false },
])("visitors find it: $isLive", ({ record, isLive }) => {
  expect(isPremiumStoreLive(record)).toBe(isLive);
});

test("a domain of its own comes before the address for search engines, and that before Quorvi's", () => {
  const seo = { canonicalUrl: "https://luna.example/tienda" };
  const domain = { requestedDomain: "cafeluna.co", verified: true };
  const locate = (premiumStoreConfig: Fields) => getPremiumStoreCanonicalUrl({ ...store, premiumStoreConfig });
  expect(locate({ seo, domain })).toBe("https://cafeluna.co/");
  expect(locate({ seo, domain: { ...domain, verified: false } })).toBe("https://luna.example/tienda");
  expect(locate({})).toBe("https://quorvi.localhost/tienda/cafe-luna");
  // The publicSlug of the record goes before the slug in the configuration.
  const renamed = { ...store, publicSlug: "la-luna", premiumStoreConfig: { slug: "cafe-luna" } };
  expect(getPremiumStoreCanonicalUrl(renamed)).toBe("https://quorvi.localhost/tienda/la-luna");
});

test("a shared link shows the store's own words, else its name", () => {
  expect(getPremiumStoreSummary(store)).toMatchObject({
    title: "Café Luna | Tienda online",
    description: "Tienda online de Café Luna creada con Quorvi Business Manager.",
  });
  const written = { seo: { title: "Café de la luna" }, brand: { logoUrl: "https://luna.example/logo.png" } };
  // Here the configuration lies within settings, as in a published catalog, and must be found
  // there too.
  const meta = getPremiumStoreSummary({ ...store, settings: { premiumStoreConfig: written } });
  expect(meta).toMatchObject({ title: "Café de la luna", ogImage: "https://luna.example/logo.png" });
});

test("the text of the catalog's cover describes the store in plain words", () => {
  const about = { catalogAboutDescription: "<p>Tostamos en <b>Huila</b></p>" };
  expect(getPremiumStoreSummary({ ...store, ...about }).description).toBe("Tostamos en Huila");
});

test("a product's link keeps what the store's address says besides", () => {
  // The old "product" parameter and the hash go, "ref" stays, and the token is set as "producto".
  expect(buildPremiumStoreProductUrl("https://luna.example/?ref=qr&product=viejo#top", "cafe-500-g")).toBe(
    "https://luna.example/?ref=qr&producto=cafe-500-g",
  );
});
