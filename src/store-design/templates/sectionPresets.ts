/*
 * Holds sections with finished texts and turns them into real sections. Listing gives a short form
 * of the presets that suit a page, and creation looks one up by its id and passes its contents to
 * the general function for new sections. That function also gets the existing sections, but adding
 * the result to the document is left to the caller. Packs use the same lookup, creation and page
 * check, so a change to a preset also changes the packs that contain it.
 */
import type { PremiumBuilder } from "../builderDocument";
import type { PremiumPageType, PremiumSections } from "../builderPage";
import type { PremiumBuilderSection, PremiumSectionResponsive } from "../builderSection";
import { getPremiumBuilderPage } from "../documentPages";
import { createPremiumSection } from "../editing/documentChanges";
import type { PremiumPublicSectionType } from "../sectionTypes";

/** A section with ready contents. Its texts are meant for buyers as they are, and contain no advice for the owner. */
export interface PremiumSectionPreset {
  /**
   * Section packs refer to presets by this id, so it has to be unique and can't be renamed here
   * alone.
   */
  id: string;
  /**
   * Decides what kind of section is created, and several presets may share a type.
   */
  type: PremiumPublicSectionType;
  /** Also becomes the name of the new section. */
  name: string;
  /**
   * Meant for the owner who chooses a preset. It isn't passed on to the new section.
   */
  description: string;
  /** The types of page for which the preset is offered; empty for all. */
  pageTypes: readonly PremiumPageType[];
  /**
   * Typed as a bare object, so the compiler accepts any keys. A misspelt setting isn't noticed
   * here.
   */
  settings: object;
  /**
   * Settings for single screen sizes. Sizes may be left out: the hero sets only the spacing on
   * mobile, while the product grid sets three columns on desktop and two on mobile.
   */
  responsive?: Partial<PremiumSectionResponsive>;
}

/**
 * The home page is offered all nine presets, the products page four, the about page three, the
 * contact page four and the policies page two. None is offered on a custom page, since no preset
 * leaves its page types empty. The order here is the order in which they are listed.
 */
export const premiumSectionPresets: readonly PremiumSectionPreset[] = [
  {
    id: "hero-editorial-trust",
    type: "hero",
    name: "Hero editorial premium",
    description: "Portada refinada con mensaje y botones de compra y contacto.",
    pageTypes: ["home", "products"],
    settings: {
      title: "Compra productos seleccionados con atencion directa",
      subtitle: "Una experiencia visual, clara y conectada con el inventario real de la tienda.",
      primaryCta: "Ver productos",
      secondaryCta: "Contactar",
      layout: "editorial",
    },
    responsive: { mobile: { spacing: "balanced" } },
  },
  {
    id: "benefits-premium-trust",
    type: "benefits",
    name: "Beneficios de confianza",
    description: "Bloque de confianza para resolver dudas antes de comprar.",
    pageTypes: ["home", "products", "about"],
    settings: {
      title: "Compra con tranquilidad",
      items: [
        { title: "Atencion directa", text: "Hablas con la tienda antes y despues del pedido." },
        { title: "Inventario al día", text: "Lo que ves aquí es lo que hay para vender." },
        { title: "Pedido claro", text: "Carrito, datos y confirmacion en un solo flujo." },
        { title: "Experiencia premium", text: "Una página rápida y ordenada, para que encuentres lo que buscas." },
      ],
    },
  },
  {
    id: "products-curated-grid",
    type: "catalog",
    name: "Grid de compra curado",
    description: "Grid principal para vender con tarjetas limpias y limite controlado.",
    pageTypes: ["home", "products"],
    settings: { title: "Productos para comprar ahora", source: "all", limit: 12, cardStyle: "elevated" },
    responsive: { desktop: { columns: 3 }, mobile: { columns: 2, spacing: "compact" } },
  },
  {
    id: "gallery-brand-mood",
    type: "gallery",
    name: "Galeria de marca",
    description: "Espacio visual para mostrar producto, detalle o estilo de marca.",
    pageTypes: ["home", "about"],
    settings: {
      title: "Detalles que hablan por la marca",
      text: "Así se ve lo que hacemos, de cerca y sin afán.",
      layout: "stacked",
    },
  },
  {
    id: "story-text-image",
    type: "textImage",
    name: "Historia con imagen",
    description: "Seccion para contar origen, calidad, proceso o diferencial.",
    pageTypes: ["home", "about"],
    settings: {
      title: "Una tienda creada con criterio",
      text: "Escogemos cada producto como si fuera para nuestra casa. Si algo no nos convence, no lo vendemos; y si tienes una duda, te contamos la verdad antes de que compres.",
      layout: "imageRight",
    },
  },
  {
    id: "faq-shopping-safe",
    type: "faq",
    name: "Preguntas de compra",
    description: "Preguntas frecuentes para bajar friccion antes de pedir.",
    pageTypes: ["home", "products", "contact", "policies"],
    settings: {
      title: "Preguntas frecuentes",
      questions: [
        {
          question: "Como confirmo disponibilidad?",
          answer: "La tienda revisa el pedido y confirma disponibilidad antes de cerrar la compra.",
        },
        {
          question: "Puedo consultar antes de pagar?",
          answer: "Si. Usa los canales publicados para resolver dudas antes de comprar.",
        },
        {
          question: "Como coordinan la entrega?",
          answer: "La tienda confirma cobertura, costo y tiempos segun el pedido.",
        },
      ],
    },
  },
  {
    id: "contact-whatsapp-clear",
    type: "contact",
    name: "Contacto directo",
    description: "Bloque de contacto para WhatsApp, horarios y cobertura.",
    pageTypes: ["home", "contact"],
    settings: {
      title: "Hablemos de tu pedido",
      text: "Escribenos para confirmar disponibilidad, entrega o detalles del producto.",
    },
  },
  {
    id: "newsletter-lead-safe",
    type: "newsletter",
    name: "Formulario de interes",
    description: "Captura contacto sin codigo externo ni integraciones peligrosas.",
    pageTypes: ["home", "contact"],
    settings: {
      title: "Recibe novedades de la tienda",
      text: "Deja tus datos para recibir informacion de productos y disponibilidad.",
    },
  },
  {
    id: "policies-commerce-clear",
    type: "policies",
    name: "Politicas comerciales",
    description: "Bloque de politicas para compra, entrega, cambios y atencion.",
    pageTypes: ["home", "contact", "policies"],
    settings: {
      title: "Politicas de compra",
      text: "Consulta condiciones de entrega, cambios, pagos y atencion antes de hacer tu pedido.",
    },
  },
];

/**
 * Searches all presets by the exact id, whatever page they are meant for. A caller that cares
 * about the page has to check that itself, as the packs do with their own page types.
 */
export const findPremiumSectionPreset = (presetId: string): PremiumSectionPreset | undefined =>
  premiumSectionPresets.find(({ id }) => id === presetId);

/** Returns true when contents for these types of page suit a page. Without any types, they suit all pages. */
export const suitsPage = (pageTypes: readonly PremiumPageType[], pageType: PremiumPageType): boolean =>
  pageTypes.length === 0 || pageTypes.includes(pageType);

/**
 * Lists the presets for a page in a short form, without settings or page types. The pageType in
 * each entry is that of the page asked for: on the products page the four entries all say
 * "products", even though the presets suit other pages too.
 */
export function listPremiumSectionPresets(document: PremiumBuilder, pageId?: string) {
  // Without a page id this is the page that the owner is working on.
  const { type: pageType } = getPremiumBuilderPage(document, pageId);
  return premiumSectionPresets
    .filter(({ pageTypes }) => suitsPage(pageTypes, pageType))
    .map(({ id, type, name, description }) => ({ id, type, name, description, pageType }));
}

/** Creates a section, which still has to be added to the document. Returns undefined for an unknown id. */
export function createPremiumSectionFromPreset(
  presetId: string,
  sections: PremiumSections,
): PremiumBuilderSection | undefined {
  // The page type isn't checked, so a preset can be created for a page on which it isn't listed.
  const preset = findPremiumSectionPreset(presetId);
  // An unknown id isn't an error: applying a pack relies on undefined to leave out that section
  // and go on with the others.
  if (!preset) return undefined;
  const { type, name, settings, responsive } = preset;
  // The existing sections are passed along so that the new one gets an id that is still free: with
  // a "hero" in the document, the hero preset becomes "hero-2". The caller has to pass a record
  // that includes sections it created but hasn't stored yet. A preset without responsive settings
  // passes undefined.
  return createPremiumSection(type, sections, { label: name, settings, responsive });
}
