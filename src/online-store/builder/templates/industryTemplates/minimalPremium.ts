/*
 * Sets up a sparse store as plain data, with only four sections.
 */
import type { PremiumStoreTemplate } from "../storeTemplate";

/**
 * Sections that aren't named here aren't deleted. A visible faq with the owner's own questions
 * that stood on the home page, for example, stays there after the template's sections, provided no
 * page of the new order lists it already.
 */
export const minimalPremium: PremiumStoreTemplate = {
  id: "minimal_premium",
  name: "Minimal premium",
  description: "Para marcas que quieren una página blanca, sobria y silenciosa, con el producto en el centro.",
  tone: "Minimal limpio",
  theme: {
    typography: "modern",
    palette: { primary: "#000000", secondary: "#404040", accent: "#525252", background: "#ffffff", text: "#111111" },
    radius: 10,
    buttonStyle: "solid",
  },
  sections: {
    hero: {
      settings: {
        title: "Lo esencial, bien hecho",
        subtitle: "Una selección corta de productos que duran.",
        primaryCta: "Ver selección",
        secondaryCta: "Escribirnos",
        layout: "centered",
      },
    },
    featuredProducts: { settings: { title: "Seleccion premium", source: "featured" } },
    catalog: { settings: { title: "Catalogo", source: "all" } },
    contact: { settings: { title: "Escríbenos", text: "Cuéntanos qué buscas y te respondemos." } },
  },
};
