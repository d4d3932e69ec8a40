import { toFields } from "../core/rules/cloudValues";
import { asArray, firstText, toText } from "../core/rules/text";
import type { PremiumSections } from "./builderPage";
import { normalizePremiumBuilderSection } from "./builderSection";

/** The sections on the first page of a store that nobody has designed yet. */
const HOME_SECTIONS = ["hero", "benefits", "categories", "featuredProducts", "catalog", "contact"];

/** These sections have pages of their own. They are also on the first page if the store's own order contains them. */
const SECTIONS_OF_OTHER_PAGES = ["textImage", "faq", "policies"];

const otherPages = [
  { id: "products", title: "Productos", slug: "productos", contents: ["categories", "catalog"] },
  { id: "about", title: "Nosotros", slug: "nosotros", contents: ["textImage", "benefits"] },
  { id: "contact-page", type: "contact", title: "Contacto", slug: "contacto", contents: ["contact", "faq"] },
  { id: "policies-page", type: "policies", title: "Politicas", slug: "politicas", contents: ["policies"] },
];

/** Returns true for the pages that every store has. They are restored when a document lacks them. */
export const isPremiumDefaultPage = (pageId: string): boolean =>
  pageId === "home" || otherPages.some(({ id }) => id === pageId);

const frame = (contents: readonly string[]) => ["header", ...contents, "footer"];

/** Lists the sections of the first page, in the store's own order if it has one. */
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

/** Returns pages that still have to be normalized, together with the sections that the store has. */
export function listDefaultPremiumPages(config: object, { name, storeName }: { name?: unknown; storeName?: unknown }) {
  const title = firstText(name, storeName, toFields(toFields(config).brand).name, "Inicio");
  const home = { id: "home", type: "home", title, sectionIds: frame(listHomeSections(config)) };
  const others = otherPages.map(({ contents, ...page }) => ({ type: page.id, ...page, sectionIds: frame(contents) }));
  return [home, ...others];
}
