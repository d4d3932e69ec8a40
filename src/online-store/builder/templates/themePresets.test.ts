/*
 * Checks that a preset replaces the look without touching the contents of the document, and that
 * the table behind the presets holds valid values and can't be changed through a returned copy.
 */
import { expect, test } from "vitest";
import { normalizePremiumBuilder } from "../../../store-design/builderDocument";
import { normalizePremiumBuilderTheme } from "../../../store-design/builderTheme";
import { applyPremiumThemePreset, listPremiumThemePresets } from "./themePresets";

test("a preset changes the look alone, and a store that is open shows it once it is published again", () => {
  const shop = normalizePremiumBuilder({
    theme: { storefrontStyle: "fashion-commerce", productDetailMode: "page" },
    publish: { status: "published" },
  });
  const { theme, publish, ...rest } = applyPremiumThemePreset(shop, "bold_catalog");
  expect(theme).toMatchObject({
    name: "Catalogo visual",
    radius: 24,
    palette: { primary: "#000000", accent: "#ef4444" },
    designSystem: { tokens: { color: { accent: "#ef4444" } } },
    storefrontStyle: "fashion-commerce",
    productDetailMode: "page",
  });
  expect(publish.status).toBe("draft");
  // `rest` is the document without theme and publish, so a preset that altered the pages or
  // sections would fail here.
  expect(shop).toMatchObject(rest);
  expect(applyPremiumThemePreset(shop, "gone")).toBe(shop);
});

test("each preset's values are among those that a theme can have; nobody changes the table", () => {
  // If normalizing replaced a value, the result would no longer match the preset it came from.
  for (const { theme } of listPremiumThemePresets()) expect(normalizePremiumBuilderTheme(theme)).toMatchObject(theme);
  const [first] = listPremiumThemePresets();
  if (first) first.theme.palette.primary = "#ffffff";
  expect(listPremiumThemePresets()[0]?.theme.palette.primary).toBe("#2e5e3e");
});
