/*
 * Checks what applying a template does to a store's document: which sections, texts, links and
 * search texts it brings, and which words of the owner survive it. Most tests start from one
 * normalized new store, change it as an owner would, apply one or two templates in turn and
 * compare the results. The templates and kits are also checked as data, so that their settings,
 * links and footers fit together. The preview is held to the same facts and must leave its input
 * alone.
 */
import { expect, test } from "vitest";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../../store-design/builderDocument";
import { getPremiumBuilderPage } from "../../../store-design/documentPages";
import { updatePremiumBuilderNavigation } from "../../../store-design/editing/navigation";
import { createPremiumBuilderPage } from "../../../store-design/editing/pages";
import { buildPremiumNavigationHref } from "../../../store-design/navigation";
import { readPremiumSectionSettings } from "../../../store-design/sectionSettings/sectionSettings";
import type { PremiumPublicSectionType } from "../../../store-design/sectionTypes";
import { normalizePremiumStoreConfig } from "../../../store-design/storeConfig";
import { applyPremiumTemplate } from "./applyTemplate";
import { previewPremiumTemplate } from "./previewTemplate";
import { listSiteKitSections } from "./siteKitContents";
import { premiumSiteKits } from "./siteKits";
import { listPremiumTemplates, premiumStoreTemplates } from "./storeTemplates";

const config = normalizePremiumStoreConfig({ brand: { name: "Luz del Sur" } });
/**
 * Shared by the tests as their starting point, so applying a template must not alter the document
 * it is given.
 */
const newStore = normalizePremiumBuilder(null, config);
/**
 * Binds the config without a description; the test about a described store calls
 * applyPremiumTemplate itself to pass another one.
 */
const apply = (document: PremiumBuilder, templateId: string) => applyPremiumTemplate(document, templateId, config);
const listMenu = ({ navigation }: PremiumBuilder) => navigation.headerLinks.map(({ label }) => label);
/**
 * Plays the owner's edit: the new settings are laid over the section's existing ones in a copy,
 * and the document is normalized again.
 */
const change = (document: PremiumBuilder, id: string, settings: object) => {
  const section = document.sections[id];
  const changed = { ...section, settings: { ...section?.settings, ...settings } };
  return normalizePremiumBuilder({ ...document, sections: { ...document.sections, [id]: changed } });
};

// The sorted lists keep duplicates, so a template placed in two kits fails here just as one placed
// in none.
test("each of the 13 templates has its place in one kit, and sells on its first page", () => {
  expect(premiumSiteKits.flatMap(({ templateIds }) => templateIds).toSorted()).toEqual(
    premiumStoreTemplates.map(({ id }) => id).toSorted(),
  );
  const counts = Object.fromEntries(listPremiumTemplates().map(({ id, sectionCount }) => [id, sectionCount]));
  expect(counts).toMatchObject({ minimal_premium: 6, natural_belleza: 11 });
  for (const { id, sections } of premiumStoreTemplates) {
    const changed = apply(newStore, id);
    // On a new store the key order of a template's sections is the order on the home page, between
    // header and footer. Reordering those keys therefore moves sections.
    const home = getPremiumBuilderPage(changed, "home").sectionIds;
    expect(home, id).toEqual(["header", ...Object.keys(sections), "footer"]);
    expect(changed.sections.catalog?.locked, id).toBe(true);
    expect(changed.publish.status).toBe("draft");
  }
});

test("what templates and kits write fits into their sections", () => {
  // Gathers type and settings from both sources, so a kit's sections are held to the same rule as
  // a template's.
  const written = [
    ...premiumStoreTemplates.flatMap(({ sections }) =>
      Object.entries(sections).map(([type, { settings }]) => ({ type, settings })),
    ),
    ...premiumSiteKits.flatMap((kit) => listSiteKitSections(kit)),
  ];
  for (const { type, settings } of written) {
    // Each written value must come back unchanged from the reader. One that it shortened, replaced
    // or dropped would make the template show something other than what it says.
    expect(readPremiumSectionSettings(type as PremiumPublicSectionType, settings)).toMatchObject(settings);
  }
});

test("the owner's words, pictures, sections, pages and search texts come through; the look is the template's", () => {
  const paged = createPremiumBuilderPage(newStore, { title: "Encargos" });
  const written = change(paged, "hero", { title: "Pan de cada día", imageUrl: "https://fotos.example/pan.webp" });
  // The section right after the header of the newly created page. It is then placed on the home
  // page as well, so it stands on two pages.
  const introduction = getPremiumBuilderPage(written, "encargos").sectionIds[1] ?? "";
  const home = getPremiumBuilderPage(written, "home");
  // The comparison by identity works because home was taken from this same document. The empty
  // description is deliberate in what follows: the owner's search title has to stay while the
  // template fills the gap.
  const own = normalizePremiumBuilder({
    ...written,
    pages: written.pages.map((page) =>
      page === home
        ? { ...page, sectionIds: ["header", introduction, "footer"], seo: { title: "Panadería Luz", description: "" } }
        : page,
    ),
  });
  // Words and pictures are the owner's, but the layout of the same section comes from the
  // template, so settings are merged field by field and not section by section.
  const changed = apply(own, "boutique");
  expect(changed.sections.hero?.settings).toMatchObject({
    title: "Pan de cada día",
    imageUrl: "https://fotos.example/pan.webp",
    layout: "split",
  });
  expect(changed.sections.benefits?.settings).toEqual(own.sections.benefits?.settings);
  expect(changed.sections.catalog?.settings).toMatchObject({
    title: "Todos los productos",
    limit: 0,
    collectionConfig: { paginationMode: "load-more", pageSize: 16 },
  });
  expect(changed.theme).toMatchObject({ storefrontStyle: "fashion-commerce", palette: { accent: "#c6a46b" } });
  expect(getPremiumBuilderPage(changed, "home")).toMatchObject({
    sectionIds: expect.arrayContaining([introduction]),
    seo: { title: "Panadería Luz", description: expect.stringContaining("Descubre") },
  });
  // The owner's page keeps its place at the end and is equal in full, including its sections.
  expect(changed.pages.at(-1)).toEqual(own.pages.at(-1));
  expect(listMenu(changed)).toContain("Encargos");
});

// Compares the "about" page of an untouched store with that of an owner who wrote a story, under
// templates that do or don't show the story elsewhere.
test("what the owner wrote on a page stays there where the template has another place for nothing like it", () => {
  const listAbout = (document: PremiumBuilder) => getPremiumBuilderPage(document, "about").sectionIds;
  expect(listAbout(apply(newStore, "boutique"))).toContain("sitekit-about-story");
  const told = change(newStore, "textImage", { text: "Treinta años en la misma esquina." });
  // The owner's text section takes the place of the kit's story, so the page doesn't tell two
  // stories.
  const about = listAbout(apply(told, "boutique"));
  expect(about.slice(0, 3)).toEqual(["header", "textImage", "benefits"]);
  expect(about).not.toContain("sitekit-about-story");
  // This template shows the story on its first page.
  expect(listAbout(apply(told, "natural_belleza"))).toContain("sitekit-about-story");
  // A title written in the hero doesn't force that section onto the home page of this template.
  const covered = change(newStore, "hero", { title: "Pan de cada día" });
  expect(getPremiumBuilderPage(apply(covered, "vitrina_organizada"), "home").sectionIds).not.toContain("hero");
});

// Covers stores whose owner has written little or nothing, where texts must follow the template
// most recently applied.
test("a new store says what its template says, and nothing of the one before", () => {
  const described = normalizePremiumStoreConfig({
    brand: { name: "Luz del Sur", description: "Pan de masa madre en Chapinero." },
  });
  const readTexts = (document: PremiumBuilder, id: string) => document.sections[id]?.settings;
  const technical = apply(newStore, "tecnologia");
  // Index 2 has to be the entry for "tecnologia", so moving entries in the list changes what this
  // line compares with.
  expect(readTexts(technical, "hero")).toMatchObject(premiumStoreTemplates[2]?.sections.hero?.settings ?? {});
  expect(readTexts(technical, "benefits")).toMatchObject({
    items: [{ title: "Compatibilidad confirmada" }, {}, {}, {}],
  });
  expect(readTexts(technical, "faq")).toMatchObject({ title: "Antes de comprar", questions: [{ id: "compatible" }] });
  // A store holding these four items is treated like one whose owner wrote nothing there: the
  // template's benefits replace them, with the same result as on a new store.
  const former = [
    { title: "Compra segura", text: "Pedido directo con la tienda." },
    { title: "Productos reales", text: "Inventario conectado a Quorvi." },
    { title: "Atencion rapida", text: "Contacto por WhatsApp o formulario." },
    { title: "Tienda confiable", text: "Experiencia premium publicada." },
  ];
  expect(readTexts(apply(change(newStore, "benefits", { items: former }), "tecnologia"), "benefits")).toEqual(
    readTexts(technical, "benefits"),
  );
  // Applied on top of another template, not on the new store, so words left over from the first
  // one would show up here.
  const boutique = apply(technical, "boutique");
  expect(readTexts(boutique, "hero")).toMatchObject({ title: "Prendas para volver a ponerse" });
  // This template has no benefits of its own, so its page "Nosotros" shows those of every new store.
  expect(boutique.sections.benefits).toEqual(newStore.sections.benefits);
  expect(readTexts(boutique, "policies")).toMatchObject({
    title: "Politicas",
    text: expect.stringContaining("te queda"),
  });
  // The store's description fills the hero's subtitle and the kit's story, while the title and the
  // text beside the picture remain the template's.
  const presented = applyPremiumTemplate(normalizePremiumBuilder(null, described), "natural_belleza", described);
  expect(readTexts(presented, "hero")).toMatchObject({
    title: "Cuidado natural para todos los días",
    subtitle: "Pan de masa madre en Chapinero.",
  });
  expect(readTexts(presented, "textImage")).toMatchObject({ text: expect.stringContaining("veinte frascos") });
  expect(readTexts(presented, "sitekit-about-story")).toMatchObject({ text: "Pan de masa madre en Chapinero." });
});

// On the home page the store's name comes first; the other four pages put their own title before
// it.
test("search engines find the store by its name", () => {
  const { pages } = apply(newStore, "servicios");
  expect(pages.map(({ seo }) => seo.title)).toEqual([
    "Luz del Sur | Tienda online",
    "Productos | Luz del Sur",
    "Nuestra historia | Luz del Sur",
    "Contacto | Luz del Sur",
    "Politicas de compra | Luz del Sur",
  ]);
});

// Two templates in a row, with two changes by the owner in between: one renamed link and one added
// link.
test("another template takes the last one's links and words with it, and leaves the owner's", () => {
  const studio = apply(newStore, "estudio_agenda");
  expect(listMenu(studio)).toEqual(["Inicio", "Servicios", "El estudio", "Agendar", "Experiencia", "Preguntas"]);
  const [home, ...links] = studio.navigation.headerLinks;
  // Renames the link in the header alone; the footer column gets the studio's links under their
  // old labels, plus the owner's "Bodas".
  const named = updatePremiumBuilderNavigation(studio, {
    headerLinks: [home, ...links.map((link) => (link.id === "nosotros" ? { ...link, label: "Quiénes somos" } : link))],
    footerColumns: [
      { id: "enlaces", title: "Estudio", links: [...links, { id: "nav-9", label: "Bodas", targetPageId: "about" }] },
      ...studio.navigation.footerColumns.slice(1),
    ],
  });
  const boutique = apply(named, "boutique");
  // The renamed link keeps the owner's label although the template has its own link there, and the
  // studio's other links are gone.
  expect(listMenu(boutique)).toEqual(["Inicio", "Productos", "Quiénes somos", "Contacto"]);
  // An empty object matches whatever link stands there, but the lengths must agree: one column
  // with six links, the owner's at the end.
  expect(boutique.navigation.footerColumns).toMatchObject([
    { title: "La marca", links: [{}, { label: "Productos" }, {}, {}, { label: "Politicas" }, { label: "Bodas" }] },
  ]);
  expect(boutique.sections["sitekit-products-intro"]?.settings).toMatchObject({ title: "Piezas elegidas para durar" });
  // With just the title rewritten, the title stays and the eyebrow still changes to the new
  // template's, so ownership is judged for each field.
  const own = change(studio, "sitekit-products-intro", { title: "Cortes y color" });
  expect(apply(own, "boutique").sections["sitekit-products-intro"]?.settings).toMatchObject({
    title: "Cortes y color",
    eyebrow: "Coleccion completa",
  });
});

test("a full menu of the owner's own keeps every link", () => {
  // Eight links that no template knows. The comparison below is exact, so the template may neither
  // drop one nor append its own.
  const headerLinks = Array.from({ length: 8 }, (_, place) => ({ id: `own-${place}`, label: `Sede ${place}` }));
  const full = updatePremiumBuilderNavigation(newStore, { headerLinks });
  expect(listMenu(apply(full, "tecnologia"))).toEqual(headerLinks.map(({ label }) => label));
});

test("a kit's and a template's footer columns of one title are one", () => {
  // The expected first column holds links of both sources under one heading, and the remaining
  // titles show that no second column of that name is left.
  const [information, ...others] = apply(newStore, "vitrina_institucional").navigation.footerColumns;
  expect(information?.links.map(({ label }) => label)).toEqual([
    ...["Inicio", "Soluciones", "Empresa", "Contacto", "Politicas"],
    "Preguntas frecuentes",
  ]);
  expect(others.map(({ title }) => title)).toEqual(["Tienda"]);
});

test.each(premiumStoreTemplates)("the footer of $id has one word for each place", ({ id }) => {
  const links = apply(newStore, id).navigation.footerColumns.flatMap((column) => column.links);
  const words = new Set(links.map(({ label }) => label));
  // Page and section together make a place, so two sections of one page count as two. A second
  // word for a known place would make the words outnumber the places.
  const places = new Set(links.map(({ targetPageId, targetSectionId }) => `${targetPageId} ${targetSectionId}`));
  expect([...words]).toHaveLength(places.size);
});

// Follows the header and footer links of every template on a new store.
test("links open what they name", () => {
  for (const { id } of premiumStoreTemplates) {
    const changed = apply(newStore, id);
    const links = [
      ...changed.navigation.headerLinks,
      ...changed.navigation.footerColumns.flatMap((column) => column.links),
    ];
    for (const link of links) {
      const page = getPremiumBuilderPage(changed, link.targetPageId);
      // The section must stand on the very page that the link names; existing somewhere in the
      // document isn't enough.
      if (link.kind === "section") expect(page.sectionIds, `${id}: ${link.label}`).toContain(link.targetSectionId);
      // The bare shop path is right for "Inicio" alone. A link with another label that ends up
      // there has lost its target, and an "Inicio" that leads elsewhere fails as well.
      const leadsHome = buildPremiumNavigationHref(changed, link) === "/tienda";
      expect(leadsHome, `${id}: ${link.label}`).toBe(link.label === "Inicio");
    }
  }
});

test("a preview tells what changes, and changes nothing", () => {
  // Kept as text, so a change made deep inside the shared document would be noticed afterwards.
  const before = JSON.stringify(newStore);
  // The figures agree with each other: 9 sections, 2 added and 2 removed, give 9. The empty
  // objects accept whichever section stands there, but fix their number at nine.
  expect(previewPremiumTemplate(newStore, "boutique", config)).toMatchObject({
    current: { pageCount: 5, homeSectionCount: 9 },
    proposed: { pageCount: 5, homeSectionCount: 9 },
    addsToHome: 2,
    removesFromHome: 2,
    changedLooks: ["paleta", "tipografia", "botones", "tarjetas", "espaciado"],
    proposedSections: [{ label: "Encabezado", order: 1 }, { type: "hero" }, {}, {}, {}, {}, {}, {}, {}],
  });
  expect(JSON.stringify(newStore)).toBe(before);
  // For an unknown id the preview is null, while applying returns the very same document and not a
  // copy.
  expect(previewPremiumTemplate(newStore, "gone", config)).toBeNull();
  expect(apply(newStore, "gone")).toBe(newStore);
});
