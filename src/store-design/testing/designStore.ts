/*
 * Builds a complete, published store from the texts, colours and photo of one sample. The sample
 * is picked by style, its parts are spread over the brand, the search texts and the page builder,
 * and the result goes through the normal clean-up of a store's configuration. Pages, navigation
 * and sections are built separately and fit together only by their ids, so an id has to be changed
 * in all of them. Quotes, policies, navigation and the help text are the same in each style. They
 * are constants declared below the function, which works because it runs only after the module has
 * loaded.
 */
import type { PremiumStorefrontStyle } from "../builderTheme";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../storeConfig";
import { type SampleStore, sampleStores } from "./sampleStores";

/**
 * Returns a finished online store in one of the seven styles, for the sample store, tests and screenshots. `photosUrl`
 * is the address at which the pictures from `backend/samples/photos/scenes` are served.
 */
export function designSampleStore(
  style: PremiumStorefrontStyle = "standard",
  photosUrl = "https://fotos.example/",
): PremiumStoreConfig {
  const store = sampleStores[style];
  // The parts are joined without a slash, so photosUrl has to end with one. The sample gives only
  // the file's name, without its extension.
  const photo = `${photosUrl}${store.photo}.webp`;
  const { name, slogan, palette, typography, look, cover, story } = store;
  // The cover's texts are needed twice, in the store's own hero and in the builder's hero section,
  // and both come from the same object so that they can't differ. The hero here also repeats the
  // button texts under the names ctaPrimaryLabel and ctaSecondaryLabel. The saved section's id
  // "ayuda" is the one that the help section refers to as its definition, so the two have to stay
  // equal.
  return normalizePremiumStoreConfig({
    enabled: true,
    mode: "premium_store_active",
    status: "published",
    approvalStatus: "published",
    published: true,
    noindex: false,
    slug: name,
    brand: {
      name,
      slogan,
      description: story.text,
      coverImageUrl: photo,
      primaryColor: palette.primary,
      secondaryColor: palette.secondary,
      accentColor: palette.accent,
      colors: palette,
      whatsapp: "3001234567",
    },
    hero: { ...cover, ctaPrimaryLabel: cover.primaryCta, ctaSecondaryLabel: cover.secondaryCta },
    seo: { title: `${name} | ${slogan}`, description: cover.subtitle },
    testimonials,
    policies,
    location: {
      enabled: true,
      city: "Bogotá",
      addressPublic: "Calle 45 # 13-20, Chapinero",
      serviceArea: "Chapinero, Teusaquillo y Galerías",
      hours: "Todos los días de 7 a. m. a 9 p. m.",
    },
    builder: {
      theme: { name, typography, storefrontStyle: style, palette, ...look },
      navigation,
      pages: listPages(store),
      sections: listSections(store, photo),
      blocks: { savedSections: [{ ...help, id: "ayuda", savedAt: "2026-03-01T12:00:00.000Z" }] },
      publish: { status: "published", publishedAt: "2026-03-01T12:00:00.000Z", version: "builder-1" },
    },
  });
}

/**
 * The testimonials section below sets only a title, so the quotes are given here, at the level of
 * the store.
 */
const testimonials = [
  {
    name: "Carolina Ruiz",
    text: "Pido los domingos y el lunes ya está en la puerta. Nunca ha faltado nada.",
    rating: 5,
  },
  { name: "Andrés Peña", text: "Me llamaron para avisar que un producto no estaba bueno y lo cambiaron.", rating: 5 },
  { name: "Luz Marina Ortiz", text: "Lo mejor es que contestan de una vez.", rating: 4 },
];

/**
 * As with the quotes, the policies section has only a title of its own and these are the texts.
 */
const policies = {
  shipping: "Entregamos el mismo día en Chapinero, Teusaquillo y Galerías. Fuera de esos barrios, al día siguiente.",
  returns: "Tiene cinco días para devolver lo que no le sirva. Los alimentos frescos se revisan al recibirlos.",
  payments: "Efectivo, transferencia y tarjeta al recibir.",
  privacy: "Usamos sus datos para entregar el pedido, y para nada más.",
};

/**
 * The target is a page's id from listPages, not its type: the contact page has the type "contact"
 * but the id "contact-page".
 */
const toPage = (label: string, targetPageId: string) => ({ label, kind: "page", targetPageId });
/**
 * The target is a key of the record that listSections returns.
 */
const toSection = (label: string, targetSectionId: string) => ({ label, kind: "section", targetSectionId });

/**
 * The compiler sees the targets as plain text, so a link to a page or section that was renamed
 * isn't noticed here. The policies page is linked only from the footer.
 */
const navigation = {
  headerLinks: [
    toPage("Inicio", "home"),
    toPage("Productos", "products"),
    toPage("Nosotros", "about"),
    toPage("Por encargo", "encargos"),
    toPage("Contacto", "contact-page"),
  ],
  footerColumns: [
    {
      title: "Comprar",
      links: [toPage("Todos los productos", "products"), toSection("Destacados", "featuredProducts")],
    },
    { title: "La tienda", links: [toPage("Nosotros", "about"), toPage("Contacto", "contact-page")] },
    { title: "Ayuda", links: [toSection("Preguntas frecuentes", "faq"), toPage("Políticas", "policies-page")] },
  ],
};

/**
 * Puts the shared header and footer around a page's own sections: "categories" and "catalog" give
 * a page of four. Neither has an entry in listSections, so their contents aren't set in this
 * module.
 */
const frame = (...contents: string[]) => ["header", ...contents, "footer"];

/**
 * Lists the store's six pages. The section ids have to be keys of listSections, apart from the
 * header and footer. A section may be on several pages: "textImage" is on the home and about
 * pages, and as it is one section, its contents are the same on both. The custom page gives its
 * own slug, and the home, contact and policies pages leave their search texts out.
 */
function listPages({ name, cover, story, offer }: SampleStore) {
  return [
    {
      id: "home",
      type: "home",
      title: "Inicio",
      sectionIds: frame(
        ...["announcement", "hero", "categories", "featuredProducts", "textImage", "benefits"],
        ...["testimonials", "catalog", "faq", "contact"],
      ),
    },
    {
      id: "products",
      type: "products",
      title: "Productos",
      sectionIds: frame("categories", "catalog"),
      seo: { title: `Productos | ${name}`, description: cover.subtitle },
    },
    {
      id: "about",
      type: "about",
      title: "Nosotros",
      sectionIds: frame("textImage", "values", "testimonials", "help"),
      seo: { title: `Nosotros | ${name}`, description: story.text },
    },
    { id: "contact-page", type: "contact", title: "Contacto", sectionIds: frame("contact", "faq") },
    { id: "policies-page", type: "policies", title: "Políticas", sectionIds: frame("policies", "help") },
    {
      id: "encargos",
      type: "custom",
      title: "Por encargo",
      slug: "por-encargo",
      sectionIds: frame("offer", "offerPhoto", "offerForm"),
      seo: { title: `${offer.title} | ${name}`, description: offer.text },
    },
  ];
}

/** This section is on several pages and follows a saved section with the same texts. */
const help = {
  type: "text",
  label: "Ayuda por WhatsApp",
  settings: {
    eyebrow: "¿Le ayudamos?",
    title: "Hay alguien al otro lado",
    text: "Escríbanos al 300 123 4567. Respondemos todos los días hasta las 9 de la noche.",
    alignment: "center",
    width: "narrow",
  },
};

/**
 * Returns the sections by id. For the standard ones the key equals the type, but "values" is a
 * layout, "offer" and "help" are texts, "offerPhoto" is an image and "offerForm" is a newsletter.
 * One photo serves the hero, the text with image and the offer. Where a sample's object is spread,
 * the settings after it win over equal names in it.
 */
function listSections({ announcement, cover, story, benefits, questions, offer }: SampleStore, imageUrl: string) {
  // Shortens the entries to a type and its settings. The label is left out, so none is set here
  // for these sections.
  const show = (type: string, settings: object = {}) => ({ type, settings });
  return {
    announcement: show("announcement", { text: announcement, tone: "accent" }),
    hero: show("hero", { ...cover, imageUrl, altText: story.title }),
    categories: show("categories", { title: "Compre por categoría" }),
    featuredProducts: show("featuredProducts", { title: "Lo que más se llevan", source: "featured" }),
    catalog: show("catalog", { title: "Todos los productos", paginationMode: "load-more", syncFiltersToUrl: true }),
    textImage: show("textImage", { ...story, imageUrl, altText: story.title, layout: "imageLeft", animation: "fade" }),
    benefits: show("benefits", {
      title: "Por qué comprar aquí",
      items: benefits.map(([title, text]) => ({ title, text })),
    }),
    testimonials: show("testimonials", { title: "Lo que dicen los vecinos" }),
    faq: show("faq", {
      title: "Preguntas frecuentes",
      questions: questions.map(([question, answer]) => ({ question, answer })),
    }),
    contact: show("contact", { title: "Hablemos", text: "Deje sus datos y le respondemos hoy mismo." }),
    policies: show("policies", { title: "Políticas de la tienda" }),
    values: show("layout", { title: "En qué creemos", layoutTree: drawColumns(benefits) }),
    help: { ...help, componentRef: { definitionId: "ayuda", revision: 1, synced: true } },
    offer: show("text", { ...offer, eyebrow: "Por encargo", alignment: "center" }),
    offerPhoto: show("image", { imageUrl, altText: offer.title, width: "wide", imageCrop: { aspectRatio: "16:9" } }),
    offerForm: show("newsletter", { title: offer.button, text: "Cuéntenos qué necesita y para cuándo." }),
  };
}

/** Draws columns that stand side by side on a computer, and one below the other on a phone. */
function drawColumns(benefits: SampleStore["benefits"]) {
  // The same object is used for desktop, tablet and mobile, so the text stays below its title on
  // each screen.
  const column = { direction: "column", gap: 8 };
  // The ids come from the position, which keeps them unique within the tree: the first benefit
  // gives "value-0", "value-0-title" and "value-0-text". Reordering the benefits therefore moves
  // the texts to other ids.
  const children = benefits.map(([title, text], place) => ({
    nodeType: "container",
    id: `value-${place}`,
    mode: "flex",
    settings: column,
    responsive: { tablet: { settings: column }, mobile: { settings: column } },
    children: [
      { nodeType: "element", id: `value-${place}-title`, kind: "text", props: { text: title, as: "h3" } },
      { nodeType: "element", id: `value-${place}-text`, kind: "text", props: { text } },
    ],
  }));
  // There are as many columns as benefits, so three benefits stand in one row of three.
  const grid = { columns: benefits.length, minColumnWidth: 220, gap: 24 };
  // Tablets repeat the desktop grid. Phones keep its gap and minimum width but get a single
  // column, which puts the benefits below each other.
  const responsive = { tablet: { settings: grid }, mobile: { settings: { ...grid, columns: 1 } } };
  const container = { nodeType: "container", id: "values-grid", mode: "grid", settings: grid, responsive, children };
  // The tree needs a section at the top, so the grid is wrapped in one even though it is the only
  // content.
  return { sections: [{ nodeType: "section", id: "values-section", children: [container] }] };
}
