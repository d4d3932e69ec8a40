import type { CSSProperties } from "react";
import type { PremiumStorefrontTheme } from "../../store-design/storefrontTheme";
import { canTellApart, darken, pickReadable } from "./sections/grounds";

interface WindowGround {
  className: string;
  style: CSSProperties;
}

/**
 * An opened product and the cart lie on the ground of the store's page, or on its dark colour. What the catalog draws there has
 * the colours of the application: on that ground they become the store's.
 */
export function paintWindow({ palette }: PremiumStorefrontTheme, isDark = false): WindowGround {
  const ground = isDark ? darken(palette) : palette.background;
  const color = pickReadable(ground, palette.text);
  const mix = (part: number) => `color-mix(in srgb, ${color} ${part}%, ${ground})`;
  const colours = {
    "--window-ground": ground,
    "--app-text": color,
    "--app-muted": mix(72),
    "--app-border": mix(18),
    "--app-surface-2": mix(5),
  };
  // The store's buttons would vanish there.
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
