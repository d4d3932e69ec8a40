/*
 * Describes a food store's look, section order and starting texts as plain data, to be laid over
 * the owner's document when the template is applied.
 */
import type { PremiumStoreTemplate } from "../storeTemplate";

/**
 * The order of the keys in sections matters: it becomes the order on the home page, between header
 * and footer, unless the kit plans home itself. So announcement and hero come first, and faq
 * closes the template's part. Each key also serves as the section's id and type, so a renamed key
 * would lay another section instead of this one.
 */
export const alimentos: PremiumStoreTemplate = {
  id: "alimentos",
  name: "Alimentos y pedidos",
  description: "Para comida, combos, domicilios y pedidos rápidos, en tonos cálidos y con el menú a la mano.",
  tone: "Calido y directo",
  theme: {
    typography: "system",
    palette: { primary: "#111111", secondary: "#3f2d20", accent: "#15803d", background: "#fffaf3", text: "#1f2937" },
    radius: 18,
    buttonStyle: "rounded",
  },
  sections: {
    announcement: { settings: { text: "Haz tu pedido y confirma entrega con la tienda", tone: "accent" } },
    hero: {
      settings: {
        title: "¿Qué se te antoja hoy?",
        subtitle: "Arma tu pedido en un minuto. Te confirmamos que lo tenemos y a qué hora llega.",
        primaryCta: "Hacer pedido",
        secondaryCta: "Escribirnos",
        layout: "centered",
      },
    },
    categories: { settings: { title: "Para cada antojo" } },
    featuredProducts: { settings: { title: "Favoritos del dia", source: "featured" } },
    catalog: { settings: { title: "Menu disponible", source: "all" } },
    contact: {
      settings: {
        title: "¿Un pedido grande?",
        text: "Para reuniones, oficinas o celebraciones, cuéntanos cuántos son y para qué día.",
      },
    },
    faq: {
      settings: {
        title: "Sobre tu pedido",
        questions: [
          {
            id: "demora",
            question: "¿Cuánto se demora?",
            answer: "Depende de lo que pidas y de dónde estés. Te decimos la hora apenas confirmamos tu pedido.",
          },
          {
            id: "ingredientes",
            question: "¿Puedo pedirlo sin algún ingrediente?",
            answer: "Cuéntanos al pedir, también si tienes una alergia, y te confirmamos si se puede.",
          },
        ],
      },
    },
  },
};
