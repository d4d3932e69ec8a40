/*
 * Offers groups of ready sections and adds them to the page that the owner is working on. A pack
 * holds only preset ids; the contents come from the section presets when a pack is looked up or
 * applied. Listing filters by page type, category and search text, and both the lookup and the
 * application go through that same listing, so a pack that isn't offered on the active page can't
 * be applied there either. The functions keep no state and return a new document, or the given one
 * when there is nothing to do.
 */
import { matchesSearchQuery } from "../../core/rules/search";
import type { PremiumBuilder } from "../builderDocument";
import type { PremiumPageType } from "../builderPage";
import type { PremiumBuilderSection } from "../builderSection";
import { getPremiumBuilderPage } from "../documentPages";
import { toPremiumId } from "../documentText";
import { changeActivePageSections } from "../editing/documentChanges";
import { createPremiumSectionFromPreset, findPremiumSectionPreset, suitsPage } from "./sectionPresets";

/** The purposes of packs. */
export const premiumSectionPackCategories = [
  { id: "inicio", label: "Inicio" },
  { id: "venta", label: "Venta" },
  { id: "marca", label: "Marca" },
  { id: "confianza", label: "Confianza" },
  { id: "contacto", label: "Contacto" },
] as const;

/** Ready sections that go well together, in their order on the page. */
export interface PremiumSectionPack {
  /**
   * Has to be unique, as the lookup takes the first pack with a matching id.
   */
  id: string;
  name: string;
  description: string;
  /**
   * Derived from the list of categories above, so a pack with a category that isn't there fails to
   * compile.
   */
  category: (typeof premiumSectionPackCategories)[number]["id"];
  /** The types of page for which the pack is offered. */
  pageTypes: readonly PremiumPageType[];
  /**
   * Refers to ids in premiumSectionPresets. The compiler doesn't check them, and an unknown one is
   * skipped without an error, so renaming a preset there would quietly shorten the pack.
   */
  sectionPresetIds: readonly string[];
}

/**
 * Every pack names its page types and none names "custom", which is why an owner's own page gets
 * an empty list. The home page is offered all five, in this order.
 */
export const premiumSectionPacks: readonly PremiumSectionPack[] = [
  {
    id: "home-premium-start",
    name: "Inicio premium completo",
    description: "Portada, confianza y productos para construir una home comercial rapido.",
    category: "inicio",
    pageTypes: ["home"],
    sectionPresetIds: ["hero-editorial-trust", "benefits-premium-trust", "products-curated-grid"],
  },
  {
    id: "sales-conversion-stack",
    name: "Venta y conversion",
    description: "Productos, FAQ y politicas para resolver dudas antes del pedido.",
    category: "venta",
    pageTypes: ["home", "products"],
    sectionPresetIds: ["products-curated-grid", "faq-shopping-safe", "policies-commerce-clear"],
  },
  {
    id: "brand-story-stack",
    name: "Historia de marca",
    description: "Texto, imagen y galeria para elevar percepcion sin tocar inventario.",
    category: "marca",
    pageTypes: ["home", "about"],
    sectionPresetIds: ["story-text-image", "gallery-brand-mood", "benefits-premium-trust"],
  },
  {
    id: "trust-policy-stack",
    name: "Confianza y politicas",
    description: "Beneficios, FAQ y politicas claras para reducir friccion.",
    category: "confianza",
    pageTypes: ["home", "products", "policies"],
    sectionPresetIds: ["benefits-premium-trust", "faq-shopping-safe", "policies-commerce-clear"],
  },
  {
    id: "contact-lead-stack",
    name: "Contacto y captura",
    description: "Contacto directo y formulario seguro para conversaciones comerciales.",
    category: "contacto",
    pageTypes: ["home", "contact"],
    sectionPresetIds: ["contact-whatsapp-clear", "newsletter-lead-safe", "faq-shopping-safe"],
  },
];

interface PackFilter {
  /** By default the page that the owner is working on. */
  pageId?: string;
  /**
   * Compared exactly with the category's id, not its label. Undefined or empty text lets all
   * categories through.
   */
  category?: string;
  query?: string;
}

/**
 * Lists the packs for one page. The filters add up: on the home page, the category "venta" leaves
 * only "sales-conversion-stack". Each result drops pageTypes and gets the type of the page asked
 * for instead, with a sectionCount that counts the preset ids.
 */
export function listPremiumSectionPacks(document: PremiumBuilder, { pageId, category, query }: PackFilter = {}) {
  const { type: pageType } = getPremiumBuilderPage(document, pageId);
  // Only the pack's own page types decide here. Those of its presets aren't looked at.
  return premiumSectionPacks
    .filter(({ pageTypes }) => suitsPage(pageTypes, pageType))
    .filter((pack) => !category || pack.category === category)
    .filter((pack) => matchesSearchQuery([pack.name, pack.description, pack.category], query))
    .map(({ pageTypes, ...pack }) => ({ ...pack, pageType, sectionCount: pack.sectionPresetIds.length }));
}

/** Returns a pack with the sections that it would add to the active page. Undefined when it isn't offered there. */
export function getPremiumSectionPack(document: PremiumBuilder, packId: string) {
  const id = toPremiumId(packId, "");
  // Searching the filtered list instead of all packs is what limits the result to the active page.
  // Without a page id, the listing takes that page.
  const pack = listPremiumSectionPacks(document).find((offered) => offered.id === id);
  // An unknown preset gives an empty array, which flatMap removes. When no pack was found, the
  // whole chain gives undefined.
  const sections = pack?.sectionPresetIds.flatMap((presetId) => findPremiumSectionPreset(presetId) ?? []);
  // An empty list of sections still counts as true, so a pack is returned even if none of its
  // presets were found.
  return pack && sections && { ...pack, sections };
}

/** Adds the sections of a pack before the footer of the active page. They are new ones each time. */
export function applyPremiumSectionPack(document: PremiumBuilder, packId: string): PremiumBuilder {
  const pack = getPremiumSectionPack(document, packId);
  // Returns the same object, not a copy, so a caller can tell by identity that nothing changed.
  if (!pack) return document;
  // A copy of the record, so that the sections added below don't end up in the document that was
  // passed in.
  const sections: Record<string, PremiumBuilderSection> = { ...document.sections };
  const added = pack.sectionPresetIds.flatMap((presetId) => {
    const section = createPremiumSectionFromPreset(presetId, sections);
    if (!section) return [];
    // Has to happen before the next preset is handled, so that its section is created with
    // knowledge of the ids already taken in this run. Otherwise two presets of the same type could
    // get the same id.
    sections[section.id] = section;
    return section.id;
  });
  // The page's new order and the enlarged record are handed over together, so the page doesn't
  // refer to sections that the record lacks.
  return changeActivePageSections(document, insertBeforeFooter(document, added), sections);
}

function insertBeforeFooter(document: PremiumBuilder, added: readonly string[]): string[] {
  const { sectionIds } = getPremiumBuilderPage(document);
  // Looks for the section with the id "footer", and takes the last one if there are several.
  const footer = sectionIds.lastIndexOf("footer");
  // With "header", "hero" and "footer" the footer is at 2, so the new ids go in at 2 and the
  // footer moves to the end. Without a footer the result is -1, which toSpliced would read as the
  // place before the last section, so the length is used to append. The page's own array stays as
  // it was.
  return sectionIds.toSpliced(footer < 0 ? sectionIds.length : footer, 0, ...added);
}
