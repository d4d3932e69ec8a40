/*
 * Checks that the colours of product cards can be read on whatever ground they end up on. The
 * first test draws grid and list cards for each store style with a range of palettes, works out
 * the ground behind each card from its inline style, its classes or its page, and measures the
 * contrast of the texts. The second puts a list into a free section and checks that its colours
 * fit the list's own ground rather than the page's.
 */
import { act } from "react";
import { expect, test } from "vitest";
import type { StorefrontProduct } from "../../../catalog/storefront/storefrontProps";
import { createProducts } from "../../../catalog/storefront/testing/products";
import { normalizeCatalogWatermark } from "../../../inventory/media/watermark/watermarkSettings";
import { premiumStorefrontStyles } from "../../../store-design/builderTheme";
import { computePremiumContrastRatio, READABLE_FROM } from "../../../store-design/designSystem/contrast";
import { readPremiumSectionSettings } from "../../../store-design/sectionSettings/sectionSettings";
import { normalizePremiumStoreConfig } from "../../../store-design/storeConfig";
import { resolvePremiumStorefrontTheme } from "../../../store-design/storefrontTheme";
import { find, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { FreeSection } from "../builderSections/SellingSections";
import { LIGHT_CARD, paintGround } from "../sections/grounds";
import type { SectionSurroundings, Shop } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { PremiumProductCard } from "./PremiumProductCard";

const show = prepareTestPage();
// Answers no to every media query and accepts listeners without ever calling them, so the cards
// are drawn the same way on each run.
Object.assign(window, { matchMedia: () => ({ matches: false, addEventListener() {}, removeEventListener() {} }) });
const card = {
  item: createProducts({ name: "Camisa Azul", price: 40_000 })[0] as StorefrontProduct,
  restaurantMode: false,
  watermarkSettings: normalizeCatalogWatermark({}),
  getProductUrl: () => "/tienda/sol",
  onOpenProduct: () => {},
};

/**
 * Light, dark and middling backgrounds, some with a text colour that is itself hard to read on
 * them, such as #111827 on #0b0f19. The cards must correct such a choice.
 */
const palettes = [
  { background: "#ffffff", secondary: "#111827", text: "#111827" },
  { background: "#faf6f1", secondary: "#3b0764", text: "#2b1a1d" },
  { background: "#0b0f19", secondary: "#334155", text: "#111827" },
  { background: "#0b0f19", secondary: "#0f766e", text: "#f8fafc" },
  { background: "#000000", secondary: "#fde047", text: "#111827" },
  { background: "#b45309", secondary: "#ffffff", text: "#f8fafc" },
  { background: "#7c8a99", secondary: "#7f1d1d", text: "#111827" },
];

test.each(premiumStorefrontStyles)(
  "in the style %s names, prices and offers can be read, whatever colours the owner chooses",
  async (storefrontStyle) => {
    const shelves = palettes.map((palette) => {
      const theme = resolvePremiumStorefrontTheme({ storefrontStyle, palette });
      return (
        <StoreLook key={`${palette.background} ${palette.secondary}`} value={theme}>
          <div data-background={palette.background} style={paintGround(theme.palette, palette.background)}>
            <PremiumProductCard {...card} storefrontStyle={storefrontStyle} layout="grid" />
            <PremiumProductCard {...card} storefrontStyle={storefrontStyle} layout="list" />
          </div>
        </StoreLook>
      );
    });
    await act(async () => show(shelves));
    const cards = [...document.querySelectorAll("article")];
    // Guards the loop below, which would pass without checking anything if no card were drawn.
    // Seven palettes with two layouts make 14 cards.
    expect(cards).toHaveLength(2 * palettes.length);
    for (const { style, className, parentElement: page } of cards) {
      // A card with a background class is taken to be light. One without shows the page through
      // it, so the page's own background counts.
      const light = /\bbg-/.test(className) ? LIGHT_CARD : page?.dataset.background;
      // An inline background covers both of the others. Without one, toHex returns an empty string
      // and the ground chosen above is used.
      const ground = toHex(style.backgroundColor) || light;
      // A card that sets no text colour inherits the page's, so the name falls back to that one.
      const colours = {
        name: toHex(style.color || (page?.style.color ?? "")),
        offer: style.getPropertyValue("--tone-bad"),
        earlierPrice: style.getPropertyValue("--app-muted"),
      };
      for (const [text, color] of Object.entries(colours)) {
        const contrast = computePremiumContrastRatio(color, ground);
        expect(contrast, `${text} on ${ground}`).toBeGreaterThanOrEqual(READABLE_FROM);
      }
    }
  },
);

test("a list within a free section chooses the colours of its offers for its own background", async () => {
  const theme = resolvePremiumStorefrontTheme({
    storefrontStyle: "studio-scheduling",
    palette: { background: "#0b0f19", primary: "#000000" },
  });
  // The tree needs its three levels: a section holds a container, and the container holds the
  // list.
  const list = { id: "goods", nodeType: "element", kind: "productCollection" };
  const box = { id: "box", nodeType: "container", children: [list] };
  const layoutTree = { sections: [{ id: "free", nodeType: "section", children: [box] }] };
  const store = { config: normalizePremiumStoreConfig({}), basePath: "", categories: [] };
  const shelf = { ...card, storefrontStyle: theme.storefrontStyle };
  await act(async () =>
    show(
      <StoreLook value={theme}>
        <FreeSection
          id="free"
          settings={readPremiumSectionSettings("layout", { layoutTree })}
          store={store as unknown as SectionSurroundings}
          products={[card.item]}
          shelf={shelf as unknown as Shop["shelf"]}
        />
      </StoreLook>,
    ),
  );
  const shown = find("article");
  // The page is almost black but the list is white, so the offer's red has to be one that reads on
  // white.
  expect(find("[data-premium-layout-product-collection]").style.backgroundColor).toBe("rgb(255, 255, 255)");
  expect(shown.style.getPropertyValue("--tone-bad")).toBe("#b91c1c");
  // The mark is set on an ancestor of the card and keeps the owner's black primary.
  expect(shown.closest<HTMLElement>(".contents")?.style.getPropertyValue("--section-mark")).toBe("#000000");
});

/**
 * Turns "rgb(17, 24, 39)" into "111827", padding each part to two digits. It expects the rgb form
 * that inline styles return: the digits of a hex colour would be misread.
 */
const toHex = (color: string) =>
  (color.match(/\d+/g) ?? []).map((part) => Number(part).toString(16).padStart(2, "0")).join("");
