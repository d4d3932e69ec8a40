/*
 * Supplies a storefront design for large catalogues, in blue with a green accent on a light grey
 * page. Its sections are few: a notice, the list of all products, benefits, policies and contact,
 * with no cover or featured list. The header leads to three of those sections, while the footer
 * links to whole pages.
 */
import { type PremiumStoreTemplate, toPage, toSection } from "../storeTemplate";

/**
 * In the footer, productos and categorias both target the page "products". nameOnce keeps one
 * label per target across the columns and reads the kit's first, so with a kit that says
 * "Productos" that link stays and "Categorias" goes. Offered columns are joined by title: a kit
 * footer titled "Ayuda" would take in the links of ayuda, up to MAX_COLUMN_LINKS.
 */
export const vitrinaOrganizada: PremiumStoreTemplate = {
  id: "vitrina_organizada",
  name: "Vitrina organizada",
  description: "Para catálogos grandes: buscar, filtrar, ordenar y encontrar en segundos.",
  tone: "Marketplace elegante",
  theme: {
    typography: "modern",
    palette: { primary: "#2563eb", secondary: "#111827", accent: "#22c55e", background: "#e9ebef", text: "#111827" },
    radius: 12,
    buttonStyle: "solid",
    shadowStyle: "soft",
  },
  navigation: {
    headerLinks: [
      toPage("inicio", "Inicio", "home"),
      toSection("productos", "Productos", "catalog"),
      toSection("politicas", "Politicas", "policies"),
      toSection("contacto", "Contacto", "contact"),
    ],
    footerColumns: [
      {
        id: "catalogo",
        title: "Catalogo",
        links: [
          toPage("inicio", "Inicio", "home"),
          toPage("productos", "Productos", "products"),
          toPage("categorias", "Categorias", "products"),
        ],
      },
      {
        id: "ayuda",
        title: "Ayuda",
        links: [toPage("politicas", "Politicas", "policies-page"), toPage("contacto", "Contacto", "contact-page")],
      },
    ],
  },
  sections: {
    announcement: {
      label: "Barra informativa",
      settings: { text: "Compra con informacion clara y atencion directa de la tienda", tone: "dark" },
    },
    catalog: { settings: { title: "Todos los productos", source: "all" } },
    benefits: {
      label: "Confianza de compra",
      settings: {
        title: "Surtirse aquí rinde",
        items: [
          {
            id: "surtido",
            title: "Todo en un pedido",
            text: "Menos vueltas: encuentras la lista completa en un lugar.",
          },
          {
            id: "inventario",
            title: "Existencias reales",
            text: "Descontamos cada venta al instante: no pides lo que no hay.",
          },
          {
            id: "cantidad",
            title: "Precio por cantidad",
            text: "Si compras varias unidades, pregunta y te cotizamos.",
          },
          { id: "entrega", title: "Entrega coordinada", text: "Acordamos la hora para que alguien reciba." },
        ],
      },
    },
    policies: { settings: { title: "Cómo vendemos" } },
    contact: {
      settings: { title: "¿Compras seguido?", text: "Mándanos tu lista y te respondemos con precios y existencias." },
    },
  },
};
