/*
 * Turns a store document into one dressed by a chosen template and its kit. The sections are
 * composed first, because the page order is built from them and looks up their type and
 * visibility. Theme, navigation and pages then go into one change, and the result is normalized
 * once more against the config and store. While composing, one working map is updated section by
 * section, next to a separate map of the earlier sections from which the owner's contents are
 * kept.
 */
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { firstText } from "../../../core/rules/text";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../../store-design/builderDocument";
import { normalizePremiumBuilderNavigation } from "../../../store-design/builderNavigation";
import type { PremiumSections } from "../../../store-design/builderPage";
import { normalizePremiumBuilderSection } from "../../../store-design/builderSection";
import { normalizePremiumBuilderTheme } from "../../../store-design/builderTheme";
import { changePremiumBuilder } from "../../../store-design/editing/documentChanges";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { composeTemplatePages } from "./composePages";
import { forgetTemplateContent, keepPremiumSectionContent } from "./keepSectionContent";
import { mergeTemplateNavigation } from "./mergeNavigation";
import { describeSiteKitPolicies, listSiteKitSections } from "./siteKitContents";
import { findPremiumTemplate, type PremiumTemplate } from "./storeTemplates";

/**
 * Gives the whole store another look and another order. The owner's texts and pictures stay, and so do their own
 * sections, pages and links. An unknown id leaves the document unchanged.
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
  // For the theme, the spreads are shallow and the last one wins: a palette in the kit's theme
  // replaces the template's whole palette, and a key that neither gives, such as shadowStyle,
  // keeps the document's value.
  const changed = changePremiumBuilder(document, {
    activePageId: "home",
    theme: normalizePremiumBuilderTheme({ ...document.theme, ...template.theme, ...kit.theme }),
    navigation: normalizePremiumBuilderNavigation(mergeTemplateNavigation(chosen, document.navigation)),
    pages: composeTemplatePages(document.pages, chosen, sections, { config, storeName }),
    sections,
  });
  return normalizePremiumBuilder(changed, config, store);
}

/** Adds the template's sections. Others stay in the document, for other pages and later templates. */
function composeSections(
  current: PremiumSections,
  { template, kit }: PremiumTemplate,
  config: PremiumStoreConfig,
): PremiumSections {
  const { header, footer, limits, theme } = kit;
  const { cardStyle } = theme;
  const shown = Object.entries(template.sections).map(([type, section]) => ({ ...section, id: type, type }));
  const earlier: PremiumSections = Object.fromEntries(
    Object.entries(current).map(([id, section]) => [id, forgetTemplateContent(section, config)]),
  );
  const composed = { ...earlier };
  // Later calls build on earlier ones, since before is read from the working map: featuredProducts
  // can first get the template's title and source, then cardStyle and limit on top. The contents
  // to keep come from earlier instead, so texts laid by a previous call don't pass for the
  // owner's.
  const lay = ({ id, settings, ...section }: { id: string; settings: object; [member: string]: unknown }) => {
    const before = composed[id];
    composed[id] = keepPremiumSectionContent(
      normalizePremiumBuilderSection(
        { ...before, ...section, id, settings: { ...before?.settings, ...settings } },
        config,
      ),
      earlier[id],
      config,
    );
  };
  for (const section of [...shown, ...listSiteKitSections(kit, config.brand.description)])
    lay({ ...section, visible: true });
  lay(describeSiteKitPolicies(kit));
  lay({ id: "header", settings: header });
  lay({ id: "footer", settings: footer });
  // The catalog gets no limit, since that would hide products from buyers. The rest is loaded with a press.
  const pages = { paginationMode: "load-more", pageSize: limits.catalog };
  // Settings merge only one level deep, so collectionConfig has to be merged here or its other
  // keys would be lost. With limits.catalog at 12, a stored pageSize of 48 becomes 12.
  const collectionConfig = { ...toFields(toFields(composed.catalog?.settings).collectionConfig), ...pages };
  lay({ id: "catalog", locked: true, settings: { source: "all", cardStyle, limit: 0, collectionConfig } });
  if (composed.featuredProducts) {
    lay({ id: "featuredProducts", settings: { cardStyle, limit: limits.featuredProducts } });
  }
  return composed;
}
