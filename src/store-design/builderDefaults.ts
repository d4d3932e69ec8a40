import { toFields } from "../core/rules/cloudValues";
import { asArray, firstText, toText } from "../core/rules/text";
import type { PremiumSections } from "./builderPage";
import { normalizePremiumBuilderSection } from "./builderSection";

/** An online store that nobody has designed yet, from what the rest of the store says. */
const HOME_SECTIONS = ["hero", "benefits", "categories", "featuredProducts", "catalog", "contact"];

/** They have pages of their own. The first one has them where the store's own order names them. */
const SECTIONS_OF_OTHER_PAGES = ["textImage", "faq", "policies"];

const otherPages = [
  { id: "products", title: "Productos", slug: "productos", contents: ["categories", "catalog"] },
  { id: "about", title: "Nosotros", slug: "nosotros", contents: ["textImage", "benefits"] },
  { id: "contact-page", type: "contact", title: "Contacto", slug: "contacto", contents: ["contact", "faq"] },
  { id: "policies-page", type: "policies", title: "Politicas", slug: "politicas", contents: ["policies"] },
];

/** These come back when a document lacks them. */
export const isPremiumDefaultPage = (pageId: string): boolean =>
  pageId === "home" || otherPages.some(({ id }) => id === pageId);

const frame = (contents: readonly string[]) => ["header", ...contents, "footer"];

/** In the order of the store's first page, as far as it has one. */
function listHomeSections(config: object): string[] {
  const ids = [...HOME_SECTIONS, ...SECTIONS_OF_OTHER_PAGES];
  const chosen = asArray(toFields(toFields(config).sections).sectionOrder)
    .map(toText)
    .filter((id) => ids.includes(id));
  return [...chosen, ...HOME_SECTIONS.filter((id) => !chosen.includes(id))];
}

export function buildDefaultPremiumSections(config: object): PremiumSections {
  const home = listHomeSections(config);
  const enabled = asArray(toFields(toFields(config).sections).enabledSections).map(toText);
  const isShown = (id: string) =>
    (enabled.length > 0 ? enabled : home).includes(id) ||
    ["catalog", "benefits"].includes(id) ||
    (SECTIONS_OF_OTHER_PAGES.includes(id) && !home.includes(id));
  const contents = [...HOME_SECTIONS, ...SECTIONS_OF_OTHER_PAGES].map((id) => ({ type: id, visible: isShown(id) }));
  const sections = [
    { type: "header", label: "Encabezado", locked: true },
    ...contents,
    { type: "footer", label: "Footer", locked: true },
  ].map((section) => normalizePremiumBuilderSection(section, config));
  return Object.fromEntries(sections.map((section) => [section.id, section]));
}

/** Still to be read, with the sections that the store has. */
export function listDefaultPremiumPages(config: object, { name, storeName }: { name?: unknown; storeName?: unknown }) {
  const title = firstText(name, storeName, toFields(toFields(config).brand).name, "Inicio");
  const home = { id: "home", type: "home", title, sectionIds: frame(listHomeSections(config)) };
  const others = otherPages.map(({ contents, ...page }) => ({ type: page.id, ...page, sectionIds: frame(contents) }));
  return [home, ...others];
}
