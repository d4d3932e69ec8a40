/*
 * Supplies the look and the Spanish shop texts for a store that sells devices, accessories and
 * spare parts. It is plain data: a theme, and settings grouped by section type, which other code
 * merges with a kit and the owner's draft. It sets no navigation, so mergeTemplateNavigation takes
 * the offered menu from the kit alone.
 */
import type { PremiumStoreTemplate } from "../storeTemplate";

/**
 * The keys of sections serve as both id and type when keepSectionContent.ts records template
 * texts, so they must name section types. policies has just a title because the kit supplies its
 * text. Lists are compared whole: once the owner edits one of the four benefits, all four are kept
 * as the owner's.
 */
export const tecnologia: PremiumStoreTemplate = {
  id: "tecnologia",
  name: "Tecnologia y accesorios",
  description: "Para equipos, accesorios, repuestos y gadgets: claro, ordenado y fácil de comparar.",
  tone: "Preciso y confiable",
  theme: {
    typography: "modern",
    palette: { primary: "#111827", secondary: "#0f172a", accent: "#2563eb", background: "#f8fafc", text: "#111827" },
    radius: 12,
    buttonStyle: "solid",
  },
  sections: {
    announcement: { settings: { text: "Productos verificados y atencion directa", tone: "dark" } },
    hero: {
      settings: {
        title: "El accesorio que sí le sirve a tu equipo",
        subtitle: "Dinos la marca y el modelo, y te confirmamos si es compatible antes de que compres.",
        primaryCta: "Ver productos",
        secondaryCta: "Consultar modelo",
        layout: "split",
      },
    },
    benefits: {
      settings: {
        title: "Compra sin sorpresas",
        items: [
          { id: "compatible", title: "Compatibilidad confirmada", text: "Revisamos tu modelo antes de despachar." },
          { id: "probado", title: "Revisado al despachar", text: "Miramos que vaya completo y en buen estado." },
          {
            id: "inventario",
            title: "Inventario al día",
            text: "Lo actualizamos con cada venta: lo que ves, lo tenemos.",
          },
          { id: "respaldo", title: "Alguien responde", text: "Si algo falla, escribes aquí y te atiende la tienda." },
        ],
      },
    },
    categories: { settings: { title: "¿Qué estás buscando?" } },
    featuredProducts: { settings: { title: "Recomendados", source: "featured" } },
    catalog: { settings: { title: "Inventario disponible", source: "all" } },
    faq: {
      settings: {
        title: "Antes de comprar",
        questions: [
          {
            id: "compatible",
            question: "¿Cómo sé si funciona con mi equipo?",
            answer: "Mándanos la marca y el modelo, o una foto de la etiqueta. Te respondemos antes de que pagues.",
          },
        ],
      },
    },
    policies: { settings: { title: "Garantía y devoluciones" } },
  },
};
