/*
 * Lists the font choices of the online store, with their names and descriptions in Spanish. It
 * holds no fonts itself: the id of a choice leads to the font lists in premiumFontStacks.
 */
import type { PremiumTypographyId } from "../builderTheme";

interface TypographyPreset {
  /**
   * The type allows only known ids, but doesn't notice one that is missing from the list or
   * appears twice. A new id needs an entry here as well as its fonts.
   */
  id: PremiumTypographyId;
  label: string;
  description: string;
}

/** The fonts that an owner can choose for the online store. */
export const premiumTypographyPresets: readonly TypographyPreset[] = [
  { id: "system", label: "Sistema", description: "Rapida, clara y nativa del dispositivo." },
  { id: "modern", label: "Sans moderna", description: "Limpia para tiendas operativas y catalogos amplios." },
  {
    id: "geometric",
    label: "Geometrica",
    description: "Precisa para tecnologia, motos, accesorios y marcas urbanas.",
  },
  {
    id: "humanist",
    label: "Humanista",
    description: "Cercana para alimentos, servicios y negocios de atencion directa.",
  },
  { id: "classic", label: "Clasica", description: "Sobria para marcas elegantes y tiendas institucionales." },
  {
    id: "editorial",
    label: "Editorial",
    description: "Refinada para belleza, natural, moda y productos artesanales.",
  },
  { id: "display", label: "Display", description: "Mas expresiva para portadas con alto impacto visual." },
  { id: "mono", label: "Tecnica", description: "Ordenada para fichas, repuestos, codigos y catalogos tecnicos." },
];
