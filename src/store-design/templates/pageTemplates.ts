/*
 * Describes whole pages as data: which sections they have, in which order, and which texts search
 * engines get. A template mixes two kinds of section. A plain string reuses a section that the
 * document already has, while an object carries the type, label and settings from which a new one
 * is created. Templates are tied to a page type, and the tests expect no preview when a template
 * is asked for on a page of another type. Nothing here changes a document; the functions that
 * preview and apply templates do that with these entries.
 */
import type { PremiumPageType } from "../builderPage";
import type { PremiumPublicSectionType } from "../sectionTypes";

/** Either the id of an existing section, or a new one with its contents. */
export type PremiumPageTemplateSection = string | { type: PremiumPublicSectionType; label: string; settings: object };

/** The sections of a whole page in their order, and its search texts. */
export interface PremiumPageTemplate {
  /**
   * Identifies the template when it is previewed or applied, so it has to be unique, and renaming
   * it breaks callers that pass the old one.
   */
  id: string;
  /**
   * Shown to the owner, unlike the titles inside the settings, which are texts for buyers.
   */
  name: string;
  description: string;
  /** The type of page that the template is for. */
  pageType: PremiumPageType;
  /**
   * The title leaves out the store's name, which can be added on application: "Tienda online
   * premium" becomes "Tienda online premium | Luz del Sur" when that name is passed.
   */
  seo: { title: string; description: string };
  /**
   * The order here is the order on the page. Since a plain string may be any text, the compiler
   * doesn't notice a misspelt section id. The settings of a new section are typed as a bare
   * object, so their keys aren't checked against the section's type either.
   */
  sections: readonly PremiumPageTemplateSection[];
}

/**
 * There is one template each for the home, products, about, contact and policies pages, and none
 * for a custom page. Each list starts with "header" and ends with "footer", both as ids, so a page
 * keeps the shared frame and gets no second one. The home template has nine sections: seven ids
 * that are reused and two objects, the announcement and the hero, that are created. The products
 * template has six, of which the hero and the FAQ are new. A new hero doesn't overwrite the
 * existing one: in the tests it gets the id "hero-2".
 */
export const premiumPageTemplates: readonly PremiumPageTemplate[] = [
  {
    id: "home-conversion",
    name: "Home de conversion",
    description: "Inicio completo con propuesta de valor, categorias, destacados y cierre de contacto.",
    pageType: "home",
    seo: {
      title: "Tienda online premium",
      description: "Compra productos seleccionados directamente con la tienda.",
    },
    sections: [
      "header",
      {
        type: "announcement",
        label: "Anuncio principal",
        settings: { text: "Compra directo con la tienda y recibe atencion personalizada.", tone: "dark" },
      },
      {
        type: "hero",
        label: "Hero de conversion",
        settings: {
          title: "Productos seleccionados para comprar facil",
          subtitle: "Explora la tienda, arma tu pedido y recibe confirmacion directa.",
          primaryCta: "Ver productos",
          secondaryCta: "Contactar tienda",
          layout: "editorial",
        },
      },
      ...["benefits", "categories", "featuredProducts", "catalog", "contact", "footer"],
    ],
  },
  {
    id: "products-selling-page",
    name: "Pagina de productos",
    description: "Pagina enfocada en categorias, grid de compra y preguntas frecuentes.",
    pageType: "products",
    seo: { title: "Productos", description: "Catalogo de productos disponibles para comprar con la tienda." },
    sections: [
      "header",
      {
        type: "hero",
        label: "Hero productos",
        settings: {
          title: "Encuentra lo que necesitas",
          subtitle: "Productos organizados para elegir rapido y comprar sin friccion.",
          primaryCta: "Ver catalogo",
          secondaryCta: "Consultar disponibilidad",
          layout: "centered",
        },
      },
      "categories",
      "catalog",
      {
        type: "faq",
        label: "FAQ productos",
        settings: {
          title: "Antes de comprar",
          questions: [
            {
              question: "Los productos estan disponibles?",
              answer: "La tienda confirma disponibilidad antes de finalizar el pedido.",
            },
            {
              question: "Puedo pedir asesoria?",
              answer: "Si. Usa el contacto de la tienda para resolver dudas antes de comprar.",
            },
          ],
        },
      },
      "footer",
    ],
  },
  {
    id: "about-brand-story",
    name: "Historia de marca",
    description: "Pagina Nosotros con historia, diferenciales y prueba social.",
    pageType: "about",
    seo: { title: "Nosotros", description: "Conoce la historia, valores y diferenciales de la tienda." },
    sections: [
      "header",
      {
        type: "textImage",
        label: "Historia de marca",
        settings: {
          title: "Una tienda con identidad propia",
          text: "Creamos una experiencia cercana, confiable y enfocada en productos bien presentados.",
          layout: "imageRight",
        },
      },
      {
        type: "benefits",
        label: "Diferenciales de marca",
        settings: {
          title: "Por que elegirnos",
          items: [
            { title: "Atencion directa", text: "Respuestas claras antes y despues de la compra." },
            { title: "Producto curado", text: "Seleccion visual y organizada para decidir mejor." },
            { title: "Pedido seguro", text: "Tu pedido queda registrado y la tienda te lo confirma." },
          ],
        },
      },
      {
        type: "testimonials",
        label: "Prueba social",
        settings: { title: "Clientes que confian" },
      },
      "footer",
    ],
  },
  {
    id: "contact-support-page",
    name: "Contacto y confianza",
    description: "Contacto claro con preguntas frecuentes y politicas visibles.",
    pageType: "contact",
    seo: {
      title: "Contacto",
      description: "Canales de atencion, cobertura y preguntas frecuentes de la tienda.",
    },
    sections: [
      "header",
      "contact",
      {
        type: "faq",
        label: "FAQ contacto",
        settings: {
          title: "Dudas frecuentes",
          questions: [
            { question: "Por donde responden?", answer: "La tienda te contacta por los canales publicados." },
            {
              question: "Cuanto tarda la confirmacion?",
              answer: "La tienda confirma el pedido lo antes posible segun su horario.",
            },
          ],
        },
      },
      "policies",
      "footer",
    ],
  },
  {
    id: "policies-clear-page",
    name: "Politicas claras",
    description: "Pagina de politicas con FAQ de envios, cambios y pagos.",
    pageType: "policies",
    seo: {
      title: "Politicas",
      description: "Consulta las politicas de compra, envio, cambios y atencion de la tienda.",
    },
    sections: [
      "header",
      "policies",
      {
        type: "faq",
        label: "FAQ politicas",
        settings: {
          title: "Preguntas sobre politicas",
          questions: [
            {
              question: "Como funcionan los envios?",
              answer: "La tienda confirma cobertura, tiempos y costo antes de cerrar el pedido.",
            },
            {
              question: "Como se manejan cambios?",
              answer: "La tienda informa las condiciones aplicables segun el producto.",
            },
          ],
        },
      },
      "footer",
    ],
  },
];
