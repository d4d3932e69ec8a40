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

/** What an owner does with the pages of the online store. What can't be done leaves the document as it is. */
export type PremiumPageChanges = Partial<Omit<PremiumBuilderPage, "seo">> & {
  seo?: Partial<PremiumBuilderPage["seo"]>;
};

export function setPremiumBuilderActivePage(document: PremiumBuilder, pageId: unknown): PremiumBuilder {
  const activePageId = toPremiumId(pageId, "home");
  return document.pages.some(({ id }) => id === activePageId) ? { ...document, activePageId } : document;
}

/** Two pages may get the same address by it: the table of addresses says so before they are published. */
export function updatePremiumBuilderPage(
  document: PremiumBuilder,
  pageId: string | undefined,
  changes: PremiumPageChanges,
): PremiumBuilder {
  const changedId = toPremiumId(pageId || document.activePageId, "home");
  const pages = document.pages.map((page) => {
    if (page.id !== changedId) return page;
    const changed = { ...page, ...changes, seo: { ...page.seo, ...changes.seo } };
    return normalizePremiumBuilderPage(changed, page, document.sections);
  });
  // The page may have another name now, or be of another kind.
  return normalizePremiumBuilder(changePremiumBuilder(document, { pages }));
}

export function createPremiumBuilderPage(
  document: PremiumBuilder,
  options: { title?: string; id?: string; slug?: string } = {},
): PremiumBuilder {
  if (document.pages.length >= MAX_PAGES) return document;
  const title = cleanPremiumText(options.title, 90) || "Nueva pagina";
  const id = makeUniquePremiumId(options.id || title, listPageIds(document), "pagina");
  const introduction = createPremiumSection("text", document.sections, {
    label: `Introduccion ${title}`,
    settings: {
      title,
      text: "Muy pronto te contamos más. Mientras tanto, escríbenos y resolvemos tus preguntas.",
      alignment: "center",
    },
  });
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

/** A full menu stays as it is. */
function addHeaderLink(navigation: PremiumBuilder["navigation"], { id, title }: PremiumBuilderPage) {
  if (navigation.headerLinks.length >= MAX_HEADER_LINKS) return navigation;
  const known = new Set(navigation.headerLinks.map((link) => link.id));
  const link = { id: makeUniquePremiumId(`nav-${id}`, known), label: title, kind: "page", targetPageId: id };
  return normalizePremiumBuilderNavigation(
    { ...navigation, headerLinks: [...navigation.headerLinks, link] },
    navigation,
  );
}

/** The copy shares what every page has, and gets the rest as sections of its own. */
export function duplicatePremiumBuilderPage(document: PremiumBuilder, pageId?: string): PremiumBuilder {
  if (document.pages.length >= MAX_PAGES) return document;
  const source = getPremiumBuilderPage(document, pageId);
  const id = makeUniquePremiumId(`${source.id}-copy`, listPageIds(document), "page-copy");
  const { sections, sectionIds } = copySections(document, source, id);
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
  return changePremiumBuilder(document, { sections, pages: [...document.pages, page], activePageId: id });
}

/** Those that every store has can be hidden. */
export const isPremiumPageRemovable = ({ id, locked }: PremiumBuilderPage): boolean =>
  !locked && !isPremiumDefaultPage(id);

/** What only this page has goes with it, and so do the words of the menus that led there. */
export function removePremiumBuilderPage(document: PremiumBuilder, pageId: string): PremiumBuilder {
  const removed = document.pages.find(({ id }) => id === pageId);
  if (!removed || !isPremiumPageRemovable(removed)) return document;
  const pages = document.pages.filter((page) => page !== removed);
  const kept = getListedSectionIds(pages);
  const sections = Object.entries(document.sections).filter(([id]) => kept.has(id) || !removed.sectionIds.includes(id));
  const navigation = keepPremiumLinks(document.navigation, ({ targetPageId }) => targetPageId !== pageId);
  return changePremiumBuilder(document, {
    pages,
    sections: Object.fromEntries(sections),
    navigation: normalizePremiumBuilderNavigation(navigation),
    activePageId: document.activePageId === pageId ? "home" : document.activePageId,
  });
}

function copySections(document: PremiumBuilder, page: PremiumBuilderPage, pageId: string) {
  const sections: Record<string, PremiumBuilderSection> = { ...document.sections };
  const copies = new Map<string, string>();
  for (const section of page.sectionIds.flatMap((id) => findPremiumSection(document, id) ?? [])) {
    if (copies.has(section.id) || isShared(section)) continue;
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
  return { sections, sectionIds: page.sectionIds.map((id) => copies.get(id) ?? id) };
}

const isShared = ({ id, locked }: PremiumBuilderSection) => locked || CORE_SECTIONS.includes(id);

const listPageIds = ({ pages }: PremiumBuilder) => new Set(pages.map(({ id }) => id));

/** As addresses carry them: of two long ones that differ at their end, only one could be opened. */
const listSlugs = ({ pages }: PremiumBuilder) => new Set(pages.map(getPremiumPageSegment));
