/*
 * Creates, changes, copies and removes the pages of a store document, together with the sections
 * and menu links that belong to them. Each operation builds new page and section collections,
 * normalizes what it has composed and hands the result to changePremiumBuilder, which marks the
 * document as a draft. Only choosing the active page skips that step. New ids and slugs are picked
 * against those already in the document, so sections have to be in the map before a page that
 * lists them is normalized.
 */
import { isPremiumDefaultPage } from "../builderDefaults";
import { MAX_PAGES, normalizePremiumBuilder, type PremiumBuilder } from "../builderDocument";
import { keepPremiumLinks, MAX_HEADER_LINKS, normalizePremiumBuilderNavigation } from "../builderNavigation";
import { CORE_SECTIONS, normalizePremiumBuilderPage, type PremiumBuilderPage } from "../builderPage";
import { getPremiumSectionLabel, normalizePremiumBuilderSection, type PremiumBuilderSection } from "../builderSection";
import { findPremiumSection, getPremiumBuilderPage } from "../documentPages";
import {
  cleanPremiumText,
  clonePremiumJson,
  makeUniquePremiumId,
  makeUniquePremiumSlug,
  toPremiumId,
} from "../documentText";
import { getPremiumPageSegment } from "../storeRoute";
import { addCopyMark, changePremiumBuilder, createPremiumSection } from "./documentChanges";
import { getListedSectionIds } from "./sections";

/*
 * The operations on the pages of an online store. One that isn't possible returns the document unchanged.
 */

export type PremiumPageChanges = Partial<Omit<PremiumBuilderPage, "seo">> & {
  /**
   * May be given in part, as updatePremiumBuilderPage merges it with the values that the page
   * already has.
   */
  seo?: Partial<PremiumBuilderPage["seo"]>;
};

/**
 * Chooses the page to work on. This isn't a change of the design, so the publish state stays as it
 * is and a published document doesn't become a draft.
 */
export function setPremiumBuilderActivePage(document: PremiumBuilder, pageId: unknown): PremiumBuilder {
  const activePageId = toPremiumId(pageId, "home");
  return document.pages.some(({ id }) => id === activePageId) ? { ...document, activePageId } : document;
}

/** Changes a page. This may give two pages the same address, which is reported before they are published. */
export function updatePremiumBuilderPage(
  document: PremiumBuilder,
  pageId: string | undefined,
  changes: PremiumPageChanges,
): PremiumBuilder {
  const changedId = toPremiumId(pageId || document.activePageId, "home");
  const pages = document.pages.map((page) => {
    if (page.id !== changedId) return page;
    // The search texts are merged on their own. With the outer spread alone, a change of just the
    // title would lose the description.
    const changed = { ...page, ...changes, seo: { ...page.seo, ...changes.seo } };
    return normalizePremiumBuilderPage(changed, page, document.sections);
  });
  // Normalized again, since the page may now have another id or another type.
  return normalizePremiumBuilder(changePremiumBuilder(document, { pages }));
}

/**
 * Adds a page with a header, an introduction and a footer, makes it the active one and links it in
 * the menu. The document is returned as it is once it has MAX_PAGES pages.
 */
export function createPremiumBuilderPage(
  document: PremiumBuilder,
  options: { title?: string; id?: string; slug?: string } = {},
): PremiumBuilder {
  if (document.pages.length >= MAX_PAGES) return document;
  const title = cleanPremiumText(options.title, 90) || "Nueva pagina";
  // An id that is taken gets a number: a second page "Bodas" becomes "Bodas-2".
  const id = makeUniquePremiumId(options.id || title, listPageIds(document), "pagina");
  const introduction = createPremiumSection("text", document.sections, {
    label: `Introduccion ${title}`,
    settings: {
      title,
      text: "Muy pronto te contamos más. Mientras tanto, escríbenos y resolvemos tus preguntas.",
      alignment: "center",
    },
  });
  // The page is normalized against this map, so the introduction has to be in it already.
  const sections = { ...document.sections, [introduction.id]: introduction };
  const page = normalizePremiumBuilderPage(
    {
      id,
      type: "custom",
      title,
      slug: makeUniquePremiumSlug(options.slug || title, listSlugs(document)),
      sectionIds: ["header", introduction.id, "footer"],
      seo: { title, description: "" },
    },
    {},
    sections,
  );
  const navigation = addHeaderLink(document.navigation, page);
  return changePremiumBuilder(document, { sections, pages: [...document.pages, page], activePageId: id, navigation });
}

/** Adds a link to the page, unless the menu is full. */
function addHeaderLink(navigation: PremiumBuilder["navigation"], { id, title }: PremiumBuilderPage) {
  // The page is still created when the menu is full; it just has no link there.
  if (navigation.headerLinks.length >= MAX_HEADER_LINKS) return navigation;
  const known = new Set(navigation.headerLinks.map((link) => link.id));
  // The link has an id of its own, which has to be free among the links, not among the pages.
  const link = { id: makeUniquePremiumId(`nav-${id}`, known), label: title, kind: "page", targetPageId: id };
  return normalizePremiumBuilderNavigation(
    { ...navigation, headerLinks: [...navigation.headerLinks, link] },
    navigation,
  );
}

/** Copies a page. The sections that every page has are shared, and the others are copied. */
export function duplicatePremiumBuilderPage(document: PremiumBuilder, pageId?: string): PremiumBuilder {
  if (document.pages.length >= MAX_PAGES) return document;
  const source = getPremiumBuilderPage(document, pageId);
  // Copies of "home" are called "home-copy", then "home-copy-2". With an id of 80 characters, the
  // ending is cut off again, which gives the original's id; as that is taken, the copy ends in
  // "-2" instead.
  const id = makeUniquePremiumId(`${source.id}-copy`, listPageIds(document), "page-copy");
  const { sections, sectionIds } = copySections(document, source, id);
  // The values of the source come first, and those that must differ override them. The home page
  // has no slug, so its copy takes one from the title: "Luna" leads to "luna-copia". Titles are
  // cut to 84 characters to leave room for the 6 of the mark.
  const page = normalizePremiumBuilderPage(
    {
      ...source,
      id,
      type: source.type === "home" ? "custom" : source.type,
      title: addCopyMark(source.title || "Pagina", 90),
      slug: makeUniquePremiumSlug(`${source.slug || source.title || id}-copia`, listSlugs(document)),
      visible: true,
      locked: false,
      sectionIds,
      seo: { ...source.seo, title: addCopyMark(source.seo.title || source.title || "Pagina", 140) },
    },
    {},
    sections,
  );
  // The menu isn't touched, so a copied page has no link until the owner adds one.
  return changePremiumBuilder(document, { sections, pages: [...document.pages, page], activePageId: id });
}

/** Pages that every store has can't be removed, only hidden. */
export const isPremiumPageRemovable = ({ id, locked }: PremiumBuilderPage): boolean =>
  !locked && !isPremiumDefaultPage(id);

/** Removes a page, together with the sections that only it has and the links to it. */
export function removePremiumBuilderPage(document: PremiumBuilder, pageId: string): PremiumBuilder {
  // Compares the id exactly. Falling back to the active or the first page, as
  // getPremiumBuilderPage does, could remove a page that nobody named.
  const removed = document.pages.find(({ id }) => id === pageId);
  if (!removed || !isPremiumPageRemovable(removed)) return document;
  const pages = document.pages.filter((page) => page !== removed);
  const kept = getListedSectionIds(pages);
  // A section goes only if the removed page lists it and no remaining page does. One that no page
  // listed before stays in the document.
  const sections = Object.entries(document.sections).filter(([id]) => kept.has(id) || !removed.sectionIds.includes(id));
  const navigation = keepPremiumLinks(document.navigation, ({ targetPageId }) => targetPageId !== pageId);
  return changePremiumBuilder(document, {
    pages,
    sections: Object.fromEntries(sections),
    navigation: normalizePremiumBuilderNavigation(navigation),
    activePageId: document.activePageId === pageId ? "home" : document.activePageId,
  });
}

/**
 * Copies the sections that belong to the page alone and returns the whole map along with the
 * page's new list of ids. The given document keeps its own map.
 */
function copySections(document: PremiumBuilder, page: PremiumBuilderPage, pageId: string) {
  const sections: Record<string, PremiumBuilderSection> = { ...document.sections };
  const copies = new Map<string, string>();
  for (const section of page.sectionIds.flatMap((id) => findPremiumSection(document, id) ?? [])) {
    // A section that is listed twice is copied once, and both places then lead to that copy.
    if (copies.has(section.id) || isShared(section)) continue;
    // The ids are read from the growing map, so a copy can't take the id of one made earlier in
    // this loop.
    const id = makeUniquePremiumId(`${section.id}-${pageId}`, new Set(Object.keys(sections)), section.id);
    copies.set(section.id, id);
    sections[id] = normalizePremiumBuilderSection({
      ...section,
      id,
      label: addCopyMark(getPremiumSectionLabel(section), 80),
      locked: false,
      settings: clonePremiumJson(section.settings),
    });
  }
  // Ids without a copy stay as they are, which keeps the shared sections shared.
  return { sections, sectionIds: page.sectionIds.map((id) => copies.get(id) ?? id) };
}

/**
 * Locked sections and those in CORE_SECTIONS are used by several pages at once, so copying a page
 * must not multiply them.
 */
const isShared = ({ id, locked }: PremiumBuilderSection) => locked || CORE_SECTIONS.includes(id);

const listPageIds = ({ pages }: PremiumBuilder) => new Set(pages.map(({ id }) => id));

/**
 * Lists the names of the pages as addresses contain them. Long names are shortened there, so two that only differ at
 * their end would lead to the same page.
 */
const listSlugs = ({ pages }: PremiumBuilder) => new Set(pages.map(getPremiumPageSegment));
