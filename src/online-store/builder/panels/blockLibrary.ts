import type { PremiumPublicSectionType } from "../../../store-design/sectionTypes";
import { premiumSectionTypeIcons } from "../builderTables";

const describeBlock = (type: PremiumPublicSectionType, label: string, description: string) => ({
  type,
  label,
  description,
  icon: premiumSectionTypeIcons[type],
});

/** Sections of a single element. */
export const premiumBlockLibrary = [
  describeBlock("text", "Texto", "Titulo, entradilla y parrafo con alineacion y ancho."),
  describeBlock("image", "Imagen", "Media independiente con crop profesional y figuras."),
  describeBlock("button", "Boton", "CTA personalizable con destino seguro."),
  describeBlock("link", "Enlace", "Enlace editorial discreto o destacado."),
  describeBlock("divider", "Separador", "Linea con ancho, color y estilo ajustables."),
  describeBlock("spacer", "Espacio", "Control de ritmo vertical entre elementos."),
];

export const premiumBlockTypes: ReadonlySet<PremiumPublicSectionType> = new Set(
  premiumBlockLibrary.map(({ type }) => type),
);
