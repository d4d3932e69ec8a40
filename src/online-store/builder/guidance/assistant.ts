/*
 * Gathers what the owner should do next and returns the few weightiest steps with the place where
 * each is done. Steps come from the publish review, the product count, the pending quality checks
 * and the current selection; small mappers bring them to one shape. They are then sorted by
 * priority and cut to the maximum, and the first one lends its title to the summary. Nothing is
 * stored between calls, so a changed builder or selection needs a new report.
 */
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
  type PremiumGuidancePlace,
} from "./designedSite";
import { buildPremiumPublishReview, type PremiumPublishWarning } from "./publishReview";
import type { PremiumQualityItem } from "./qualityAudit";

export interface PremiumAssistantSuggestion extends PremiumGuidancePlace {
  /**
   * Prefixes such as "publish:" and "quality:" keep steps from different sources apart, and a page
   * or section id at the end tells apart steps of the same kind.
   */
  id: string;
  title: string;
  detail: string;
  category: string;
  priority: "high" | "medium" | "low";
  actionLabel: string;
}

export type PremiumAssistantReport = ReturnType<typeof buildPremiumAssistantReport>;

const MAX_SUGGESTIONS = 6;
/**
 * Just the order of these numbers matters, as they are subtracted in the sort and never added up.
 * A new priority needs an entry here.
 */
const WEIGHTS = { high: 3, medium: 2, low: 1 };

/** Suggests what to do next, with the place where each step is done. */
export function buildPremiumAssistantReport(
  designed: Pick<DesignedStore, "builder" | "draft" | "catalog">,
  selectedId = "",
) {
  const { builder, catalog } = designed;
  // One review supplies the blocking warnings, the quality checks, the score and canPublish, so
  // the parts of the report can't disagree.
  const review = buildPremiumPublishReview(designed);
  // The sort is stable, so the order of these four sources settles ties. With two blocking
  // warnings, no products and three important quality checks, the six places are taken and a
  // medium step on the selection drops out.
  const suggestions: PremiumAssistantSuggestion[] = [
    ...review.warnings.filter(({ severity }) => severity === "blocking").map(suggestPublication),
    ...(countPublicProducts(catalog) > 0 ? [] : [missingProducts]),
    ...listPendingChecks(review.quality.items).map(suggestQuality),
    ...listPremiumSelectionSuggestions(builder, selectedId),
  ]
    .sort((one, other) => WEIGHTS[other.priority] - WEIGHTS[one.priority])
    .slice(0, MAX_SUGGESTIONS);
  // Undefined when there is nothing to suggest, which switches both title and summary to their
  // reassuring texts.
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

/**
 * The place is spread into the step, giving it panelId, pageId and targetId at the top level as
 * the interface demands.
 */
const suggestPublication = ({ id, label, place }: PremiumPublishWarning): PremiumAssistantSuggestion => ({
  id: `publish:${id}`,
  title: label,
  detail: "Este punto bloquea la publicacion. Revisa la configuracion antes de confirmar.",
  category: "publicacion",
  priority: "high",
  actionLabel: "Revisar flujo",
  ...place,
});

/**
 * A constant, since it depends on nothing but the absence of public products. The empty page and
 * target send the owner to the panel as a whole.
 */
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

/**
 * The Record type asks for a label for each panel, so a new panel fails to compile until it has
 * one.
 */
const ACTION_LABELS: Record<PremiumGuidancePlace["panelId"], string> = {
  insert: "Abrir insertar",
  design: "Abrir diseno",
  seo: "Abrir SEO",
  layers: "Abrir capas",
  content: "Abrir contenido",
};

/**
 * Quality checks become high or low, never medium, so medium steps on the selection come between
 * the two groups. An empty detail also gets the general text.
 */
const suggestQuality = ({ id, label, detail, category, severity, place }: PremiumQualityItem) => ({
  id: `quality:${id}`,
  title: label,
  detail: detail || "Sugerencia local generada desde el checklist de calidad del builder.",
  category,
  priority: severity === "important" ? ("high" as const) : ("low" as const),
  actionLabel: ACTION_LABELS[place.panelId],
  ...place,
});

/** Suggestions for the active page and the selected section. */
function listPremiumSelectionSuggestions(builder: PremiumBuilder, selectedId = ""): PremiumAssistantSuggestion[] {
  const page = getPremiumBuilderPage(builder);
  const section = findPremiumSection(builder, selectedId || page.id);
  const shownCount = listPremiumPageSections(builder, page.id).filter(({ visible }) => visible).length;
  const suggestions: PremiumAssistantSuggestion[] = [];
  // The home page is left out because the quality checks cover its description under an id of
  // their own.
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
  // A title of 17 letters is advised on, one of 18 is not. When no section is found, this test and
  // the catalog one are both skipped.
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
  // High priority, unlike the other steps of this function, so the sort lifts it to the level of
  // publication blocks.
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
  // A page with exactly the maximum passes; hidden sections were left out of the count.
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
