/*
 * Checks the styles that come from an empty or partial theme: the defaults, and the cases where
 * the chosen corners or colors are adjusted.
 */
import { expect, test } from "vitest";
import { resolvePremiumStorefrontTheme } from "./storefrontTheme";

test("a store that chose nothing has round corners, the device's letters and black buttons", () => {
  expect(resolvePremiumStorefrontTheme()).toMatchObject({
    storefrontStyle: "standard",
    cardStyleObject: { borderRadius: "20px" },
    primaryButtonStyleObject: { borderRadius: "20px", backgroundColor: "#000000", color: "#ffffff" },
    rootStyle: { "--premium-radius": "20px", "--premium-font-heading": expect.stringMatching(/^Inter, /) },
  });
});

// With a radius of 4, buttons get 4px but cards stay at their minimum of 8px. The light yellow
// `#fde047` needs dark text, both as a background and, for outlined buttons, as the text on white;
// there the yellow remains in the border only.
test.each([
  {
    theme: { radius: 4 },
    shows: { cardStyleObject: { borderRadius: "8px" }, buttonStyleObject: { borderRadius: "4px" } },
  },
  { theme: { buttonStyle: "pill" }, shows: { buttonStyleObject: { borderRadius: "999px" } } },
  { theme: { palette: { primary: "#fde047" } }, shows: { primaryButtonStyleObject: { color: "#111111" } } },
  {
    theme: { buttonStyle: "outline", palette: { primary: "#1d4ed8" } },
    shows: { primaryButtonStyleObject: { backgroundColor: "#ffffff", color: "#1d4ed8" } },
  },
  {
    theme: { buttonStyle: "outline", palette: { primary: "#fde047" } },
    shows: { primaryButtonStyleObject: { borderColor: "#fde047", color: "#111111" } },
  },
])("$theme", ({ theme, shows }) => {
  expect(resolvePremiumStorefrontTheme(theme)).toMatchObject(shows);
});
