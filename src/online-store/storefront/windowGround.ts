import type { CSSProperties } from "react";
import type { PremiumStorefrontTheme } from "../../store-design/storefrontTheme";
import { canTellApart, darken, fade, pickReadable, writeTones } from "./sections/grounds";

interface WindowGround {
  className: string;
  style: CSSProperties;
}

/**
 * Paints a dialog with the background of the store's page, or with its dark colour. What the catalog draws there uses
 * the application's colours, which are replaced by colours that suit this background.
 */
export function paintWindow({ palette }: PremiumStorefrontTheme, isDark = false): WindowGround {
  const ground = isDark ? darken(palette) : palette.background;
  const color = pickReadable(ground, palette.text);
  const colours = {
    ...writeTones(palette, ground),
    "--window-ground": ground,
    "--app-text": color,
    "--app-muted": pickReadable(ground, fade(color, 0.72, ground), color),
    "--app-border": fade(color, 0.18, ground),
    "--app-surface-2": fade(color, 0.05, ground),
  };
  // The store's buttons would be invisible on this background.
  const buttons = canTellApart(palette.primary, ground)
    ? {}
    : {
        "--premium-primary": color,
        "--premium-primary-contrast": ground,
        "--store-primary-color": color,
        "--store-primary-contrast": ground,
      };
  return {
    className: pickReadable(ground) === "#ffffff" ? "quorvi-dark" : "",
    style: { backgroundColor: ground, color, ...colours, ...buttons } as CSSProperties,
  };
}
