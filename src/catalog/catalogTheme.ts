import type { CSSProperties } from "react";
import { getColorBrightness, getContrastTextColor, normalizeHexColor } from "../core/rules/colours";

interface CatalogColours {
  catalogAccentColor?: string;
  primaryColor?: string;
}

/**
 * Colours brighter than the first limit can't be distinguished from a light page, and darker ones than the second not
 * from dark windows.
 */
const WHITISH_ABOVE = 235;
const BLACKISH_BELOW = 50;

/** Returns the store's colours for its buyers' pages, and for the dialogs above them. */
export function getCatalogThemeStyle({ catalogAccentColor, primaryColor }: CatalogColours): CSSProperties {
  const accent = normalizeHexColor(catalogAccentColor) || normalizeHexColor(primaryColor) || "#000000";
  const contrast = getContrastTextColor(accent);
  const brightness = getColorBrightness(accent);
  const variables = {
    "--store-primary-color": accent,
    "--catalog-accent-color": accent,
    "--store-primary-contrast": contrast,
    "--catalog-accent-contrast": contrast,
    ...(brightness > WHITISH_ABOVE && { "--store-primary-line": "var(--app-border)" }),
    ...(brightness < BLACKISH_BELOW && { "--store-primary-line": "var(--night-line, transparent)" }),
  };
  return variables as CSSProperties;
}
