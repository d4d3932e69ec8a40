/**
 * Maps the stored name of a font to its label and to the CSS family list with which it is drawn.
 * The controls build their choices from the list, the normalizer looks names up to replace unknown
 * ones with the default, and both the page and the canvas drawing ask for the family by name. A
 * stored name is therefore the key that ties a layer to its look: renaming one makes layers that
 * carry the old name fall back to another font.
 */
interface WatermarkFont {
  /** The stored name. */
  value: string;
  /** The name in the lists to choose from. */
  label: string;
  /** The first of these that the device has is drawn: none is fetched. */
  family: string;
}

/**
 * These endings close with a generic family, so some font is found even when the device has none
 * of the named ones. Generic names must stay unquoted, or CSS would take them for the name of a
 * particular font.
 */
const SANS = "ui-sans-serif, system-ui, sans-serif";
const SERIF = "Georgia, serif";

/** The fonts in which a store writes on its photos. */
export const watermarkFontPresets: readonly WatermarkFont[] = [
  {
    value: "inter",
    label: "Inter moderna",
    family: 'Inter, ui-sans-serif, system-ui, -apple-system, BlinkMacSystemFont, "Segoe UI", sans-serif',
  },
  { value: "montserrat", label: "Montserrat comercial", family: `Montserrat, "Avenir Next", Avenir, ${SANS}` },
  { value: "dm-sans", label: "DM Sans limpio", family: `"DM Sans", Inter, ${SANS}` },
  { value: "manrope", label: "Manrope premium", family: `Manrope, Inter, ${SANS}` },
  { value: "raleway", label: "Raleway boutique", family: `Raleway, Montserrat, ${SANS}` },
  { value: "playfair", label: "Playfair elegante", family: '"Playfair Display", Georgia, "Times New Roman", serif' },
  { value: "cormorant", label: "Cormorant editorial", family: `"Cormorant Garamond", Garamond, ${SERIF}` },
  {
    value: "libre-baskerville",
    label: "Libre Baskerville",
    family: '"Libre Baskerville", Georgia, "Times New Roman", serif',
  },
  { value: "merriweather", label: "Merriweather clásico", family: `Merriweather, ${SERIF}` },
  { value: "source-serif", label: "Source Serif editorial", family: `"Source Serif 4", ${SERIF}` },
  { value: "cinzel", label: "Cinzel lujo", family: `Cinzel, "Trajan Pro", ${SERIF}` },
  { value: "lora", label: "Lora artesanal", family: `Lora, ${SERIF}` },
  { value: "poppins", label: "Poppins redonda", family: `Poppins, "Trebuchet MS", ${SANS}` },
  { value: "oswald", label: "Oswald impacto", family: 'Oswald, Impact, "Arial Narrow", sans-serif' },
  { value: "josefin", label: "Josefin firma limpia", family: `"Josefin Sans", Raleway, ${SANS}` },
  { value: "quicksand", label: "Quicksand suave", family: `Quicksand, Nunito, ${SANS}` },
  { value: "nunito", label: "Nunito amable", family: `Nunito, Poppins, ${SANS}` },
  {
    value: "script",
    label: "Firma cursiva",
    family: '"Segoe Script", "Brush Script MT", "Lucida Handwriting", cursive',
  },
  {
    value: "signature",
    label: "Firma elegante",
    family: '"Lucida Handwriting", "Segoe Script", "Brush Script MT", cursive',
  },
  { value: "brush", label: "Brocha artística", family: '"Brush Script MT", "Segoe Print", cursive' },
  { value: "mono", label: "Monoespaciada", family: '"Roboto Mono", SFMono-Regular, Consolas, monospace' },
];

/**
 * Has to match a value in the list above. Its type is a plain string, so a mistyped name would
 * compile and then find no font.
 */
export const DEFAULT_WATERMARK_FONT = "montserrat";

/**
 * Takes anything, since the normalizer passes on unchecked input. The comparison is strict:
 * "Inter" with a capital or a number finds nothing.
 */
export function findWatermarkFont(value: unknown): WatermarkFont | undefined {
  return watermarkFontPresets.find((font) => font.value === value);
}

export function getWatermarkFontFamily(value = DEFAULT_WATERMARK_FONT): string {
  // The two fallbacks differ. Leaving the name out gives Montserrat through the parameter's
  // default, but an unknown name such as "arial" gives the first entry, Inter, so reordering the
  // list changes what unknown names look like.
  return (findWatermarkFont(value) ?? watermarkFontPresets[0])?.family ?? "";
}
