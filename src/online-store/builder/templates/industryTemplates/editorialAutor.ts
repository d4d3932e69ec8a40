/*
 * Sets up a fashion store with an editorial look as plain data. Its links and sections work as one
 * set: apart from the home link, the header leads to sections, while the footer leads mostly to
 * separate pages. The sections supply the targets and the starting texts.
 */
import { type PremiumStoreTemplate, toPage, toSection } from "../storeTemplate";

/**
 * The story is reachable in two ways under one link id: historia goes to the textImage section
 * from the header and to the about page from the footer. Removing textImage would therefore leave
 * the header link without its section here. shadowStyle is written out as none, which replaces the
 * document's value; leaving the key out would let a shadow from the previous look remain, unless
 * the kit sets its own. The texts are only starting values and give way to what the owner has
 * written.
 */
export const editorialAutor: PremiumStoreTemplate = {
  id: "editorial_autor",
  name: "Editorial de autor",
  description:
    "Para moda y estilo con páginas de producto guiadas por la foto, en negro, blanco y un acento eléctrico.",
  tone: "Editorial contemporaneo",
  theme: {
    typography: "modern",
    palette: { primary: "#0a0a0a", secondary: "#0a0a0a", accent: "#d8ff3e", background: "#ffffff", text: "#0a0a0a" },
    radius: 6,
    buttonStyle: "solid",
    shadowStyle: "none",
  },
  navigation: {
    headerLinks: [
      toPage("inicio", "Inicio", "home"),
      toSection("colecciones", "Colecciones", "categories"),
      toSection("productos", "Productos", "catalog"),
      toSection("historia", "Nuestra historia", "textImage"),
      toSection("contacto", "Contacto", "contact"),
    ],
    footerColumns: [
      {
        id: "explorar",
        title: "Explorar",
        links: [
          toPage("inicio", "Inicio", "home"),
          toSection("colecciones", "Colecciones", "categories"),
          toPage("productos", "Productos", "products"),
        ],
      },
      {
        id: "informacion",
        title: "Informacion",
        links: [
          toPage("historia", "Nuestra historia", "about"),
          toPage("politicas", "Politicas", "policies-page"),
          toPage("contacto", "Contacto", "contact-page"),
        ],
      },
    ],
  },
  sections: {
    announcement: {
      label: "Barra informativa",
      settings: { text: "Compra directa, inventario actualizado y atencion de la tienda", tone: "dark" },
    },
    hero: {
      label: "Portada editorial",
      settings: {
        title: "Viste a tu manera",
        subtitle: "Piezas con carácter, para quien no se viste como todo el mundo.",
        primaryCta: "Ver la colección",
        secondaryCta: "Pedir consejo",
        layout: "editorial",
        animation: "zoom",
      },
    },
    categories: { label: "Colecciones", settings: { title: "Colecciones" } },
    featuredProducts: { settings: { title: "Seleccion de la tienda", source: "featured" } },
    textImage: {
      label: "Historia de marca",
      settings: {
        title: "Cada pieza tiene su porqué",
        text: "La miramos como la miras tú: cómo cae, cómo se siente y con qué se pone. Si no nos convence, no entra a la tienda.",
        layout: "imageLeft",
        animation: "reveal-left",
      },
    },
    catalog: { settings: { title: "Todos los productos", source: "all" } },
    testimonials: { settings: { title: "Lo que dicen nuestros clientes" } },
    policies: { settings: { title: "Cambios y envíos" } },
    contact: {
      settings: { title: "Hablemos", text: "¿Quieres otra talla, otro color o algo a tu medida? Escríbenos." },
    },
  },
};
