/*
 * Measures how mature a store is and proposes improvements that take one press. Five pillars are
 * each scored in per cent from the site, the draft, the store record and the catalog, and their
 * mean becomes the overall score. The actions are worked out separately, from the builder alone,
 * and only those that the store needs are returned. Pillars and actions share `scoreResponsive`,
 * so the advice about phones can't contradict the score shown for them. The benchmarks, demands
 * and phases are fixed tables, passed on as they are.
 */
import { firstText } from "../../../core/rules/text";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import { MAX_PAGES } from "../../../store-design/builderDocument";
import { findPremiumSection } from "../../../store-design/documentPages";
import type { PremiumSectionType } from "../../../store-design/sectionTypes";
import { premiumBuilderRoadmapPhases, premiumCompetitiveBenchmarks, premiumUserDemands } from "./advisoryTables";
import { getPremiumMaturityStatus, type PremiumMaturityStatus, scorePremiumChecks } from "./auditScales";
import {
  atSection,
  countLetters,
  countPublicProducts,
  type DesignedStore,
  describeDesignedSite,
  isOfType,
  isOverfull,
  isPictureSection,
  isProductSection,
  MAX_HOME_SECTIONS,
  type PremiumGuidancePlace,
} from "./designedSite";

interface PremiumMaturityPillar {
  id: string;
  label: string;
  /** The score in per cent. */
  score: number;
  /**
   * Follows from the score alone; `pillar` sets both together.
   */
  status: PremiumMaturityStatus;
  summary: string;
}

/** An improvement that takes one press. */
export interface PremiumMaturityAction extends PremiumGuidancePlace {
  id: string;
  label: string;
  detail: string;
  actionLabel: string;
  /** The preset of the section to add; empty for an action that only opens a place. */
  presetId: string;
}

export type PremiumMaturityStudio = ReturnType<typeof buildPremiumMaturityStudio>;

export const buildPremiumMaturityStudio = rememberPerRecord((designed: DesignedStore) => {
  const pillars = listPillars(designed);
  // All pillars weigh the same: scores of 100, 0, 75, 50 and 100 add up to 325 and give 65. The
  // list of pillars has a fixed length, so the division is never by zero.
  const overallScore = Math.round(pillars.reduce((sum, { score }) => sum + score, 0) / pillars.length);
  return {
    mode: "competitive_maturity_studio",
    overallScore,
    status: getPremiumMaturityStatus(overallScore),
    summary:
      overallScore >= 80
        ? "La tienda ya compite como experiencia premium; quedan ajustes finos por vertical."
        : "La tienda necesita mas guias de confianza, responsive y contenido comercial antes de sentirse premium.",
    pillars,
    actions: listActions(designed),
    benchmarks: premiumCompetitiveBenchmarks,
    userDemands: premiumUserDemands,
    phases: premiumBuilderRoadmapPhases,
  };
});

function listPillars({ builder, draft, store, catalog }: DesignedStore): PremiumMaturityPillar[] {
  const site = describeDesignedSite(builder);
  const { pages, home, sections } = site;
  // One of the given types is enough: `has("faq", "policies")` is true for a store with policies
  // and no FAQ. Hidden sections don't count, but the page on which a section stands doesn't
  // matter.
  const has = (...types: PremiumSectionType[]) => sections.some(isOfType(...types));
  // The first hero shown on the home page, or undefined. A hero on another page doesn't help the
  // brand pillar.
  const [hero] = home.shown.filter(isOfType("hero"));
  // Two pillars pull on this number from opposite sides: brand wants at least 2 pictures,
  // performance at most 6. A section that stands on several pages counts once.
  const pictureCount = sections.filter(isPictureSection).length;
  // A cover from the brand settings is enough, so this can be true without a hero.
  const hasCover = Boolean(hero?.settings.imageUrl || hero?.settings.imageAsset || draft.brand.coverImageUrl);
  const hasLogo = Boolean(draft.brand.logoUrl || firstText(store.logoUrl, store.customLogo));
  return [
    pillar(
      "structure",
      "Arquitectura del sitio",
      scoreConditions(pages.length >= 4, has("hero"), has("catalog"), Boolean(findPremiumSection(builder, "footer"))),
      "Paginas, header, footer y secciones principales listas para navegar como sitio real.",
    ),
    pillar(
      "responsive",
      "Responsive real",
      scoreResponsive(site),
      "Overrides moviles/tablet para que la tienda publicada no sea desktop encogido.",
    ),
    pillar(
      "commerce",
      "Venta y confianza",
      scoreConditions(
        countPublicProducts(catalog) > 0,
        sections.some(isProductSection),
        has("contact"),
        has("faq", "policies"),
      ),
      "Productos, contacto, FAQ y politicas para que el cliente entienda y compre.",
    ),
    pillar(
      "brand",
      "Marca y contenido",
      scoreConditions(countLetters(hero?.settings.title) >= 12, hasCover, hasLogo, pictureCount >= 2),
      "Logo, portada, imagenes y copy que hacen que la pagina se vea premium.",
    ),
    pillar(
      "performance",
      "Velocidad percibida",
      scoreConditions(
        home.shown.length <= MAX_HOME_SECTIONS,
        pictureCount <= 6,
        !sections.some(isOverfull),
        pages.length <= MAX_PAGES,
      ),
      "Control de secciones, imagenes y grids para no hacer paginas pesadas.",
    ),
  ];
}

const pillar = (id: string, label: string, score: number, summary: string): PremiumMaturityPillar => ({
  id,
  label,
  score,
  status: getPremiumMaturityStatus(score),
  summary,
});

/**
 * Wraps plain conditions in the shape that the shared scale reads. It takes real booleans only,
 * which is why callers turn addresses and found sections into booleans first.
 */
const scoreConditions = (...conditions: boolean[]) => scorePremiumChecks(conditions.map((complete) => ({ complete })));

/** Returns the share of sections that were adapted to phones, with a small bonus while the phone's view is open. */
function scoreResponsive({ builder, sections }: ReturnType<typeof describeDesignedSite>): number {
  // Without this, 0 / 0 would give NaN and spoil the overall score as well. A site without
  // sections gets 0 and is therefore advised to look at the phone's view.
  if (sections.length === 0) return 0;
  // A single setting for phones makes a section count as adapted; an empty object doesn't.
  // Settings for other devices aren't read.
  const adapted = sections.filter(({ responsive }) => Object.keys(responsive.mobile).length > 0);
  // Example: 4 adapted sections of 7 give 57, which is below 65, so the phone's view is advised.
  // Once that view is open, the bonus makes it 67 and the advice disappears.
  const share = Math.round((adapted.length / sections.length) * 100);
  // The cap matters from a share of 91 upwards, where the bonus would lead past 100.
  return Math.min(100, share + (builder.deviceMode === "mobile" ? 10 : 0));
}

/** Below this score, the owner is advised to look at the pages as a phone shows them. */
const RESPONSIVE_FROM = 65;

function listActions({ builder }: DesignedStore): PremiumMaturityAction[] {
  const site = describeDesignedSite(builder);
  const has = (type: PremiumSectionType) => site.sections.some(isOfType(type));
  // Stays undefined if no section is overfull. The place of its action is built all the same:
  // `atSection` then returns an empty object, and `leadingTo` fills in the blanks.
  const overfull = site.sections.find(isOverfull);
  // Every action is written out, needed or not, and filtered at the end. The values of an entry
  // must therefore be computable even when its condition is false.
  const actions: (PremiumMaturityAction & { isNeeded: boolean })[] = [
    {
      isNeeded: !has("benefits"),
      id: "add-trust-benefits",
      label: "Agregar bloque de confianza",
      detail: "Inserta beneficios claros como atencion directa, inventario conectado y compra guiada.",
      actionLabel: "Agregar beneficios",
      ...adding("benefits-premium-trust"),
    },
    {
      isNeeded: !has("faq"),
      id: "add-faq",
      label: "Agregar FAQ de compra",
      detail: "Reduce dudas de envio, cambios, disponibilidad y contacto antes de pedir.",
      actionLabel: "Agregar FAQ",
      ...adding("faq-shopping-safe"),
    },
    {
      isNeeded: !has("contact"),
      id: "add-contact",
      label: "Agregar contacto claro",
      detail: "Deja visible WhatsApp, horarios y cobertura sin scripts externos.",
      actionLabel: "Agregar contacto",
      ...adding("contact-whatsapp-clear"),
    },
    {
      isNeeded: overfull !== undefined,
      id: "limit-product-grid",
      label: "Controlar grids pesados",
      detail: "Abre el bloque de productos para bajar el limite y mejorar velocidad.",
      actionLabel: "Revisar productos",
      ...leadingTo({ panelId: "design", ...atSection(site, overfull) }),
    },
    {
      isNeeded: scoreResponsive(site) < RESPONSIVE_FROM,
      id: "open-mobile-preview",
      label: "Revisar modo movil",
      detail: "Cambia el canvas a movil y confirma hero, grids y footer antes de publicar.",
      actionLabel: "Abrir movil",
      ...leadingTo({ panelId: "design" }),
    },
    {
      isNeeded: countLetters(site.home.page.seo.description) === 0,
      id: "open-seo-home",
      label: "Completar SEO principal",
      detail: "El preview compartido y la indexacion necesitan descripcion humana.",
      actionLabel: "Abrir SEO",
      ...leadingTo({ panelId: "seo", pageId: "home", targetId: "seo" }),
    },
  ];
  // Takes the helper flag out again, so that callers get plain actions. They keep the order of the
  // list above.
  return actions.filter(({ isNeeded }) => isNeeded).map(({ isNeeded, ...action }) => action);
}

/**
 * For actions that insert a section: the preset says what to add, so page and target stay empty.
 */
const adding = (presetId: string) => ({ presetId, panelId: "design" as const, pageId: "", targetId: "" });
/**
 * For actions that only open a place. The given place is spread last and wins over the blanks; a
 * key passed with the value undefined would overwrite its blank too.
 */
const leadingTo = (place: Pick<PremiumGuidancePlace, "panelId"> & Partial<PremiumGuidancePlace>) => ({
  presetId: "",
  pageId: "",
  targetId: "",
  ...place,
});
