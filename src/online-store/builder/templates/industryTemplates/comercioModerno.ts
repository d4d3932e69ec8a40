/*
 * Sets up a general retail store as plain data: theme, links and sections with their starting
 * texts. The links and sections depend on each other, because header and footer links name section
 * keys declared further down, or pages of the store. On applying, the links are merged with the
 * owner's navigation and the sections are laid over those in the owner's document.
 */
import { type PremiumStoreTemplate, toPage, toSection } from "../storeTemplate";

/**
 * Each section a link points at (catalog, policies, contact, categories and faq) has an entry in
 * sections, so a key can't be removed or renamed without its links. The same link id may stand in
 * both header and footer with another target: productos leads to the catalog section from the
 * header, but to the products page from the footer, and garantias likewise goes to policies or to
 * policies-page. Within one list the ids differ. Home order follows the section keys unless the
 * kit plans that page, so policies and contact come last, after faq.
 */
export const comercioModerno: PremiumStoreTemplate = {
  id: "comercio_moderno",
  name: "Comercio moderno",
  description: "Para comercios con surtido variado: buscador a la vista, categorías claras y fichas amplias.",
  tone: "Retail premium",
  theme: {
    typography: "modern",
    palette: { primary: "#111111", secondary: "#111111", accent: "#e11d48", background: "#f7f7f8", text: "#111111" },
    radius: 8,
    buttonStyle: "solid",
    shadowStyle: "soft",
  },
  navigation: {
    headerLinks: [
      toPage("inicio", "Inicio", "home"),
      toSection("productos", "Productos", "catalog"),
      toSection("garantias", "Garantias", "policies"),
      toSection("contacto", "Contacto", "contact"),
    ],
    footerColumns: [
      {
        id: "comprar",
        title: "Comprar",
        links: [
          toPage("inicio", "Inicio", "home"),
          toPage("productos", "Productos", "products"),
          toSection("categorias", "Categorias", "categories"),
        ],
      },
      {
        id: "ayuda",
        title: "Ayuda",
        links: [
          toPage("garantias", "Garantias", "policies-page"),
          toPage("contacto", "Contacto", "contact-page"),
          toSection("preguntas", "Preguntas frecuentes", "faq"),
        ],
      },
    ],
  },
  sections: {
    announcement: {
      label: "Barra informativa",
      settings: { text: "Compra segura, atencion directa y envios coordinados con la tienda", tone: "dark" },
    },
    categories: { settings: { title: "Compra por categoría" } },
    featuredProducts: { settings: { title: "Productos destacados", source: "featured" } },
    catalog: { settings: { title: "Todos los productos", source: "all" } },
    benefits: {
      settings: {
        title: "Comprar aquí es fácil",
        items: [
          {
            id: "disponible",
            title: "Sabes si lo hay",
            text: "El inventario se actualiza con cada venta.",
          },
          { id: "precio", title: "El precio que ves", text: "Es el mismo que pagas. El envío te lo decimos antes." },
          { id: "entrega", title: "Entrega acordada", text: "Tú escoges si lo recoges o te lo llevamos." },
          {
            id: "cambios",
            title: "Cambios sin vueltas",
            text: "Si no era lo que esperabas, escríbenos y lo resolvemos.",
          },
        ],
      },
    },
    faq: {
      settings: {
        title: "Lo que más nos preguntan",
        questions: [
          {
            id: "disponibilidad",
            question: "¿Lo tienen disponible?",
            answer: "Si aparece en la tienda, lo más seguro es que sí. Te lo confirmamos apenas llega tu pedido.",
          },
          {
            id: "envio",
            question: "¿Cuánto cuesta el envío?",
            answer: "Depende de dónde estés. Te decimos el valor y el tiempo antes de que pagues.",
          },
        ],
      },
    },
    policies: { settings: { title: "Garantías y cambios" } },
    contact: {
      settings: { title: "Te atendemos de una vez", text: "Pregunta por un producto, por tu pedido o por un cambio." },
    },
  },
};
