import type { Fields } from "../../../core/rules/cloudValues";
import { firstText } from "../../../core/rules/text";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../../store-design/builderDocument";
import { normalizePremiumBuilderNavigation } from "../../../store-design/builderNavigation";
import {
  CORE_SECTIONS,
  normalizePremiumBuilderPage,
  type PremiumBuilderPage,
  type PremiumSections,
} from "../../../store-design/builderPage";
import { normalizePremiumBuilderSection } from "../../../store-design/builderSection";
import { normalizePremiumBuilderTheme } from "../../../store-design/builderTheme";
import { changePremiumBuilder } from "../../../store-design/editing/documentChanges";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { forgetTemplateContent, keepPremiumSectionContent } from "./keepSectionContent";
import { mergeTemplateNavigation } from "./mergeNavigation";
import { describeSiteKitPages, describeSiteKitPolicies, listSiteKitSections } from "./siteKitContents";
import { findPremiumTemplate, type PremiumTemplate } from "./storeTemplates";

/**
 * Gives the whole store another look and order. What its owner wrote, the pictures they chose and their own sections, pages
 * and links stay. An id that no template has leaves the document as it is.
 */
export function applyPremiumTemplate(
  document: PremiumBuilder,
  templateId: string,
  config: PremiumStoreConfig,
  store: Fields = {},
): PremiumBuilder {
  const chosen = findPremiumTemplate(templateId);
  if (!chosen) return document;
  const { template, kit } = chosen;
  const sections = composeSections(document.sections, chosen, config);
  const storeName = firstText(config.brand.name, store.name, store.storeName);
  const changed = changePremiumBuilder(document, {
    activePageId: "home",
    theme: normalizePremiumBuilderTheme({ ...document.theme, ...template.theme, ...kit.theme }),
    navigation: normalizePremiumBuilderNavigation(mergeTemplateNavigation(chosen, document.navigation)),
    pages: composePages(document.pages, chosen, sections, storeName),
    sections,
  });
  return normalizePremiumBuilder(changed, config, store);
}

/** Those that the template doesn't name stay, for other pages and later templates. */
function composeSections(
  current: PremiumSections,
  { template, kit }: PremiumTemplate,
  config: PremiumStoreConfig,
): PremiumSections {
  const { header, footer, limits, theme } = kit;
  const { cardStyle } = theme;
  const shown = Object.entries(template.sections).map(([type, section]) => ({ ...section, id: type, type }));
  const earlier: PremiumSections = Object.fromEntries(
    Object.entries(current).map(([id, section]) => [id, forgetTemplateContent(section, config.brand)]),
  );
  const composed = { ...earlier };
  const lay = ({ id, settings, ...section }: { id: string; settings: object; [member: string]: unknown }) => {
    const before = composed[id];
    composed[id] = keepPremiumSectionContent(
      normalizePremiumBuilderSection(
        { ...before, ...section, id, settings: { ...before?.settings, ...settings } },
        config,
      ),
      earlier[id],
      config.brand,
    );
  };
  for (const section of [...shown, ...listSiteKitSections(kit)]) lay({ ...section, visible: true });
  lay(describeSiteKitPolicies(kit));
  lay({ id: "header", settings: header });
  lay({ id: "footer", settings: footer });
  lay({ id: "catalog", locked: true, settings: { source: "all", cardStyle, limit: limits.catalog } });
  if (composed.featuredProducts) {
    lay({ id: "featuredProducts", settings: { cardStyle, limit: limits.featuredProducts } });
  }
  return composed;
}

function composePages(
  pages: readonly PremiumBuilderPage[],
  { template, kit }: PremiumTemplate,
  sections: PremiumSections,
  storeName: string,
): PremiumBuilderPage[] {
  const contents: Record<string, readonly string[]> = { home: Object.keys(template.sections), ...kit.contents };
  const texts: Record<string, PremiumBuilderPage["seo"]> = describeSiteKitPages(storeName);
  return pages.map((page) => {
    const listed = contents[page.id];
    if (!listed) return page;
    const own = page.sectionIds.filter((id) => isOwnSection(id));
    const seo = {
      title: page.seo.title || texts[page.id]?.title,
      description: page.seo.description || texts[page.id]?.description,
    };
    const sectionIds = ["header", ...listed, ...own, "footer"];
    return normalizePremiumBuilderPage({ ...page, sectionIds, seo }, page, sections);
  });
}

/** Every store can have these, and a template says on which pages they stand. */
const USUAL_SECTIONS = [
  ...CORE_SECTIONS,
  ...["announcement", "hero", "benefits", "categories", "featuredProducts", "gallery", "textImage", "testimonials"],
  ...["faq", "contact", "policies", "newsletter"],
];

const isOwnSection = (id: string) => !USUAL_SECTIONS.includes(id) && !id.startsWith("sitekit-");
