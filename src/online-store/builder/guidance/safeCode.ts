/*
 * Builds a read-only description of a design: a fixed set of permissions, the advisory snippets
 * and an outline of the builder. The builder and the selected id shape only the outline, because
 * the permissions are constants that no setting can switch. The outline starts from the active
 * page and copies chosen fields out of pages and sections, which leaves section settings, such as
 * the owner's code and links, out of the result.
 */
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumBuilderPage } from "../../../store-design/builderPage";
import { getPremiumSectionLabel, type PremiumBuilderSection } from "../../../store-design/builderSection";
import { premiumBreakpoints } from "../../../store-design/designSystem/recipes";
import {
  findPremiumSection,
  getPremiumBuilderPage,
  listPremiumPageSections,
} from "../../../store-design/documentPages";
import { premiumSafeCodeRecipes } from "./advisoryTables";

export type PremiumSafeCodeSummary = ReturnType<typeof buildPremiumSafeCodeSummary>;

/**
 * Describes what the owner's own code may do, and the structure of the pages that it may know. Products and personal
 * data aren't included.
 */
export function buildPremiumSafeCodeSummary(builder: PremiumBuilder, selectedId = "") {
  // Each recipe is copied first and then gets executable and copyable set to false, so a recipe
  // can't turn either of them on.
  return {
    mode: "read_only_safe_snippets",
    status: "safe_read_only",
    arbitraryJavaScriptAllowed: false,
    arbitraryCssAllowed: false,
    customHtmlAllowed: false,
    externalScriptsAllowed: false,
    executableSnippetsAllowed: false,
    sandboxedWidgetCodeAllowed: true,
    productsIncluded: false,
    privateDataIncluded: false,
    snippets: premiumSafeCodeRecipes.map((recipe) => ({ ...recipe, executable: false, copyable: false })),
    structure: describeStructure(builder, selectedId),
    restrictions: [
      "Codigo solo en sandbox aislado",
      "Sin acceso a cookies o sesiones",
      "Sin acceso a inventario o datos privados",
      "Sin red, formularios o scripts externos",
      "Sin CSS global sobre la tienda",
    ],
  };
}

const MAX_COLORS = 8;

/**
 * The selection becomes null when the lookup finds no section. Of the palette only the names of
 * the first colours are told, and both fonts come from the theme's single typography.
 */
function describeStructure(builder: PremiumBuilder, selectedId: string) {
  const { builderVersion, navigation, theme, deviceMode } = builder;
  const page = getPremiumBuilderPage(builder);
  const selected = findPremiumSection(builder, selectedId || page.id);
  return {
    builderVersion,
    activePage: describePage(page),
    selected: selected ? describeSection(selected) : null,
    pages: builder.pages.map((other) => ({ ...describePage(other), visible: other.visible })),
    navigation: navigation.headerLinks.map(({ label, targetPageId }) => ({
      label: label.trim(),
      pageId: targetPageId,
      type: "internal",
    })),
    sections: listPremiumPageSections(builder, page.id).map(describeSection),
    theme: {
      paletteKeys: Object.keys(theme.palette).slice(0, MAX_COLORS),
      headingFont: theme.typography,
      bodyFont: theme.typography,
    },
    responsive: { activeDevice: deviceMode, breakpoints: premiumBreakpoints },
  };
}

/**
 * The count covers every section id of the page, whether or not that section is visible.
 */
const describePage = ({ id, title, slug, type, sectionIds }: PremiumBuilderPage) => ({
  id,
  title: title.trim(),
  slug,
  type,
  sectionCount: sectionIds.length,
});

/**
 * Picks fields by name instead of spreading the section, so a field that sections gain later stays
 * out of the summary until it is listed here.
 */
function describeSection(section: PremiumBuilderSection) {
  const { id, type, visible, locked } = section;
  return { id, type, label: getPremiumSectionLabel(section).trim(), visible, locked };
}
