/*
 * Supplies a visual storefront design: near-black colours with a green accent, an editorial cover
 * that zooms, a text and picture block that reveals from the left, and Spanish texts to fill them.
 * mergeTemplateNavigation joins the menu links with the kit's and the owner's, while
 * keepPremiumSectionContent puts the owner's texts over the settings given here. The layout and
 * animation settings are not among its preserved keys, so the earlier section's values for them
 * are not carried over.
 */
import { type PremiumStoreTemplate, toPage, toSection } from "../storeTemplate";

/**
 * The kit's links come first, and a later header link with the same id or label is left out. The
 * kit already uses inicio, productos and contacto, so of the four header links here just descubrir
 * can add an entry. In the footer the first label for a target wins, but repeating it is allowed:
 * Politicas matches the kit's word for policies-page and passes, whereas Productos and Contacto
 * pass only if the kit uses those words. The links to featuredProducts, catalog, contact and faq
 * rely on those keys in sections, so change them together.
 */
export const vanguardiaInmersiva: PremiumStoreTemplate = {
  id: "vanguardia_inmersiva",
  name: "Vanguardia inmersiva",
  description: "Para tiendas muy visuales que quieren impactar de entrada, con una portada de cine.",
  tone: "Moderno inmersivo",
  theme: {
    typography: "modern",
    palette: { primary: "#111111", secondary: "#101113", accent: "#24c995", background: "#f4f5f2", text: "#111111" },
    radius: 14,
    buttonStyle: "solid",
    shadowStyle: "soft",
  },
  navigation: {
    headerLinks: [
      toPage("inicio", "Inicio", "home"),
      toSection("descubrir", "Descubrir", "featuredProducts"),
      toSection("productos", "Productos", "catalog"),
      toSection("contacto", "Contacto", "contact"),
    ],
    footerColumns: [
      {
        id: "explorar",
        title: "Explorar",
        links: [
          toPage("inicio", "Inicio", "home"),
          toSection("descubrir", "Descubrir", "featuredProducts"),
          toPage("productos", "Productos", "products"),
        ],
      },
      {
        id: "tienda",
        title: "Tienda",
        links: [
          toPage("contacto", "Contacto", "contact-page"),
          toPage("politicas", "Politicas", "policies-page"),
          toSection("preguntas", "Preguntas frecuentes", "faq"),
        ],
      },
    ],
  },
  sections: {
    announcement: {
      label: "Barra informativa",
      settings: { text: "Una experiencia de compra directa, clara y conectada con la tienda", tone: "dark" },
    },
    hero: {
      label: "Portada inmersiva",
      settings: {
        title: "Esto no se ve en todas partes",
        subtitle: "Una selección con carácter para quien no quiere lo mismo de siempre.",
        primaryCta: "Descubrir",
        secondaryCta: "Escribirnos",
        layout: "editorial",
        animation: "zoom",
      },
    },
    benefits: {
      label: "Experiencia de compra",
      settings: {
        title: "De la pantalla a tus manos",
        items: [
          { id: "seleccion", title: "Escogido uno por uno", text: "Nada está aquí por llenar espacio." },
          { id: "directo", title: "Hablas con la tienda", text: "Sin intermediarios ni respuestas de robot." },
          { id: "disponible", title: "Disponible de verdad", text: "Lo que ves está en la tienda, listo para ti." },
          { id: "empaque", title: "Entrega con cuidado", text: "Acordamos contigo cómo y cuándo llega." },
        ],
      },
    },
    featuredProducts: { settings: { title: "Una seleccion para empezar", source: "featured" } },
    textImage: {
      label: "Historia visual",
      settings: {
        title: "Lo hacemos porque nos gusta",
        text: "Buscamos, probamos y descartamos mucho. Lo que queda es lo que nosotros mismos querríamos encontrar.",
        layout: "imageLeft",
        animation: "reveal-left",
      },
    },
    categories: { settings: { title: "Escoge tu mundo" } },
    catalog: { settings: { title: "Todos los productos", source: "all" } },
    faq: {
      settings: {
        title: "Preguntas rápidas",
        questions: [
          {
            id: "separar",
            question: "¿Me lo pueden separar?",
            answer: "Sí. Envía tu pedido y te confirmamos hasta cuándo te lo guardamos.",
          },
          {
            id: "entrega",
            question: "¿A dónde envían?",
            answer: "Cuéntanos tu ciudad y te decimos el valor y el tiempo de entrega antes de pagar.",
          },
        ],
      },
    },
    contact: { settings: { title: "Conversemos", text: "Una pregunta, una idea, un encargo: te leemos." } },
  },
};
