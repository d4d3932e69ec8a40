/*
 * Sets up a business that explains its work before it sells, as plain data. Benefits and the story
 * come before the catalog in the key order, which gives the home page its sequence when the kit
 * plans none.
 */
import type { PremiumStoreTemplate } from "../storeTemplate";

/**
 * This template names no featuredProducts. If the document or the kit has that section, applying
 * still lays the kit's cardStyle and limit over it; if neither does, that step is skipped and no
 * such section is created. The sections given here are laid with visible set to true, whatever the
 * document had, so a faq hidden earlier is laid as a visible one. Policies stand last among the
 * keys, after contact, and so close the template's part of the home page.
 */
export const servicios: PremiumStoreTemplate = {
  id: "servicios",
  name: "Servicios con catalogo",
  description: "Para negocios que venden y también explican: qué hacen, hasta dónde llegan y cómo contactarlos.",
  tone: "Profesional sobrio",
  theme: {
    typography: "classic",
    palette: { primary: "#0f172a", secondary: "#334155", accent: "#0f766e", background: "#f8fafc", text: "#111827" },
    radius: 14,
    buttonStyle: "solid",
  },
  sections: {
    hero: {
      settings: {
        title: "Un trabajo bien hecho, desde la primera llamada",
        subtitle: "Cuéntanos qué necesitas. Te explicamos cómo lo hacemos, cuánto cuesta y cuándo queda listo.",
        primaryCta: "Ver servicios",
        secondaryCta: "Pedir cotización",
        layout: "editorial",
      },
    },
    benefits: {
      settings: {
        title: "Cómo trabajamos",
        items: [
          { id: "escuchar", title: "Primero escuchamos", text: "Nos cuentas qué necesitas y para cuándo." },
          { id: "precio", title: "Precio antes de empezar", text: "Sabes cuánto cuesta y qué incluye." },
          { id: "fecha", title: "Fecha acordada", text: "Te decimos cuándo empezamos y cuándo queda listo." },
          { id: "respaldo", title: "Respondemos después", text: "Si algo no quedó bien, lo revisamos contigo." },
        ],
      },
    },
    textImage: {
      settings: {
        title: "Hablamos claro antes de empezar",
        text: "Primero miramos qué necesitas y te decimos el precio. Solo empezamos cuando estás de acuerdo, y te avisamos si algo cambia por el camino.",
        layout: "imageRight",
      },
    },
    catalog: { settings: { title: "Productos y servicios disponibles", source: "all" } },
    faq: {
      settings: {
        title: "Preguntas de nuestros clientes",
        questions: [
          {
            id: "cotizacion",
            question: "¿Cómo pido una cotización?",
            answer: "Cuéntanos qué necesitas, con fotos si las tienes. Te respondemos con el precio y el tiempo.",
          },
          {
            id: "cobertura",
            question: "¿Hasta dónde llegan?",
            answer: "Dinos tu barrio o municipio y te confirmamos si podemos ir.",
          },
        ],
      },
    },
    contact: {
      settings: {
        title: "Cuéntanos qué necesitas",
        text: "Déjanos tus datos y te llamamos para entender el trabajo y cotizarlo.",
      },
    },
    policies: { settings: { title: "Condiciones del servicio" } },
  },
};
