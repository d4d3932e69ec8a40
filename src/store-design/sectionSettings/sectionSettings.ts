/*
 * Turns stored settings of any shape into a complete record for the section's type.
 * `readPremiumSectionSettings` picks the reader, and most readers are put together from small
 * ones, one for each field. Types that borrow from the store have a function that takes `hero` and
 * `brand` and builds the reader at each call; the readers of the other types are built once, when
 * the module loads. Settings that were read are later read again, so a reader must accept its own
 * result and return it unchanged.
 */
import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { normalizeHexColor } from "../../core/rules/colours";
import { asArray } from "../../core/rules/text";
import { normalizePremiumAnimation } from "../animationPresets";
import { clampPremiumCustomCodeHeight, sanitizePremiumCustomCode } from "../customCode";
import { cleanPremiumText, clonePremiumJson, toPremiumId } from "../documentText";
import { imageReaders } from "../imageFraming";
import { createDefaultPremiumLayoutTree, normalizePremiumLayoutTree } from "../layoutTree";
import { normalizeProductCollectionSettings } from "../productCollection/collectionSettings";
import { type PremiumSectionType, premiumSectionTypeLabels } from "../sectionTypes";
import { choiceOf, numberOf, type Reader, recordOf, type Shape, wholeOf } from "../settingReaders";
import { MOST_FORM_FIELDS, normalizePremiumFormFields } from "./formFields";
import { sanitizePremiumHref } from "./links";
import { typedText } from "./typedTexts";

/*
 * The settings of an online store's sections by their type. They are rebuilt whenever they are read, so values that
 * aren't listed here are dropped.
 */

interface SectionSeeds {
  /**
   * Both have passed through `toFields`, so the readers can ask for a key even if the store has no
   * cover or brand.
   */
  hero: Fields;
  brand: Fields;
}

/**
 * Only a stored `false` switches such a setting off; a missing value counts as on. `isOn` works
 * the other way round, so a missing value is off.
 */
const unlessOff: Reader<boolean> = (stored) => stored !== false;
const isOn: Reader<boolean> = Boolean;
/**
 * Without a second argument, `choiceOf` falls back to its first choice, here `left`. The order of
 * the choices therefore matters in all such lists.
 */
const readSide = choiceOf(["left", "center", "right"]);
const readMiddle = choiceOf(["left", "center", "right"], "center");

/** The most entries that a section can have. */
export const MOST_SECTION_ITEMS = { benefits: 6, questions: 8, formFields: MOST_FORM_FIELDS };

/**
 * These entries have no ids. `entriesOf` numbers them by place, from `benefit-1` to `benefit-4`.
 */
const BENEFITS = [
  { title: "Compra segura", text: "Pedido directo con la tienda." },
  { title: "Productos reales", text: "Lo que ves es lo que tenemos." },
  { title: "Atencion rapida", text: "Contacto por WhatsApp o formulario." },
  { title: "Tienda confiable", text: "Respondemos por lo que vendemos." },
];

const QUESTIONS = [
  { question: "Como hago un pedido?", answer: "Agrega productos al carrito y envia tus datos a la tienda." },
  { question: "Como coordinan la entrega?", answer: "La tienda confirma disponibilidad, entrega y metodo de pago." },
];

/**
 * Reads a list of entries. An empty list gets its first entries back, since a section without any would leave a gap in
 * the page.
 */
function entriesOf<Entry extends Shape>(prefix: string, maxLength: number, defaults: Fields[], entry: Entry) {
  // The reader of an entry is built once for each kind of list and shared by all its entries.
  const read = recordOf(entry);
  return (stored: unknown) => {
    const entries = asArray(stored);
    // The list is cut first, so ids are only made for entries that stay. A third benefit without
    // an id becomes `benefit-3`; the id is part of the result, so the next reading keeps it even
    // if the entry has moved.
    return (entries.length > 0 ? entries : defaults)
      .slice(0, maxLength)
      .map((item, place) => ({ id: toPremiumId(toFields(item).id || `${prefix}-${place + 1}`), ...read(item) }));
  };
}

/**
 * Supplies the store's picture as the default. The address comes from the brand alone, while fit
 * and focal point prefer the cover's own values. `||` lets an empty text fall through to the brand
 * as well.
 */
function pictureWithStore({ hero, brand }: SectionSeeds) {
  return {
    ...imageReaders({
      imageUrl: brand.coverImageUrl,
      imageFit: hero.imageFit || brand.coverImageFit,
      imageFocalPoint: hero.imageFocalPoint || brand.coverImageFocalPoint,
    }),
    animation: normalizePremiumAnimation,
  };
}

/**
 * Used for both `textImage` and `gallery`, so a change here affects both types.
 */
const readPictureAndText = (seeds: SectionSeeds) =>
  recordOf({
    title: typedText(90, "Una tienda con identidad propia"),
    text: typedText(420, seeds.brand.description),
    ...pictureWithStore(seeds),
    layout: choiceOf(["imageRight", "imageLeft", "stacked"]),
  });

const formOf = (title: string, buttonLabel: string) =>
  recordOf({
    title: typedText(90, title),
    text: typedText(260, "Deja tus datos y la tienda te contacta."),
    buttonLabel: typedText(50, buttonLabel),
    formFields: normalizePremiumFormFields,
  });

const LINK_VARIANTS = ["primary", "secondary", "outline", "text"] as const;

const linkOf = (label: string, variant: (typeof LINK_VARIANTS)[number]) =>
  recordOf({
    label: typedText(60, label),
    // Only a missing address gets the usual anchor. With `||` instead of this check, an address
    // that the owner emptied would turn into a link to the products again.
    href: (stored) => sanitizePremiumHref(stored === undefined ? "#premium-products" : stored),
    newTab: isOn,
    alignment: readMiddle,
    variant: choiceOf(LINK_VARIANTS, variant),
    size: choiceOf(["small", "medium", "large"], "medium"),
  });

/** The heading of a section that shows the store's own data. */
const headingOf = (type: PremiumSectionType) =>
  recordOf({ title: typedText(90, premiumSectionTypeLabels[type]), text: typedText(260) });

const PRODUCT_SOURCES = ["featured", "category", "manual", "recent", "all"] as const;

/**
 * Reads both kinds of product section. They differ in the usual title, in the source used when
 * none is stored, and in the `sectionType` that the collection is normalized with.
 */
function productsOf(kind: "catalog" | "featured", usualTitle: string) {
  const readSource = choiceOf(PRODUCT_SOURCES, kind === "catalog" ? "all" : "featured");
  const readCardStyle = choiceOf(["soft", "elevated", "minimal", "editorial"]);
  return (stored: unknown) => {
    const settings = toFields(stored);
    // A title is only missing when it's `undefined`. Then the collection's own title is used, or
    // else `usualTitle`. A typed title of `" "` is read as an empty one and stays empty.
    const isTyped = settings.title !== undefined;
    const collection = normalizeProductCollectionSettings({
      sectionType: kind,
      collectionConfig: settings.collectionConfig,
      title: isTyped ? cleanPremiumText(settings.title, 90) : undefined,
      limit: settings.limit,
      layout: settings.layout,
      cardStyle: settings.cardStyle,
      search: settings.searchEnabled,
      filters: settings.filtersEnabled,
      sort: settings.sortEnabled,
      pagination: settings.paginationMode,
      syncFiltersToUrl: settings.syncFiltersToUrl,
    });
    const { limit, layout } = collection;
    // These values are written to the section and again over those in `collectionConfig`, so the
    // two copies can't differ. `limit` and `layout` agree for the same reason: the section takes
    // them from the collection.
    const shared = {
      title: isTyped ? collection.title : collection.title || usualTitle,
      cardStyle: readCardStyle(collection.cardStyle),
    };
    // `manualProductIds` is only read when `productIds` is missing or null, so an emptied
    // selection stays empty. Unusable ids are dropped before the list is cut to 100.
    return {
      ...shared,
      source: readSource(settings.source),
      categoryId: cleanPremiumText(settings.categoryId, 100),
      productIds: asArray(settings.productIds ?? settings.manualProductIds)
        .map((id) => toPremiumId(id, ""))
        .filter(Boolean)
        .slice(0, 100),
      limit,
      layout,
      collectionConfig: { ...collection, ...shared },
    };
  };
}

function readLayout(stored: unknown) {
  const settings = toFields(stored);
  // A tree without sections is replaced by the default one below, so the result has at least the
  // default's content to show.
  const layoutTree = normalizePremiumLayoutTree(settings.layoutTree);
  // The key is left out entirely unless it holds a record. `hidePremiumPrivateParts` removes it
  // from published sections.
  const { componentInstance } = settings;
  return {
    title: typedText(90, "Seccion de diseno libre")(settings.title),
    layoutTree: layoutTree.sections.length > 0 ? layoutTree : createDefaultPremiumLayoutTree(),
    ...(isRecord(componentInstance) && { componentInstance: clonePremiumJson(componentInstance) }),
  };
}

const readHeader = recordOf({
  logoVisible: unlessOff,
  cartVisible: unlessOff,
  sticky: unlessOff,
  variant: typedText(60, "theme"),
  navigation: typedText(60, "balanced"),
  logoScale: typedText(30, "medium"),
});

/** The types of section that need nothing from the rest of the store. */
const sectionReaders = {
  /** In older documents, `position` says that the header scrolls away. */
  header: (stored: unknown) => {
    // `readHeader` drops `position`, so it has to be read from `stored`. A static header is never
    // sticky, even if `sticky` is true. The result carries only `sticky: false`, which is enough
    // for the next reading.
    const header = readHeader(stored);
    return { ...header, sticky: header.sticky && toFields(stored).position !== "static" };
  },
  footer: recordOf({
    showSocial: unlessOff,
    showPolicies: unlessOff,
    variant: typedText(60, "theme"),
    density: typedText(30, "balanced"),
    columns: wholeOf(1, 5, 3),
  }),
  benefits: recordOf({
    title: typedText(90, "Por que comprar aqui"),
    items: entriesOf("benefit", MOST_SECTION_ITEMS.benefits, BENEFITS, { title: typedText(70), text: typedText(140) }),
  }),
  featuredProducts: productsOf("featured", "Productos destacados"),
  catalog: productsOf("catalog", "Productos"),
  faq: recordOf({
    title: typedText(90, "Preguntas frecuentes"),
    questions: entriesOf("faq", MOST_SECTION_ITEMS.questions, QUESTIONS, {
      question: typedText(120),
      answer: typedText(260),
    }),
  }),
  text: recordOf({
    eyebrow: typedText(50),
    title: typedText(120, "Con gusto te atendemos"),
    text: typedText(1_200, "Preparamos cada pedido con cuidado. Si tienes una pregunta, escríbenos y te respondemos."),
    alignment: readSide,
    width: choiceOf(["narrow", "contained", "wide"], "contained"),
  }),
  button: linkOf("Conocer mas", "primary"),
  link: linkOf("Visitar enlace", "text"),
  divider: recordOf({
    /** In per cent of the page's width. */
    width: numberOf(10, 100, 80),
    thickness: numberOf(1, 12, 1),
    style: choiceOf(["solid", "dashed", "dotted"]),
    // `FFF` becomes `#ffffff`, while a name such as `blue` isn't accepted and gives the grey.
    color: (stored) => normalizeHexColor(stored) || "#d1d5db",
  }),
  spacer: recordOf({ height: numberOf(8, 320, 64) }),
  announcement: recordOf({
    text: typedText(120, "Compra directo con la tienda"),
    tone: choiceOf(["dark", "light", "accent"]),
  }),
  contact: formOf("Contacto", "Contactar tienda"),
  newsletter: formOf("Formulario de contacto", "Enviar datos"),
  programmableWidget: recordOf({
    title: typedText(90, "Funcion personalizada"),
    code: sanitizePremiumCustomCode,
    height: clampPremiumCustomCodeHeight,
  }),
  layout: readLayout,
  categories: headingOf("categories"),
  testimonials: headingOf("testimonials"),
  policies: headingOf("policies"),
};

/** The types of section that begin with the store's own texts and pictures. */
const seededReaders = {
  // Each default prefers the store's cover text. The brand's name and description only step in
  // where that text is empty.
  hero: ({ hero, brand }: SectionSeeds) =>
    recordOf({
      title: typedText(120, hero.title || brand.name),
      subtitle: typedText(220, hero.subtitle || brand.description),
      primaryCta: typedText(40, hero.ctaPrimaryLabel || "Ver productos"),
      secondaryCta: typedText(40, hero.ctaSecondaryLabel || "Hacer pedido"),
      ...pictureWithStore({ hero, brand }),
      // The store's layout replaces a missing or empty one and is checked as well. A stored but
      // unknown layout becomes `editorial`, not the store's. `readHeroLayout` is declared further
      // down, which works because this only runs when settings are read.
      layout: (stored) => readHeroLayout(stored || hero.layout),
    }),
  textImage: readPictureAndText,
  gallery: readPictureAndText,
  // Takes only the address from the store; the cover's fit and focal point aren't passed on here.
  image: ({ brand }: SectionSeeds) =>
    recordOf({
      ...imageReaders({ imageUrl: brand.coverImageUrl }),
      animation: normalizePremiumAnimation,
      caption: typedText(180),
      width: choiceOf(["narrow", "contained", "wide", "full"], "contained"),
      alignment: readMiddle,
    }),
};

const readHeroLayout = choiceOf(["editorial", "centered", "split", "institutional"]);

/**
 * Derived from the table, so moving a reader into or out of `seededReaders` also changes how its
 * type is treated here and in `isSeeded`.
 */
type SeededType = keyof typeof seededReaders;

/**
 * Seeded types need `ReturnType` twice, first for the function that takes the store's texts and
 * then for the reader it returns. A type without a reader in either table ends as `never`.
 */
export type PremiumSectionSettings<Type extends PremiumSectionType = PremiumSectionType> = Type extends SeededType
  ? ReturnType<ReturnType<(typeof seededReaders)[Type]>>
  : Type extends keyof typeof sectionReaders
    ? ReturnType<(typeof sectionReaders)[Type]>
    : never;

interface StoreTexts {
  hero?: unknown;
  brand?: unknown;
}

/** Reads the settings of a section. Missing texts and pictures are taken from the store. */
export function readPremiumSectionSettings<Type extends PremiumSectionType>(
  type: Type,
  stored: unknown,
  { hero, brand }: StoreTexts = {},
): PremiumSectionSettings<Type> {
  // The cast is needed because the failed check doesn't narrow the generic `Type` to the remaining
  // types.
  const read: Reader<object> = isSeeded(type)
    ? seededReaders[type]({ hero: toFields(hero), brand: toFields(brand) })
    : sectionReaders[type as Exclude<PremiumSectionType, SeededType>];
  return read(stored) as PremiumSectionSettings<Type>;
}

const isSeeded = (type: PremiumSectionType): type is SeededType => Object.hasOwn(seededReaders, type);
