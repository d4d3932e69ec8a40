/*
 * Sets up a store with many products as plain data, with categories and products ahead of the
 * gallery.
 */
import type { PremiumStoreTemplate } from "../storeTemplate";

/**
 * Without a hero key, the home page goes from the announcement straight to the categories, unless
 * the kit plans home otherwise. An earlier hero keeps its entry in the document but gets no place
 * in the new order, so it remains there for a later template that has one.
 */
export const catalogoVisual: PremiumStoreTemplate = {
  id: "catalogo_visual",
  name: "Catalogo visual intenso",
  description: "Para tiendas con muchas fotos, categorías y productos: se entra directo a mirar y comprar.",
  tone: "Producto primero",
  theme: {
    typography: "system",
    palette: { primary: "#111827", secondary: "#111111", accent: "#dc2626", background: "#ffffff", text: "#111827" },
    radius: 18,
    buttonStyle: "rounded",
  },
  sections: {
    announcement: { settings: { text: "Explora productos por categoria y agrega al carrito", tone: "dark" } },
    categories: { settings: { title: "Empieza por aquí" } },
    featuredProducts: { settings: { title: "Destacados para comprar ahora", source: "featured" } },
    catalog: { settings: { title: "Todos los productos", source: "all" } },
    gallery: {
      settings: {
        title: "Galeria de marca",
        text: "Así se ve lo que vendemos cuando ya está en casa.",
        imageUrl: "",
        layout: "stacked",
      },
    },
    contact: {
      settings: {
        title: "¿No lo encontraste?",
        text: "Mándanos una foto o el nombre del producto. Si no lo tenemos, te decimos cuándo llega.",
      },
    },
  },
};
