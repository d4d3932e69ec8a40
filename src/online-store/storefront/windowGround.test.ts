/*
 * Checks the colours that `paintWindow` gives a window for a store's theme: its ground, its
 * letters, its buttons and the tones of small texts. The first test compares exact colours, the
 * second computes contrasts.
 */
import { expect, test } from "vitest";
import { computePremiumContrastRatio, READABLE_FROM } from "../../store-design/designSystem/contrast";
import { resolvePremiumStorefrontTheme } from "../../store-design/storefrontTheme";
import { paintWindow } from "./windowGround";

const DARK = "quorvi-dark";

// An undefined `button` means that the style sets no `--premium-primary`. In the last case ground
// and buttons have the same colour, so the buttons turn white although the shop isn't dark.
test.each([
  { name: "the page's", palette: {}, isDark: false, ground: "#ffffff", className: "", button: undefined },
  { name: "dark in a dark shop", palette: {}, isDark: true, ground: "#111827", className: DARK, button: "#ffffff" },
  {
    name: "a colour on which the store's own would vanish",
    palette: { background: "#b45309", primary: "#b45309" },
    isDark: false,
    ground: "#b45309",
    className: DARK,
    button: "#ffffff",
  },
])("where the ground is $name, letters and buttons are seen", ({ palette, isDark, ground, className, button }) => {
  const painted = paintWindow(resolvePremiumStorefrontTheme({ palette }), isDark);
  expect(painted).toMatchObject({ className, style: { backgroundColor: ground } });
  expect(painted.style).toHaveProperty("--app-text", className ? "#ffffff" : "#111827");
  expect(Object.entries(painted.style).find(([name]) => name === "--premium-primary")?.[1]).toBe(button);
});

// The middle grey is the hardest ground: white reaches a contrast of about 3.9 on it and black
// about 5.3, so few colours can be read there.
test.each(["#ffffff", "#faf6f1", "#808080", "#b45309", "#0b0f19"])(
  "on %s, offers, discounts, warnings and small texts can be read",
  (background) => {
    const { style } = paintWindow(resolvePremiumStorefrontTheme({ palette: { background } }));
    // The name is passed to `expect` as its message, so a failure tells which variable is too
    // faint.
    for (const name of ["--tone-bad", "--tone-good", "--tone-warn", "--app-muted"]) {
      const color = Object.entries(style).find(([variable]) => variable === name)?.[1];
      expect(computePremiumContrastRatio(color, background), name).toBeGreaterThanOrEqual(READABLE_FROM);
    }
  },
);
