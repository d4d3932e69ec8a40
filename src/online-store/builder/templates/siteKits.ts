/*
 * Holds the table that completes a store template into a site of five pages. A template brings the
 * sections of the home page, its palette and its typography; the kit adds the rest of the look,
 * the header and footer, and the sections and texts of the four other pages. findPremiumTemplate
 * joins the two by looking for the template's id in templateIds, so those strings are the only tie
 * between them. The code here is data alone, and section names and variants are plain strings, so
 * the compiler doesn't notice a misspelt one.
 */
import type { PremiumBuilderTheme } from "../../../store-design/builderTheme";

/** What turns a template's first page into a whole site: its look, its other pages and their texts. */
export interface PremiumSiteKit {
  /**
   * Unique in the table, but not what a kit is found by: findPremiumTemplate goes through
   * templateIds and never reads this id. Passing "modern-retail-v2" to it gives undefined, since
   * it takes the id of a template, such as "tecnologia".
   */
  id: string;
  /**
   * Names the kit, not the template. Four templates share "Editorial Commerce", so this name can't
   * tell one of them from another; PremiumStoreTemplate has a name of its own for that.
   */
  name: string;
  /** The templates that use this kit. Each template has one kit. */
  templateIds: readonly string[];
  /**
   * The half of the look that a template leaves open. PremiumStoreTemplate's theme sets none of
   * these five fields, so the two can be merged in either order without one overwriting the other.
   * A theme preset applied later replaces cardStyle, sectionWidth and spacingScale but keeps the
   * first two: with "bold_catalog" on institutional-trust-v2, "minimal", "contained" and
   * "balanced" become "elevated", "full" and "compact", while productDetailMode stays "page".
   */
  theme: Pick<
    PremiumBuilderTheme,
    "storefrontStyle" | "productDetailMode" | "cardStyle" | "sectionWidth" | "spacingScale"
  >;
  /** Describes the header, the products, a product's page and the footer for the owner who chooses a template. */
  presentation: readonly [header: string, products: string, detail: string, footer: string];
  /**
   * The header is sticky except in immersive-launch-v2, whose menu lies over the cover.
   * findPremiumTemplate returns the kit itself and not a copy, and the fields inside this object
   * aren't readonly, so a write to them compiles and would change the header for each template
   * that shares the kit. Build a new object instead of changing this one.
   */
  header: { variant: string; sticky: boolean; navigation: string; logoScale: string };
  /**
   * Density repeats the theme's spacingScale in each of the six kits, for example "compact" in
   * both places of structured-market-v2. The type doesn't tie them, so whoever changes one has to
   * change the other by hand to keep the footer in step with the pages. Columns run from 2 for the
   * statement footer to 5 for the directory.
   */
  footer: { variant: string; density: string; columns: number };
  /** How many products are shown at first. */
  limits: { catalog: number; featuredProducts: number };
  /** The names of the links in the menu, and the title of the footer's column. */
  labels: { products: string; about: string; contact: string; footer: string };
  /** The sections of each page between its header and its footer. */
  contents: Record<"products" | "about" | "contact-page" | "policies-page", readonly string[]>;
  /**
   * Texts for the pages that the kit adds; those of the home page come from the template's own
   * sections. They are written once for a kit and shared by its templates, so they have to fit
   * them all: what modern-retail-v2 says must suit "tecnologia" as well as "alimentos".
   */
  copy: {
    /**
     * In each kit, contents.products begins with "sitekit-products-intro" and lists "catalog"
     * after it, so an introduction is read before the products. The words speak of the offer as a
     * whole and name no product, because the store's real catalogue isn't known here.
     */
    products: { eyebrow: string; title: string; text: string };
    /**
     * Each kit lists "sitekit-about-story" for its about page, but not in the same place. It comes
     * first in four kits and second in modern-retail-v2 and immersive-launch-v2, after the
     * benefits or the gallery, so the title can't count on opening the page.
     */
    about: { title: string; text: string };
    /**
     * Required even of a kit that doesn't list "sitekit-newsletter". editorial-commerce-v2 has
     * that section on its products and contact pages, immersive-launch-v2 on its contact page, and
     * the other four on none of the pages in contents.
     */
    newsletter: { title: string; text: string };
    /**
     * "sitekit-social-proof" stands on the about page of each kit except structured-market-v2,
     * whose about page ends with "policies". The type requires the title there too.
     */
    proofTitle: string;
    /** Stands in for the store's own terms, and above them once they are written. */
    policiesText: string;
    /**
     * "sitekit-contact-faq" isn't bound to the contact page. studio-services-v2 lists it on the
     * products page as well, and immersive-launch-v2 on the policies page alone, so a title should
     * also make sense away from the contact details.
     */
    contactFaqTitle: string;
  };
}

/**
 * A template id belongs in just one kit. findPremiumTemplate takes the first kit whose templateIds
 * include it, so an id listed twice would silently get the earlier kit; while ids are unique, the
 * order of the kits doesn't affect the result. For "alimentos" the search passes
 * editorial-commerce-v2 and stops at modern-retail-v2, with its limits of 24 and 8 products and
 * its "modal" details. A new template needs its id here as well as its place in
 * premiumStoreTemplates: without a kit, listPremiumTemplates would still list it, but
 * findPremiumTemplate would return undefined.
 */
export const premiumSiteKits: readonly PremiumSiteKit[] = [
  {
    id: "editorial-commerce-v2",
    name: "Editorial Commerce",
    templateIds: ["natural_belleza", "boutique", "minimal_premium", "editorial_autor"],
    theme: {
      storefrontStyle: "fashion-commerce",
      productDetailMode: "page",
      cardStyle: "minimal",
      sectionWidth: "wide",
      spacingScale: "airy",
    },
    presentation: ["logo al centro", "fotos grandes", "cada producto en su página", "pie en columnas"],
    header: { variant: "editorial-centered", sticky: true, navigation: "balanced", logoScale: "large" },
    footer: { variant: "editorial-columns", density: "airy", columns: 3 },
    limits: { catalog: 16, featuredProducts: 8 },
    labels: { products: "Productos", about: "Nosotros", contact: "Contacto", footer: "La marca" },
    contents: {
      products: ["sitekit-products-intro", "categories", "catalog", "sitekit-newsletter"],
      about: ["sitekit-about-story", "benefits", "sitekit-brand-gallery", "sitekit-social-proof"],
      "contact-page": ["contact", "sitekit-contact-faq", "sitekit-newsletter"],
      "policies-page": ["policies", "faq"],
    },
    copy: {
      products: {
        eyebrow: "Coleccion completa",
        title: "Piezas elegidas para durar",
        text: "Explora la coleccion por categoria y descubre el detalle de cada producto.",
      },
      about: {
        title: "La historia detras de cada eleccion",
        text: "Preferimos pocas piezas, bien escogidas. Las miramos de cerca antes de ofrecerlas y nos quedamos con las que usaríamos nosotros.",
      },
      newsletter: {
        title: "Notas de la marca",
        text: "Déjanos tu correo y te contamos de primeras lo que va llegando.",
      },
      proofTitle: "Historias de clientes",
      policiesText:
        "Antes de que pagues te confirmamos disponibilidad, precio y entrega. Si algo no te queda o no llega bien, escríbenos con el número de tu pedido y lo miramos contigo.",
      contactFaqTitle: "Antes de escribirnos",
    },
  },
  {
    id: "modern-retail-v2",
    name: "Modern Retail",
    templateIds: ["tecnologia", "alimentos", "comercio_moderno"],
    theme: {
      storefrontStyle: "modern-commerce",
      productDetailMode: "modal",
      cardStyle: "elevated",
      sectionWidth: "wide",
      spacingScale: "balanced",
    },
    presentation: ["buscador a la vista", "categorías y filtros al lado", "compra rápida", "pie con ayuda al cliente"],
    header: { variant: "retail-utility", sticky: true, navigation: "category-first", logoScale: "medium" },
    footer: { variant: "retail-service", density: "balanced", columns: 4 },
    limits: { catalog: 24, featuredProducts: 8 },
    labels: { products: "Productos", about: "Nosotros", contact: "Contacto", footer: "Servicio al cliente" },
    contents: {
      products: ["sitekit-products-intro", "categories", "catalog", "benefits"],
      about: ["benefits", "sitekit-about-story", "sitekit-social-proof"],
      "contact-page": ["contact", "sitekit-contact-faq"],
      "policies-page": ["policies", "sitekit-contact-faq"],
    },
    copy: {
      products: {
        eyebrow: "Compra por categoria",
        title: "Encuentra lo que necesitas mas rapido",
        text: "Compara opciones, revisa disponibilidad y agrega productos sin perder contexto.",
      },
      about: {
        title: "Una tienda pensada para resolver",
        text: "Sabemos que buscas algo que funcione y que llegue pronto. Te ayudamos a comparar, te confirmamos si está disponible y respondemos por lo que vendemos.",
      },
      newsletter: {
        title: "Ofertas y novedades utiles",
        text: "Te avisamos cuando lleguen productos nuevos o haya una buena oferta.",
      },
      proofTitle: "Compras con respaldo",
      policiesText:
        "Antes de que pagues te confirmamos disponibilidad, valor del envío y tiempo de entrega. Si algo llega mal, escríbenos con el número de tu pedido y lo revisamos.",
      contactFaqTitle: "Ayuda para tu compra",
    },
  },
  {
    id: "structured-market-v2",
    name: "Structured Market",
    templateIds: ["vitrina_organizada"],
    theme: {
      storefrontStyle: "structured-commerce",
      productDetailMode: "modal",
      cardStyle: "elevated",
      sectionWidth: "full",
      spacingScale: "compact",
    },
    presentation: [
      "buscador grande",
      "muchos productos con filtros fijos",
      "características primero",
      "pie como directorio",
    ],
    header: { variant: "marketplace-search", sticky: true, navigation: "department-first", logoScale: "compact" },
    footer: { variant: "marketplace-directory", density: "compact", columns: 5 },
    limits: { catalog: 24, featuredProducts: 12 },
    labels: { products: "Catalogo", about: "Empresa", contact: "Contacto", footer: "Directorio" },
    contents: {
      products: ["sitekit-products-intro", "catalog", "benefits", "policies"],
      about: ["sitekit-about-story", "benefits", "policies"],
      "contact-page": ["contact", "sitekit-contact-faq", "policies"],
      "policies-page": ["policies", "faq", "contact"],
    },
    copy: {
      products: {
        eyebrow: "Catalogo organizado",
        title: "Todo el surtido en un solo lugar",
        text: "Usa categorias, busqueda y filtros para recorrer un inventario amplio con claridad.",
      },
      about: {
        title: "Capacidad, surtido y cumplimiento",
        text: "Surtimos hogares y negocios con un inventario amplio y al día. Si compras seguido o en cantidad, escríbenos: te cotizamos y acordamos la entrega contigo.",
      },
      newsletter: {
        title: "Actualizaciones de inventario",
        text: "Déjanos tu correo y te avisamos cuando vuelva lo que se agotó.",
      },
      proofTitle: "Clientes que vuelven",
      policiesText:
        "Confirmamos existencias y precio antes de que pagues, y acordamos contigo el día de la entrega. Si falta algo en tu pedido, escríbenos y lo revisamos.",
      contactFaqTitle: "Soporte comercial",
    },
  },
  {
    id: "institutional-trust-v2",
    name: "Institutional Trust",
    templateIds: ["servicios", "vitrina_institucional"],
    theme: {
      storefrontStyle: "institutional-commerce",
      productDetailMode: "page",
      cardStyle: "minimal",
      sectionWidth: "contained",
      spacingScale: "balanced",
    },
    presentation: ["menú completo", "oferta explicada", "condiciones a la vista", "pie con el mapa del sitio"],
    header: { variant: "institutional-banded", sticky: true, navigation: "formal", logoScale: "medium" },
    footer: { variant: "institutional-sitemap", density: "balanced", columns: 4 },
    limits: { catalog: 12, featuredProducts: 6 },
    labels: { products: "Soluciones", about: "Empresa", contact: "Contacto", footer: "Informacion" },
    contents: {
      products: ["sitekit-products-intro", "categories", "catalog", "benefits", "policies"],
      about: ["sitekit-about-story", "benefits", "sitekit-social-proof", "policies"],
      "contact-page": ["contact", "sitekit-contact-faq", "policies"],
      "policies-page": ["policies", "faq"],
    },
    copy: {
      products: {
        eyebrow: "Soluciones disponibles",
        title: "Una oferta clara para decidir con confianza",
        text: "Consulta caracteristicas, alcance y condiciones antes de solicitar o comprar.",
      },
      about: {
        title: "Experiencia que respalda cada entrega",
        text: "Antes de cada pedido te explicamos qué incluye, cuánto tarda y qué condiciones tiene. Después te acompañamos hasta que todo quede como lo acordamos.",
      },
      newsletter: {
        title: "Informacion institucional",
        text: "Recibe por correo cambios de horario, nuevos servicios y lo que te sirva saber.",
      },
      proofTitle: "Confianza comprobable",
      policiesText:
        "Antes de confirmar te decimos el precio, qué incluye y cuándo lo recibes. Si algo cambia por el camino, lo acordamos contigo primero.",
      contactFaqTitle: "Canales de atencion",
    },
  },
  {
    id: "immersive-launch-v2",
    name: "Immersive Launch",
    templateIds: ["catalogo_visual", "vanguardia_inmersiva"],
    theme: {
      storefrontStyle: "immersive-commerce",
      productDetailMode: "page",
      cardStyle: "editorial",
      sectionWidth: "full",
      spacingScale: "airy",
    },
    presentation: [
      "menú sobre la portada",
      "fotos de distintos tamaños",
      "producto a pantalla completa",
      "pie con una frase",
    ],
    header: { variant: "immersive-overlay", sticky: false, navigation: "minimal", logoScale: "large" },
    footer: { variant: "immersive-statement", density: "airy", columns: 2 },
    limits: { catalog: 12, featuredProducts: 6 },
    labels: { products: "Productos", about: "Nosotros", contact: "Contacto", footer: "Descubre" },
    contents: {
      products: ["sitekit-products-intro", "sitekit-brand-gallery", "catalog"],
      about: ["sitekit-brand-gallery", "sitekit-about-story", "sitekit-social-proof"],
      "contact-page": ["contact", "sitekit-newsletter"],
      "policies-page": ["policies", "sitekit-contact-faq"],
    },
    copy: {
      products: {
        eyebrow: "Explora la seleccion",
        title: "Objetos que merecen una escena propia",
        text: "Míralos sin afán. Cada uno tiene su página, con fotos grandes y todo lo que quieres saber.",
      },
      about: {
        title: "Una vision convertida en experiencia",
        text: "Buscamos productos con carácter, de esos que se quedan contigo. Cada uno está aquí porque primero nos emocionó a nosotros.",
      },
      newsletter: { title: "Entra al universo de la marca", text: "Recibe lanzamientos y novedades seleccionadas." },
      proofTitle: "La comunidad de la marca",
      policiesText:
        "Antes de que pagues te confirmamos el pedido, el envío y la fecha. Si algo no llega como lo esperabas, escríbenos con una foto y lo revisamos contigo.",
      contactFaqTitle: "Conversemos",
    },
  },
  {
    id: "studio-services-v2",
    name: "Studio Services",
    templateIds: ["estudio_agenda"],
    theme: {
      storefrontStyle: "studio-scheduling",
      productDetailMode: "page",
      cardStyle: "minimal",
      sectionWidth: "contained",
      spacingScale: "airy",
    },
    presentation: [
      "servicios primero",
      "carta de servicios",
      "cada servicio explicado",
      "pie con los datos del estudio",
    ],
    header: { variant: "studio-booking", sticky: true, navigation: "service-first", logoScale: "medium" },
    footer: { variant: "studio-contact", density: "airy", columns: 3 },
    limits: { catalog: 18, featuredProducts: 6 },
    labels: { products: "Servicios", about: "El estudio", contact: "Agendar", footer: "Estudio" },
    contents: {
      products: ["sitekit-products-intro", "categories", "catalog", "sitekit-contact-faq"],
      about: ["sitekit-about-story", "benefits", "sitekit-social-proof"],
      "contact-page": ["contact", "sitekit-contact-faq"],
      "policies-page": ["policies", "faq", "contact"],
    },
    copy: {
      products: {
        eyebrow: "Servicios y experiencias",
        title: "Encuentra la opcion ideal para ti",
        text: "Compara servicios, duraciones y productos antes de enviar tu solicitud.",
      },
      about: {
        title: "Cuidado profesional en cada detalle",
        text: "Cada persona llega buscando algo distinto. Te escuchamos, te explicamos las opciones y te atendemos con tiempo.",
      },
      newsletter: {
        title: "Novedades del estudio",
        text: "Te contamos de nuevos servicios, cupos que se abren y consejos que te sirven.",
      },
      proofTitle: "Experiencias de clientes",
      policiesText:
        "Te confirmamos cada cita. Si no puedes llegar, avísanos y buscamos otro espacio. Si compras productos, te decimos antes cómo y cuándo los recibes.",
      contactFaqTitle: "Antes de solicitar",
    },
  },
];
