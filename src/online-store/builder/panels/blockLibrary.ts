/*
 * Describes the single elements on offer and collects their types in a set, by which other code
 * can tell them from whole sections.
 */
import type { PremiumPublicSectionType, PremiumSectionType } from "../../../store-design/sectionTypes";

/**
 * Checks the type against the known public ones, so a misspelled type doesn't compile.
 */
const describeBlock = (type: PremiumPublicSectionType, label: string, description: string) => ({
  type,
  label,
  description,
});

/** Sections that consist of a single element. */
export const premiumBlockLibrary = [
  describeBlock("text", "Texto", "Titulo, entradilla y parrafo con alineacion y ancho."),
  describeBlock("image", "Imagen", "Media independiente con crop profesional y figuras."),
  describeBlock("button", "Boton", "CTA personalizable con destino seguro."),
  describeBlock("link", "Enlace", "Enlace editorial discreto o destacado."),
  describeBlock("divider", "Separador", "Linea con ancho, color y estilo ajustables."),
  describeBlock("spacer", "Espacio", "Control de ritmo vertical entre elementos."),
];

/**
 * Derived from the library, so a new element is included by itself. The annotation lets `has`
 * accept any section type.
 */
export const premiumBlockTypes: ReadonlySet<PremiumSectionType> = new Set(premiumBlockLibrary.map(({ type }) => type));
