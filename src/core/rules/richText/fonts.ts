import { toLowerText, toText } from "../text";

interface RichTextFont {
  value: string;
  /** The font's name in the menu. */
  label: string;
  /** The font, and those that stand in while it is missing. */
  stack: string;
}

const quote = (font: string) => (font.includes(" ") ? `'${font}'` : font);
const plain = (value: string): RichTextFont => ({
  value,
  label: value,
  stack: `${quote(value)}, Inter, system-ui, sans-serif`,
});
const serif = (value: string, label = value): RichTextFont => ({
  value,
  label,
  stack: `${quote(value)}, Georgia, serif`,
});

/** The fonts in which a store may write for its buyers. */
export const richTextFontOptions: readonly RichTextFont[] = [
  {
    value: "Inter",
    label: "Inter",
    stack: 'Inter, system-ui, -apple-system, BlinkMacSystemFont, "Segoe UI", sans-serif',
  },
  ...["Poppins", "Montserrat", "DM Sans", "Manrope", "Work Sans", "Nunito", "Quicksand"].map(plain),
  ...["Josefin Sans", "Raleway"].map(plain),
  serif("Lora"),
  serif("Playfair Display", "Playfair"),
  serif("Merriweather"),
  serif("Cormorant Garamond", "Cormorant"),
  serif("Libre Baskerville"),
  serif("Source Serif 4", "Source Serif"),
];

export const richTextFontSizeOptions = [
  { value: "14px", label: "Pequeño" },
  { value: "16px", label: "Normal" },
  { value: "18px", label: "Medio" },
  { value: "22px", label: "Grande" },
  { value: "28px", label: "Título" },
  { value: "34px", label: "Impacto" },
] as const;

/** The first of a list of fonts, if a store may write in it. */
export function findRichTextFont(fontFamily: unknown): RichTextFont | undefined {
  const first = toText(fontFamily).replace(/["']/g, "").split(",")[0]?.trim().toLowerCase();
  return richTextFontOptions.find(({ value }) => value.toLowerCase() === first);
}

export function resolveFontStack(fontFamily: unknown): string {
  return findRichTextFont(fontFamily)?.stack ?? "";
}

export function normalizeRichTextFontSize(size: unknown): string {
  const text = toLowerText(size).trim();
  return richTextFontSizeOptions.find(({ value }) => value === text)?.value ?? "";
}
