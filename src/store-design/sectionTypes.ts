/** The types of section with their names for the owner. */
export const premiumSectionTypeLabels = {
  header: "Encabezado",
  announcement: "Barra anuncio",
  hero: "Portada principal",
  benefits: "Beneficios",
  categories: "Categorias",
  featuredProducts: "Productos destacados",
  catalog: "Catalogo productos",
  gallery: "Galeria",
  textImage: "Texto e imagen",
  testimonials: "Testimonios",
  faq: "Preguntas frecuentes",
  contact: "Contacto",
  policies: "Politicas",
  newsletter: "Formulario",
  programmableWidget: "Funcion programada",
  layout: "Diseno libre Flex / Grid",
  text: "Texto libre",
  image: "Imagen",
  button: "Boton",
  link: "Enlace",
  divider: "Separador",
  spacer: "Espacio",
  footer: "Footer",
} as const;

export type PremiumSectionType = keyof typeof premiumSectionTypeLabels;

/** All types except the header and the footer, which every page has. */
export type PremiumPublicSectionType = Exclude<PremiumSectionType, "header" | "footer">;

/**
 * Object.keys is typed as plain strings, hence the cast. The order is that in which the labels are
 * written above.
 */
const premiumSectionTypes = Object.keys(premiumSectionTypeLabels) as PremiumSectionType[];

/**
 * Keeps the order of the labels, without "header" and "footer". The filter can use a function
 * declared further down because function declarations are hoisted, but the labels must already be
 * initialized here.
 */
export const premiumPublicSectionTypes: readonly PremiumPublicSectionType[] =
  premiumSectionTypes.filter(isPremiumPublicSectionType);

export function isPremiumSectionType(value: unknown): value is PremiumSectionType {
  // Looks at own keys only, so inherited names such as "constructor" or "toString" don't pass as
  // section types, as they would with the "in" operator.
  return typeof value === "string" && Object.hasOwn(premiumSectionTypeLabels, value);
}

export function isPremiumPublicSectionType(value: unknown): value is PremiumPublicSectionType {
  return isPremiumSectionType(value) && value !== "header" && value !== "footer";
}

/** The categories for saved sections. */
export const premiumSavedSectionCategories = [
  { id: "portadas", label: "Portadas" },
  { id: "venta", label: "Venta" },
  { id: "confianza", label: "Confianza" },
  { id: "contenido", label: "Contenido" },
  { id: "contacto", label: "Contacto" },
] as const;

export type PremiumSavedSectionCategory = (typeof premiumSavedSectionCategories)[number]["id"];

/**
 * Partial, so a type may be left out: "gallery", "textImage" or "layout" have no entry and get
 * their category from the fallback in getPremiumSavedSectionDefaultCategory. A new section type
 * therefore compiles without being added here.
 */
const SAVED_SECTION_CATEGORIES: Partial<Record<PremiumPublicSectionType, PremiumSavedSectionCategory>> = {
  announcement: "portadas",
  hero: "portadas",
  benefits: "confianza",
  categories: "venta",
  featuredProducts: "venta",
  catalog: "venta",
  testimonials: "confianza",
  faq: "confianza",
  contact: "contacto",
  policies: "confianza",
  newsletter: "contacto",
};

/**
 * "hero" gives "portadas", while "gallery" isn't in the table and gives "contenido".
 */
export const getPremiumSavedSectionDefaultCategory = (type: PremiumPublicSectionType): PremiumSavedSectionCategory =>
  SAVED_SECTION_CATEGORIES[type] ?? "contenido";
