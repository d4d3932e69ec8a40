/*
 * Sets up a store for cosmetics and personal care as plain data. Theme and section texts are
 * starting values: when the template is applied, its theme keys replace those of the document,
 * while texts the owner has written are kept over the ones given here.
 */
import type { PremiumStoreTemplate } from "../storeTemplate";

/**
 * The id entrega is used for a benefit and for a question; the two stand in separate lists, and
 * within one list the ids differ. The palette is replaced as a whole, not colour by colour, so all
 * five colours have to be given: with accent missing, the document's earlier accent wouldn't be
 * merged in. A kit with its own palette replaces this one in the same way. Home runs from
 * announcement and hero through benefits, products and story to contact, in key order, unless the
 * kit has its own plan for home.
 */
export const naturalBelleza: PremiumStoreTemplate = {
  id: "natural_belleza",
  name: "Natural y belleza",
  description: "Para cosmética, bienestar, plantas, cuidado personal y hecho a mano, con aire y letra editorial.",
  tone: "Editorial claro",
  theme: {
    typography: "editorial",
    palette: { primary: "#2e5e3e", secondary: "#15251c", accent: "#9f7d52", background: "#f7f7f1", text: "#1a1a1a" },
    radius: 20,
    buttonStyle: "rounded",
  },
  sections: {
    announcement: {
      label: "Barra anuncio",
      settings: { text: "Productos seleccionados con atencion personalizada", tone: "light" },
    },
    hero: {
      label: "Hero natural",
      settings: {
        title: "Cuidado natural para todos los días",
        subtitle: "Productos que conocemos bien y usamos en casa. Escoge los tuyos y te ayudamos con el resto.",
        primaryCta: "Ver productos",
        secondaryCta: "Pedir consejo",
        layout: "editorial",
      },
    },
    benefits: {
      settings: {
        title: "Cuidarte puede ser sencillo",
        items: [
          {
            id: "seleccion",
            title: "Escogidos con calma",
            text: "Solo ofrecemos lo que le recomendaríamos a un amigo.",
          },
          { id: "asesoria", title: "Te ayudamos a elegir", text: "Cuéntanos qué necesitas y te decimos qué te sirve." },
          { id: "existencias", title: "Lo que ves, lo hay", text: "La tienda confirma tu pedido antes de que pagues." },
          { id: "entrega", title: "Llega bien empacado", text: "Acordamos contigo el día y el lugar de la entrega." },
        ],
      },
    },
    featuredProducts: { settings: { title: "Productos destacados", source: "featured" } },
    textImage: {
      settings: {
        title: "Menos cosas, mejor escogidas",
        text: "Creemos que cuidarse no necesita veinte frascos. Por eso tenemos pocos productos, sabemos qué lleva cada uno y te contamos cómo usarlo para que te dure y te sirva.",
        layout: "imageRight",
      },
    },
    categories: { settings: { title: "Encuentra lo tuyo" } },
    catalog: { settings: { title: "Compra por catalogo", source: "all" } },
    faq: {
      settings: {
        title: "Antes de pedir",
        questions: [
          {
            id: "piel",
            question: "¿Cómo sé cuál es para mí?",
            answer:
              "Escríbenos qué buscas y si tienes alguna alergia. Te recomendamos con honestidad, también si no lo tenemos.",
          },
          {
            id: "entrega",
            question: "¿Cómo recibo mi pedido?",
            answer: "Confirmamos que todo esté disponible y acordamos contigo el envío o la recogida.",
          },
        ],
      },
    },
    contact: {
      settings: { title: "¿Te ayudamos a escoger?", text: "Déjanos tu pregunta y te respondemos con gusto." },
    },
  },
};
