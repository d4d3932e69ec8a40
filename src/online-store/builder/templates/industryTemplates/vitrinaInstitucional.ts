/*
 * Supplies a formal storefront design in red, dark grey and gold, with Spanish texts about clear
 * terms and personal service. Menu and sections depend on each other: the header points at
 * catalog, categories, policies and contact, and each of these has an entry in sections. The texts
 * are defaults that yield to what the owner wrote, except the titles of featuredProducts and
 * catalog, which the template decides. forgetTemplateContent can later tell a listed template's
 * texts from the owner's and swap them for a new section's defaults.
 */
import { type PremiumStoreTemplate, toPage, toSection } from "../storeTemplate";

/**
 * In the header, a shared id is enough to make two links alike. contacto reads "Atencion al
 * cliente" here, yet the kit's link with that id comes first, so the kit's label is the one
 * offered. categorias and politicas have ids that the kit's header lacks, and can add up to two
 * links within MAX_HEADER_LINKS. Section labels such as "Portada institucional" apply where the
 * earlier section had none. Template texts are recognised by exact value: after a wording changes
 * here, a draft with the former wording counts as the owner's unless another template or kit
 * brings it.
 */
export const vitrinaInstitucional: PremiumStoreTemplate = {
  id: "vitrina_institucional",
  name: "Vitrina institucional",
  description:
    "Para negocios donde la confianza es lo primero: menú completo, promociones amplias e información clara.",
  tone: "Institucional contemporaneo",
  theme: {
    typography: "modern",
    palette: { primary: "#d71920", secondary: "#202124", accent: "#f1b24b", background: "#f5f6f7", text: "#18181b" },
    radius: 12,
    buttonStyle: "solid",
    shadowStyle: "soft",
  },
  navigation: {
    headerLinks: [
      toPage("inicio", "Inicio", "home"),
      toSection("productos", "Productos", "catalog"),
      toSection("categorias", "Categorias", "categories"),
      toSection("politicas", "Informacion de compra", "policies"),
      toSection("contacto", "Atencion al cliente", "contact"),
    ],
    footerColumns: [
      {
        id: "tienda",
        title: "Tienda",
        links: [
          toPage("inicio", "Inicio", "home"),
          toPage("productos", "Productos", "products"),
          toSection("categorias", "Categorias", "categories"),
        ],
      },
      {
        id: "informacion",
        title: "Informacion",
        links: [
          toPage("politicas", "Politicas", "policies-page"),
          toSection("preguntas", "Preguntas frecuentes", "faq"),
          toPage("contacto", "Contacto", "contact-page"),
        ],
      },
    ],
  },
  sections: {
    hero: {
      label: "Portada institucional",
      settings: {
        title: "Compra con quien responde",
        subtitle: "Productos con información completa, atención por personas y condiciones por escrito.",
        primaryCta: "Ver productos",
        secondaryCta: "Hablar con un asesor",
        layout: "institutional",
      },
    },
    textImage: {
      label: "Promocion principal",
      settings: {
        title: "Te acompañamos antes, durante y después",
        text: "Resolvemos tus dudas antes de comprar, te avisamos en cada paso del pedido y seguimos aquí cuando ya lo tienes.",
        layout: "imageRight",
      },
    },
    categories: { settings: { title: "¿En qué te ayudamos?" } },
    featuredProducts: { settings: { title: "Te puede interesar", source: "featured" } },
    benefits: {
      label: "Beneficios de compra",
      settings: {
        title: "Nuestro compromiso",
        items: [
          { id: "informacion", title: "Información completa", text: "Precio, condiciones y entrega antes de decidir." },
          { id: "personas", title: "Atención por personas", text: "Te responde alguien que conoce el producto." },
          { id: "pedido", title: "Pedido con registro", text: "Queda guardado, con fecha y detalle." },
          { id: "respaldo", title: "Respaldo después", text: "Si algo no salió bien, lo revisamos contigo." },
        ],
      },
    },
    catalog: { settings: { title: "Todos los productos", source: "all" } },
    faq: {
      settings: {
        title: "Preguntas frecuentes",
        questions: [
          {
            id: "compra",
            question: "¿Cómo compro?",
            answer:
              "Agrega los productos, deja tus datos y envía el pedido. Te confirmamos disponibilidad, valor y entrega.",
          },
          {
            id: "cambios",
            question: "¿Puedo hacer un cambio?",
            answer: "Sí, según las condiciones de compra. Escríbenos con el número del pedido y te decimos cómo.",
          },
          {
            id: "empresas",
            question: "¿Atienden empresas?",
            answer: "Sí. Cuéntanos qué necesitan y en qué cantidad, y les enviamos una cotización.",
          },
        ],
      },
    },
    policies: { settings: { title: "Información de compra" } },
    contact: {
      settings: { title: "Atención al cliente", text: "Déjanos tu consulta y te contactamos en horario de atención." },
    },
  },
};
