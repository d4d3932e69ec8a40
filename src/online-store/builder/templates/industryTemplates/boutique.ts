/*
 * Sets up a fashion store as plain data: hero and gallery lead, and the products follow after
 * them.
 */
import type { PremiumStoreTemplate } from "../storeTemplate";

/**
 * There is no announcement here. Unless the kit lists one for home, a bar the owner had on that
 * page leaves the page order, as covers aren't among the sections that are carried over; its data
 * stays in the document's sections. The theme gives no shadowStyle either, so the document's value
 * stands unless the kit sets one.
 */
export const boutique: PremiumStoreTemplate = {
  id: "boutique",
  name: "Boutique premium",
  description:
    "Para moda, accesorios y marcas personales que venden por la foto, en blanco y negro con un toque dorado.",
  tone: "Visual editorial",
  theme: {
    typography: "modern",
    palette: { primary: "#000000", secondary: "#2f2a25", accent: "#c6a46b", background: "#ffffff", text: "#111111" },
    radius: 16,
    buttonStyle: "pill",
  },
  sections: {
    hero: {
      label: "Hero boutique",
      settings: {
        title: "Prendas para volver a ponerse",
        subtitle: "Mira con calma. Si una te gusta, escríbenos y la separamos para ti.",
        primaryCta: "Ver la colección",
        secondaryCta: "Preguntar por tallas",
        layout: "split",
      },
    },
    gallery: {
      settings: {
        title: "Míralo de cerca",
        text: "Las telas, los colores y los detalles que hacen que una pieza se sienta tuya.",
        imageUrl: "",
        layout: "imageLeft",
      },
    },
    featuredProducts: { settings: { title: "Lo mas buscado", source: "featured" } },
    categories: { settings: { title: "Compra por estilo" } },
    catalog: { settings: { title: "Todos los productos", source: "all" } },
    testimonials: { settings: { title: "Clientes felices" } },
    contact: {
      settings: {
        title: "¿Dudas con la talla?",
        text: "Cuéntanos tu talla y lo que te gustó. Te decimos cómo queda y si la tenemos.",
      },
    },
  },
};
