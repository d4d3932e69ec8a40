/*
 * Audits the visible pages of a design for search engines and assistive reading. Each page gets
 * four search and structure checks and five reading checks, which yield its own score and pending
 * list. The checks of all pages are then pooled, and the total score, grade, summary and count of
 * high risks come from that pool. The result is remembered per argument, so the builder must be
 * replaced rather than changed in place for a new audit.
 */
import { countOf, toText } from "../../../core/rules/text";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import type { PremiumBuilderSection } from "../../../store-design/builderSection";
import { isPublicContent } from "../../../store-design/pageChecklist";
import {
  countHighRisks,
  gradePremiumSeoAccessibility,
  listPendingChecks,
  type PremiumWeightedCheck,
  scorePremiumWeightedChecks,
} from "./auditScales";
import {
  countLetters,
  type DesignedStore,
  describeDesignedSite,
  isOfType,
  isPictureSection,
  readSectionWords,
  type SitePage,
} from "./designedSite";

/**
 * Derived from the function, so the type follows when a field is added to the result.
 */
export type PremiumSeoAccessibilityAudit = ReturnType<typeof buildPremiumSeoAccessibilityAudit>;

/** Checks on every visible page whether people who search, or who can't see, find their way. */
export const buildPremiumSeoAccessibilityAudit = rememberPerRecord(({ builder }: Pick<DesignedStore, "builder">) => {
  const pageReports = describeDesignedSite(builder).pages.map(auditPremiumPageSeoAccessibility);
  // Check ids repeat from page to page, so the pooled copies also carry the page they belong to.
  // The checks inside the page reports stay without it.
  const checks = pageReports.flatMap(({ id: pageId, title: pageTitle, checks }) =>
    checks.map((check) => ({ ...check, pageId, pageTitle })),
  );
  const pending = listPendingChecks(checks);
  // Scored over the pooled checks, not as an average of the page scores.
  const score = scorePremiumWeightedChecks(checks);
  const { status, text: label } = gradePremiumSeoAccessibility(score);
  return {
    score,
    status,
    label,
    summary:
      pending.length > 0
        ? `${countOf(pending.length, "ajuste SEO/accesibilidad pendiente", "ajustes SEO/accesibilidad pendientes")} en paginas visibles.`
        : "Las paginas visibles tienen estructura SEO y accesible estable.",
    pageReports,
    checks,
    pending,
    highRiskCount: countHighRisks(checks),
  };
});

/**
 * Two sets of sections are in play: shown has the visible ones, while contents keeps those that
 * also count as public content. All checks work on contents; shown only feeds the visible count in
 * the report.
 */
function auditPremiumPageSeoAccessibility(sitePage: SitePage) {
  const { page, path, shown } = sitePage;
  const contents = shown.filter(isPublicContent);
  const checks = [...listSearchChecks(sitePage, contents), ...listReadingChecks(contents)];
  return {
    id: page.id,
    title: page.title || "Pagina sin titulo",
    path,
    score: scorePremiumWeightedChecks(checks),
    checks,
    pending: listPendingChecks(checks),
    visibleSectionCount: shown.length,
    publicSectionCount: contents.length,
  };
}

/**
 * Lowercase letters and digits in groups joined by single hyphens: "ropa-2" passes, while "Ropa",
 * "ropa--2", "-ropa" and an empty slug fail. It has no global flag, so repeated tests don't affect
 * each other.
 */
const READABLE_SLUG = /^[a-z0-9]+(-[a-z0-9]+)*$/;

function listSearchChecks(
  { page, path, isHome }: SitePage,
  contents: readonly PremiumBuilderSection[],
): PremiumWeightedCheck[] {
  // When the SEO title counts as zero, the page title is measured instead. With a count of 15 it
  // passes on an inner page, which needs 12, but not on the home page, which needs 20. The
  // description has no such substitute, so an empty one fails.
  const titleLength = countLetters(page.seo.title) || countLetters(page.title);
  const descriptionLength = countLetters(page.seo.description);
  // The home page has stricter limits than the others, and a missing description weighs more
  // there. Its slug isn't tested, so that check is always complete for it.
  return [
    {
      id: "seo-title-length",
      label: "Titulo SEO con longitud profesional",
      category: "seo",
      severity: "high",
      complete: titleLength >= (isHome ? 20 : 12) && titleLength <= 70,
      value: `${titleLength} caracteres`,
      recommendation: "Usa un titulo claro, breve y con nombre de tienda o categoria.",
    },
    {
      id: "seo-description-length",
      label: "Descripcion SEO explicativa",
      category: "seo",
      severity: isHome ? "high" : "medium",
      complete: descriptionLength >= (isHome ? 80 : 60) && descriptionLength <= 170,
      value: `${descriptionLength} caracteres`,
      recommendation: "Resume que ofrece esta pagina y por que comprar o contactar.",
    },
    {
      id: "slug-readable",
      label: "Ruta publica legible",
      category: "seo",
      severity: "high",
      complete: isHome || READABLE_SLUG.test(page.slug),
      value: path,
      recommendation: "Usa slugs cortos, en minusculas y sin signos externos.",
    },
    {
      id: "page-has-content",
      label: "Pagina con contenido visible",
      category: "accessibility",
      severity: "high",
      complete: contents.length >= (isHome ? 3 : 1),
      value: `${contents.length} secciones publicas`,
      recommendation: "Agrega bloques de contenido utiles antes de publicar la pagina.",
    },
  ];
}

/** Sections that should have a title. */
const isHeadedSection = isOfType(
  ...(["hero", "benefits", "categories", "featuredProducts", "catalog", "gallery"] as const),
  ...(["textImage", "testimonials", "faq", "contact", "policies", "newsletter"] as const),
);

/**
 * Checks that ask something of every button, picture or question list are complete when the page
 * has none, so a page isn't marked down for leaving such sections out. Supporting text is
 * different: at least one section must have enough of it, and a page without sections fails.
 */
function listReadingChecks(contents: readonly PremiumBuilderSection[]): PremiumWeightedCheck[] {
  // Three quarters of these sections need a heading: 3 of 4 is enough, but of 3 all are needed,
  // because 2 is below 2.25. With no such section, 0 of 0 passes.
  const headed = contents.filter(isHeadedSection);
  const withHeading = headed.filter(hasHeading);
  // A hero with an empty button keeps its empty label in the list. It then fails the length check,
  // although the value shown reads "Sin CTA" just as it does without any hero.
  const buttons = contents.filter(isOfType("hero")).map(({ settings }) => settings.primaryCta.trim());
  const pictures = contents.filter(isPictureSection).filter(({ settings }) => settings.imageUrl);
  const questionLists = contents.filter(isOfType("faq"));
  const hasAnyCopy = contents.some(hasCopy);
  return [
    {
      id: "section-headings",
      label: "Secciones con titulos orientadores",
      category: "accessibility",
      severity: "medium",
      complete: withHeading.length >= headed.length * 0.75,
      value: `${withHeading.length}/${headed.length}`,
      recommendation: "Los titulos ayudan a escanear la tienda y mejoran lectura asistida.",
    },
    {
      id: "readable-copy",
      label: "Texto de apoyo suficiente",
      category: "accessibility",
      severity: "medium",
      complete: hasAnyCopy,
      value: hasAnyCopy ? "Texto disponible" : "Falta texto",
      recommendation: "Incluye subtitulos o parrafos que expliquen beneficios, confianza o condiciones.",
    },
    {
      id: "cta-labels",
      label: "Botones con accion clara",
      category: "accessibility",
      severity: "medium",
      complete: buttons.every((label) => label.length >= 3 && !SAYS_NOTHING.test(label)),
      value: buttons.join(", ") || "Sin CTA",
      recommendation: "Evita textos genericos. Usa acciones como Ver productos, Contactar o Pedir ahora.",
    },
    {
      id: "image-context",
      label: "Imagenes con contexto textual cercano",
      category: "accessibility",
      severity: "medium",
      complete: pictures.every((section) => hasHeading(section) || hasCopy(section)),
      value: `${pictures.length} secciones con imagen`,
      recommendation: "Toda imagen editorial debe tener titulo o texto cercano para explicar su funcion.",
    },
    {
      id: "faq-answers",
      label: "FAQ con preguntas y respuestas completas",
      category: "accessibility",
      severity: "medium",
      complete: questionLists.every(({ settings }) => settings.questions.every(isAnswered)),
      value: `${questionLists.length} FAQ`,
      recommendation: "Completa preguntas y respuestas para resolver dudas sin soporte manual.",
    },
  ];
}

/** Texts such as "Ver" or "Clic aquí": read out alone, such a button doesn't say where it leads. */
const SAYS_NOTHING = /clic|ver$/i;

/**
 * Stricter than a title that merely exists: "Contacto" has exactly the 8 characters needed,
 * "Ofertas" has 7.
 */
const hasHeading = (section: PremiumBuilderSection) => readSectionWords(section).title.length >= 8;

/**
 * One long enough text is sufficient, wherever it stands. Items may be shorter than a paragraph,
 * and their text is converted and trimmed first so that blanks don't add to the length.
 */
function hasCopy(section: PremiumBuilderSection): boolean {
  const { subtitle, text, items } = readSectionWords(section);
  return subtitle.length >= 20 || text.length >= 35 || items.some((item) => toText(item.text).trim().length >= 18);
}

/**
 * Both halves must be long enough, so a good question with a reply such as "Si" leaves the whole
 * FAQ check open.
 */
const isAnswered = ({ question, answer }: { question: string; answer: string }) =>
  countLetters(question) >= 8 && countLetters(answer) >= 20;
