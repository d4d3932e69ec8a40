import type { PremiumBuilder } from "../../../store-design/builderDocument";
import {
  findPremiumSection,
  getPremiumBuilderPage,
  listPremiumPageSections,
} from "../../../store-design/documentPages";
import { buildPremiumAiReadiness } from "./aiReadiness";
import { listPendingChecks } from "./auditScales";
import {
  countLetters,
  countPublicProducts,
  type DesignedStore,
  isOverfull,
  MAX_HOME_SECTIONS,
  type SitePlace,
} from "./designedSite";
import { buildPremiumPublishReview, type PremiumPublishWarning } from "./publishReview";
import type { PremiumQualityCategory, PremiumQualityItem } from "./qualityAudit";

/** Where the designer shows what is to be mended. */
export interface PremiumGuidancePlace {
  panelId: "design" | "seo" | "layers" | "content";
  /** Becomes the page at hand; empty where that doesn't matter. */
  pageId: string;
  /** A section, "seo" for a page's search texts, or empty. */
  targetId: string;
}

export interface PremiumAssistantSuggestion extends PremiumGuidancePlace {
  id: string;
  title: string;
  detail: string;
  category: string;
  priority: "high" | "medium" | "low";
  actionLabel: string;
}

export type PremiumAssistantReport = ReturnType<typeof buildPremiumAssistantReport>;

const MAX_SUGGESTIONS = 6;
const WEIGHTS = { high: 3, medium: 2, low: 1 };

/** What to do next, each with the place where it is done. */
export function buildPremiumAssistantReport(
  designed: Pick<DesignedStore, "builder" | "draft" | "catalog">,
  selectedId = "",
) {
  const { builder, catalog } = designed;
  const review = buildPremiumPublishReview(designed);
  const suggestions = [
    ...review.warnings.filter(({ severity }) => severity === "blocking").map(suggestPublication),
    ...(countPublicProducts(catalog) > 0 ? [] : [missingProducts]),
    ...listPendingChecks(review.quality.items).map(suggestQuality),
    ...listPremiumSelectionSuggestions(builder, selectedId),
  ]
    .sort((one, other) => WEIGHTS[other.priority] - WEIGHTS[one.priority])
    .slice(0, MAX_SUGGESTIONS);
  const [first] = suggestions;
  return {
    mode: "local_checklist",
    title: first ? "Siguiente mejora recomendada" : "La tienda va bien encaminada",
    summary:
      first?.title ?? "No hay bloqueos locales destacados. Revisa preview responsive y publica con la revision final.",
    score: review.quality.score,
    canPublish: review.canPublish,
    suggestionCount: suggestions.length,
    suggestions,
    aiReadiness: buildPremiumAiReadiness(builder),
  };
}

const suggestPublication = ({ id, label, place }: PremiumPublishWarning): PremiumAssistantSuggestion => ({
  id: `publish:${id}`,
  title: label,
  detail: "Este punto bloquea la publicacion. Revisa la configuracion antes de confirmar.",
  category: "publicacion",
  priority: "high",
  panelId: "content",
  pageId: place.pageId,
  targetId: "",
  actionLabel: "Revisar flujo",
});

const missingProducts: PremiumAssistantSuggestion = {
  id: "catalog-products-empty",
  title: "Conecta productos visibles antes de vender",
  detail:
    "El builder no duplica inventario: necesita productos activos del catalogo Quorvi para mostrar una tienda real.",
  category: "venta",
  priority: "high",
  panelId: "content",
  pageId: "",
  targetId: "",
  actionLabel: "Abrir contenido",
};

const PANELS = {
  seo: { panelId: "seo", actionLabel: "Abrir SEO" },
  accessibility: { panelId: "design", actionLabel: "Abrir diseno" },
  performance: { panelId: "layers", actionLabel: "Abrir capas" },
  commerce: { panelId: "content", actionLabel: "Abrir contenido" },
} as const satisfies Record<PremiumQualityCategory, Pick<PremiumAssistantSuggestion, "panelId" | "actionLabel">>;

/** Where an item of the checklist is mended. */
export function findQualityPlace(category: PremiumQualityCategory, place: SitePlace): PremiumGuidancePlace {
  const { panelId } = PANELS[category];
  return { panelId, pageId: place.pageId, targetId: panelId === "seo" ? "seo" : place.sectionId };
}

const suggestQuality = (item: PremiumQualityItem): PremiumAssistantSuggestion => ({
  id: `quality:${item.id}`,
  title: item.label,
  detail: item.detail || "Sugerencia local generada desde el checklist de calidad del builder.",
  category: item.category,
  priority: item.severity === "important" ? "high" : "low",
  actionLabel: PANELS[item.category].actionLabel,
  ...findQualityPlace(item.category, item.place),
});

/** About the page at hand and the section that is selected on it. */
export function listPremiumSelectionSuggestions(
  builder: PremiumBuilder,
  selectedId = "",
): PremiumAssistantSuggestion[] {
  const page = getPremiumBuilderPage(builder);
  const section = findPremiumSection(builder, selectedId || page.id);
  const shownCount = listPremiumPageSections(builder, page.id).filter(({ visible }) => visible).length;
  const suggestions: PremiumAssistantSuggestion[] = [];
  if (page.id !== "home" && countLetters(page.seo.description) === 0) {
    suggestions.push({
      id: `page-seo-description:${page.id}`,
      title: "Completa la descripcion SEO de esta pagina",
      detail:
        "Las paginas visibles deben explicar su proposito para que el preview, SEO y navegacion queden consistentes.",
      category: "seo",
      priority: "medium",
      panelId: "seo",
      pageId: page.id,
      targetId: "seo",
      actionLabel: "Abrir SEO",
    });
  }
  if (section?.type === "hero" && countLetters(section.settings.title) < 18) {
    suggestions.push({
      id: `hero-title:${section.id}`,
      title: "Haz el hero mas especifico",
      detail:
        "Un titulo de portada con promesa clara ayuda a que la tienda se sienta premium desde el primer pantallazo.",
      category: "contenido",
      priority: "medium",
      panelId: "design",
      pageId: page.id,
      targetId: section.id,
      actionLabel: "Editar hero",
    });
  }
  if (section?.type === "catalog" && isOverfull(section)) {
    suggestions.push({
      id: `product-limit:${section.id}`,
      title: "Reduce el limite del grid principal",
      detail: "Mantener maximo 12 productos por bloque mejora velocidad, lectura y calidad visual.",
      category: "rendimiento",
      priority: "high",
      panelId: "design",
      pageId: page.id,
      targetId: section.id,
      actionLabel: "Editar productos",
    });
  }
  if (shownCount > MAX_HOME_SECTIONS) {
    suggestions.push({
      id: `visible-sections:${page.id}`,
      title: "Simplifica la pagina activa",
      detail: "Demasiadas secciones pueden hacer que la tienda se sienta pesada. Oculta o reordena desde Capas.",
      category: "rendimiento",
      priority: "medium",
      panelId: "layers",
      pageId: page.id,
      targetId: selectedId,
      actionLabel: "Abrir capas",
    });
  }
  return suggestions;
}
