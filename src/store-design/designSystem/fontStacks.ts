import type { PremiumTypographyId } from "../builderTheme";

interface FontStack {
  body: string;
  /** The font of titles, when it differs. */
  heading?: string;
}

const PLAIN_ENDING = "ui-sans-serif, system-ui, sans-serif";

/**
 * Only fonts that phones and computers already have. With fonts that are loaded, texts would appear later, or change
 * after they have appeared.
 */
export const premiumFontStacks: Record<PremiumTypographyId, FontStack> = {
  system: { body: 'Inter, ui-sans-serif, system-ui, -apple-system, BlinkMacSystemFont, "Segoe UI", sans-serif' },
  modern: {
    body: `"Aptos", "Segoe UI", Inter, ${PLAIN_ENDING}`,
    heading: `"Aptos Display", "Segoe UI", Inter, ${PLAIN_ENDING}`,
  },
  geometric: {
    body: `"Montserrat", "Aptos", "Segoe UI", Inter, ${PLAIN_ENDING}`,
    heading: `"Montserrat", "Aptos Display", "Segoe UI", Inter, ${PLAIN_ENDING}`,
  },
  humanist: { body: `"Nunito Sans", "Segoe UI", Inter, ${PLAIN_ENDING}` },
  classic: { body: 'Georgia, "Times New Roman", ui-serif, serif' },
  editorial: {
    body: '"Iowan Old Style", Georgia, ui-serif, serif',
    heading: '"Iowan Old Style", "Palatino Linotype", Georgia, ui-serif, serif',
  },
  display: {
    body: `"Aptos", "Segoe UI", Inter, ${PLAIN_ENDING}`,
    heading: '"Playfair Display", "Iowan Old Style", Georgia, ui-serif, serif',
  },
  mono: { body: '"Cascadia Mono", "SFMono-Regular", Consolas, ui-monospace, monospace' },
};
