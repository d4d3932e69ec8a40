/*
 * Rates how finished a single section is. Two checks apply to every section, and further ones are
 * added by the kind of section. The counts and the score are all taken from that one list, so a
 * new check changes them together. Nothing is stored: the result depends only on the section and
 * on the screen that the designer currently shows.
 */
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import { getPremiumSectionLabel, type PremiumBuilderSection } from "../../../store-design/builderSection";
import { premiumBreakpoints } from "../../../store-design/designSystem/recipes";
import { scorePremiumChecks } from "./auditScales";
import { countLetters, isOfType, isPictureSection, isProductSection, readSectionWords } from "./designedSite";

interface PremiumMaturityCheck {
  id: string;
  label: string;
  complete: boolean;
}

interface PremiumSectionMaturity {
  checks: PremiumMaturityCheck[];
  completeCount: number;
  totalCount: number;
  /** The score in per cent. */
  score: number;
  /** True when the section looks different on some kind of screen. */
  hasResponsiveOverride: boolean;
}

/** Checks what one section still lacks. */
export function getPremiumSectionMaturity(
  section: PremiumBuilderSection,
  { deviceMode }: Pick<PremiumBuilder, "deviceMode">,
): PremiumSectionMaturity {
  // A visible, clearly named FAQ with one answered question completes 2 of its 3 checks, because
  // its own check asks for two answers.
  const checks = [
    check("visible", "Visible en la pagina", section.visible),
    check("label", "Nombre de capa claro", countLetters(getPremiumSectionLabel(section)) >= 3),
    ...listOwnChecks(section, deviceMode === "mobile"),
  ];
  return {
    checks,
    completeCount: checks.filter(({ complete }) => complete).length,
    totalCount: checks.length,
    score: scorePremiumChecks(checks),
    hasResponsiveOverride: premiumBreakpoints.some((device) => Object.keys(section.responsive[device]).length > 0),
  };
}

const check = (id: string, label: string, complete: boolean): PremiumMaturityCheck => ({ id, label, complete });

/**
 * The first matching kind decides and returns, so a section never gets the checks of two kinds.
 * Kinds that match nothing get an empty list and are rated on the two shared checks alone.
 */
function listOwnChecks(section: PremiumBuilderSection, isMobileShown: boolean): PremiumMaturityCheck[] {
  const { title, subtitle, text, items } = readSectionWords(section);
  const isTitled = title.length >= 4;
  if (isPictureSection(section)) {
    const { imageUrl, imageAsset, altText } = section.settings;
    // The body text is only measured when the subtitle is empty. For the picture, either an
    // address or an asset is enough.
    return [
      check("title", "Titulo editable definido", isTitled),
      check("text", "Texto de apoyo presente", (subtitle || text).length >= 12),
      check("image", "Imagen o recurso visual listo", Boolean(imageUrl || imageAsset)),
      check("alt", "Texto alternativo preparado", countLetters(altText) >= 4),
    ];
  }
  if (isProductSection(section)) {
    const { limit, collectionConfig } = section.settings;
    // A list of the whole shop that is split into pages doesn't get too long, so it needs no limit: that would only
    // hide products from buyers.
    const isCounted = limit > 0 || collectionConfig.paginationMode !== "none";
    // Showing the design on a mobile screen counts as having looked at the columns. On other
    // screens the section needs its own mobile column setting, and comparing with undefined lets
    // any set value count.
    const areColumnsSeen = isMobileShown || section.responsive.mobile.columns !== undefined;
    // A limit of 12 passes and one of 30 fails, with or without pages. A limit of 0 passes only
    // when the list is split into pages.
    return [
      check("title", "Titulo comercial definido", isTitled),
      check("limit", "Cantidad controlada", isCounted && limit <= 24),
      check("mobile-columns", "Columnas moviles revisadas", areColumnsSeen),
    ];
  }
  if (isBenefits(section)) {
    // A benefit counts only if both its title and its text have letters, so three titles without
    // texts leave the check open.
    const useful = items.filter((item) => countLetters(item.title) > 0 && countLetters(item.text) > 0);
    return [
      check("title", "Titulo de beneficios", isTitled),
      check("items", "Minimo 3 beneficios utiles", useful.length >= 3),
    ];
  }
  if (isQuestions(section)) {
    const answered = section.settings.questions.filter(
      ({ question, answer }) => countLetters(question) > 0 && countLetters(answer) > 0,
    );
    return [check("questions", "Preguntas con respuesta", answered.length >= 2)];
  }
  if (isForm(section)) {
    const { formFields, buttonLabel } = section.settings;
    // Hidden fields and fields without a label don't count, since a visitor couldn't tell what to
    // fill in.
    const asked = formFields.filter(({ label, visibility }) => countLetters(label) > 0 && visibility !== "hidden");
    return [
      check("fields", "Campos configurados", asked.length >= 2),
      check("cta", "Boton claro", countLetters(buttonLabel) >= 3),
    ];
  }
  return [];
}

const isBenefits = isOfType("benefits");
const isQuestions = isOfType("faq");
const isForm = isOfType("newsletter");
