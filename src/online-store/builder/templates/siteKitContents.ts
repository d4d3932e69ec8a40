import type { PremiumPublicSectionType } from "../../../store-design/sectionTypes";
import type { PremiumSiteKit } from "./siteKits";
import { type TemplateNavigation, toPage } from "./storeTemplate";

/**
 * A section that a kit prepares for pages on which the store has no texts of its own yet. Its texts are fit for buyers
 * as they are.
 */
interface PreparedSection {
  id: string;
  type: PremiumPublicSectionType;
  label: string;
  settings: object;
}

/** Creates the kit's sections. The owner's description of the store is used as its story. */
export function listSiteKitSections({ copy }: PremiumSiteKit, ownStory = ""): PreparedSection[] {
  return [
    {
      id: "sitekit-products-intro",
      type: "text",
      label: "Introduccion del catalogo",
      settings: { ...copy.products, alignment: "left", width: "wide" },
    },
    {
      id: "sitekit-about-story",
      type: "textImage",
      label: "Historia de la marca",
      settings: { title: copy.about.title, text: ownStory || copy.about.text, layout: "imageRight" },
    },
    // Only shown once the store has testimonials.
    { id: "sitekit-social-proof", type: "testimonials", label: "Prueba social", settings: { title: copy.proofTitle } },
    {
      id: "sitekit-newsletter",
      type: "newsletter",
      label: "Captura de contacto",
      settings: {
        ...copy.newsletter,
        buttonLabel: "Quiero recibir novedades",
        formFields: [
          { id: "name", label: "Nombre", type: "text", visibility: "required" },
          { id: "email", label: "Correo", type: "email", visibility: "required" },
        ],
      },
    },
    {
      id: "sitekit-contact-faq",
      type: "faq",
      label: "Preguntas de contacto",
      settings: {
        title: copy.contactFaqTitle,
        questions: [
          {
            id: "respuesta",
            question: "Cuando recibire respuesta?",
            answer: "La tienda confirma segun su horario de atencion publicado.",
          },
          {
            id: "pedido",
            question: "Puedo consultar antes de comprar?",
            answer: "Si. Usa los canales de contacto para resolver dudas antes de enviar tu pedido.",
          },
        ],
      },
    },
    {
      id: "sitekit-brand-gallery",
      type: "gallery",
      label: "Galeria de marca",
      settings: {
        title: "Una identidad que se reconoce",
        text: "Lo que hacemos, visto de cerca: materiales, detalles y momentos de todos los días.",
        // Left empty: the store's cover already stands beside its story on the same page.
        imageUrl: "",
        layout: "stacked",
      },
    },
  ];
}

/** Returns the kit's text for the policies, a section that every store has. Its title comes from the template. */
export const describeSiteKitPolicies = ({ copy }: PremiumSiteKit) => ({
  id: "policies",
  type: "policies",
  settings: { text: copy.policiesText },
});

/** Returns the search texts of each page. They contain the store's name, since nobody searches for just "Contacto". */
export function describeSiteKitPages(storeName: string) {
  const name = (title: string) => [title, storeName].filter(Boolean).join(" | ");
  return {
    home: {
      title: [storeName, "Tienda online"].filter(Boolean).join(" | "),
      description: "Descubre productos seleccionados y compra directamente con la tienda.",
    },
    products: {
      title: name("Productos"),
      description: "Explora el catalogo completo, categorias y productos disponibles.",
    },
    about: {
      title: name("Nuestra historia"),
      description: "Conoce la historia, los valores y la propuesta de la tienda.",
    },
    "contact-page": {
      title: name("Contacto"),
      description: "Habla con la tienda para resolver dudas sobre productos, pedidos y entregas.",
    },
    "policies-page": {
      title: name("Politicas de compra"),
      description: "Consulta las condiciones de compra, entrega, cambios y atencion.",
    },
  };
}

export function buildSiteKitNavigation({ labels }: PremiumSiteKit): TemplateNavigation {
  const headerLinks = [
    toPage("inicio", "Inicio", "home"),
    toPage("productos", labels.products, "products"),
    toPage("nosotros", labels.about, "about"),
    toPage("contacto", labels.contact, "contact-page"),
  ];
  const links = [...headerLinks, toPage("politicas", "Politicas", "policies-page")];
  return { headerLinks, footerColumns: [{ id: "enlaces", title: labels.footer, links }] };
}
