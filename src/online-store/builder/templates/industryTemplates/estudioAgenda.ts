/*
 * Sets up a studio that takes appointments and sells products, as plain data. Services go through
 * the same product sections as goods do: catalog, categories and featuredProducts are merely
 * worded for services. Links in header and footer point at the sections below or at pages, and
 * applying the template combines both with what the owner already has.
 */
import { type PremiumStoreTemplate, toPage, toSection } from "../storeTemplate";

/**
 * The labels speak of services while the targets stay the general ones: servicios leads to the
 * catalog section from the header and to the products page from the footer. The header also needs
 * benefits, textImage and faq, so these keys must stay in step with the links. The id productos
 * names both a benefit and a question without a clash, because each list belongs to its own
 * section. The catalog's source is set to all again after the template's sections are laid,
 * together with a limit of 0, so another source written here would have no effect.
 */
export const estudioAgenda: PremiumStoreTemplate = {
  id: "estudio_agenda",
  name: "Estudio agenda",
  description: "Para belleza, bienestar y profesionales que presentan sus servicios, reciben citas y venden.",
  tone: "Editorial de servicios",
  theme: {
    typography: "humanist",
    palette: { primary: "#d31568", secondary: "#17131a", accent: "#f7c7da", background: "#ffffff", text: "#17131a" },
    radius: 8,
    buttonStyle: "pill",
    shadowStyle: "none",
  },
  navigation: {
    headerLinks: [
      toPage("inicio", "Inicio", "home"),
      toSection("servicios", "Servicios", "catalog"),
      toSection("experiencia", "Experiencia", "benefits"),
      toSection("nosotros", "Nosotros", "textImage"),
      toSection("preguntas", "Preguntas", "faq"),
    ],
    footerColumns: [
      {
        id: "descubrir",
        title: "Descubrir",
        links: [
          toPage("inicio", "Inicio", "home"),
          toPage("servicios", "Servicios", "products"),
          toSection("experiencia", "Experiencia", "benefits"),
        ],
      },
      {
        id: "informacion",
        title: "Informacion",
        links: [
          toPage("nosotros", "Nosotros", "about"),
          toSection("preguntas", "Preguntas", "faq"),
          toPage("contacto", "Contacto", "contact-page"),
        ],
      },
    ],
  },
  sections: {
    hero: {
      label: "Portada estudio",
      settings: {
        title: "Un rato para ti",
        subtitle: "Escoge tu servicio, cuéntanos qué día te queda bien y te confirmamos la cita.",
        primaryCta: "Ver servicios",
        secondaryCta: "Pedir cita",
        layout: "centered",
        animation: "zoom",
      },
    },
    benefits: {
      label: "Experiencia del cliente",
      settings: {
        title: "Así te atendemos",
        items: [
          { id: "escuchar", title: "Primero te escuchamos", text: "Hablamos de lo que quieres antes de empezar." },
          { id: "tiempo", title: "Con tu tiempo", text: "Cada cita es para una persona, sin afanes." },
          { id: "productos", title: "Productos que conocemos", text: "Te explicamos para qué sirve cada uno." },
          { id: "despues", title: "Seguimos pendientes", text: "Te decimos cómo cuidarte al salir." },
        ],
      },
    },
    categories: { settings: { title: "¿Qué te quieres hacer?" } },
    featuredProducts: { settings: { title: "Servicios elegidos para ti", source: "featured" } },
    textImage: {
      label: "Historia del estudio",
      settings: {
        title: "Un lugar donde te conocen",
        text: "Recordamos cómo te gusta, qué te sienta bien y qué probaste la última vez. Por eso la gente vuelve.",
        layout: "imageRight",
        animation: "reveal-left",
      },
    },
    catalog: { settings: { title: "Todos los servicios y productos", source: "all" } },
    testimonials: { settings: { title: "Experiencias que hablan por nosotros" } },
    faq: {
      settings: {
        title: "Antes de tu cita",
        questions: [
          {
            id: "cita",
            question: "¿Cómo pido una cita?",
            answer: "Escoge el servicio, déjanos tus datos y el día que prefieres. Te confirmamos la hora.",
          },
          {
            id: "cambio",
            question: "¿Y si no puedo llegar?",
            answer: "Avísanos apenas lo sepas y te buscamos otro espacio.",
          },
          {
            id: "productos",
            question: "¿Puedo comprar solo los productos?",
            answer: "Claro. Pídelos aquí y los recoges en el estudio, o acordamos la entrega.",
          },
        ],
      },
    },
    contact: { settings: { title: "Pide tu cita", text: "Dinos qué servicio quieres y qué días te quedan bien." } },
  },
};
