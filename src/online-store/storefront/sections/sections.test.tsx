// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { normalizeCatalogCategories } from "../../../goods/model/catalogCategories";
import { premiumStorefrontStyles } from "../../../store-design/builderTheme";
import { computePremiumContrastRatio } from "../../../store-design/designSystem/contrast";
import { readPremiumSectionSettings } from "../../../store-design/sectionSettings/sectionSettings";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../../../store-design/storeConfig";
import { resolvePremiumStorefrontTheme } from "../../../store-design/storefrontTheme";
import { designSampleStore } from "../../../store-design/testing/designStore";
import { find, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { type ContentSectionType, contentSections } from "../builderSections/contentSections";
import { pickPhotographedProducts, ShownGoods } from "../builderSections/ProductPhotos";
import type { SectionProps, SectionSurroundings, ShelfProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { buildPremiumStorefrontBrand } from "../viewData/storefrontBrand";
import { isPhotoBehindTexts } from "./heroes/landingLooks";

/**
 * Several tests draw more than once and then compare the whole text of the body, so they rely on a
 * later call replacing what an earlier one drew.
 */
const show = prepareTestPage();
Object.assign(HTMLImageElement.prototype, { decode: async () => {} });

/**
 * `more` is spread last, so it replaces any of the defaults. The handlers are created anew in each
 * call, so calls counted for one store don't mix with those of another.
 */
const describeStore = (config: PremiumStoreConfig, more: Partial<SectionSurroundings> = {}): SectionSurroundings => ({
  catalogId: "faro",
  config,
  brand: buildPremiumStorefrontBrand({ storeName: "Faro" }, config),
  restaurantMode: false,
  contactUrl: "",
  categories: [],
  selectedCategoryId: "",
  onSelectCategory: vi.fn(),
  onShowCategory: vi.fn(),
  onClearCategory: vi.fn(),
  onOpenAbout: vi.fn(),
  policiesUrl: "",
  onOpenPolicies: vi.fn(),
  updatedLabel: "Catalogo actualizado",
  basePath: "/tienda/luna",
  ...more,
});
/**
 * Shared by the tests that don't pass a store, together with its handlers.
 */
const emptyStore = describeStore(normalizePremiumStoreConfig({ slug: "faro" }));

/**
 * Completes the given settings with the defaults, so a test names just the ones it is about. The
 * theme comes from the store's own config, which is how a store made by `designSampleStore(style)`
 * brings its style along.
 */
function showSection(type: ContentSectionType, settings: object, store = emptyStore): Promise<void> {
  const Section = contentSections[type] as React.ComponentType<SectionProps>;
  const section = (
    <StoreLook value={resolvePremiumStorefrontTheme(store.config.builder?.theme)}>
      <Section id={type} settings={readPremiumSectionSettings(type, settings)} store={store} />
    </StoreLook>
  );
  // Waits for pictures, which are loaded a moment later.
  return act(async () => show(section));
}

test.each(premiumStorefrontStyles)(
  "a cover in the style %s shows its own section, and nothing of the store's old one",
  async (style) => {
    // The subtitle is empty on purpose: a cover that fell back to the store's old subtitle would
    // be caught below.
    const settings = { title: "Rebajas de enero", subtitle: "", imageUrl: "https://fotos.example/enero.webp" };
    await showSection("hero", settings, describeStore(designSampleStore(style)));
    const { textContent } = document.body;
    expect(textContent).toContain("Rebajas de enero");
    const { hero, brand } = designSampleStore(style);
    // Every text contains the empty string, so this also fails if the sample store leaves one of
    // the three texts empty.
    for (const old of [hero.title, hero.subtitle, brand.slogan]) expect(textContent).not.toContain(old);
    // Compares the full list of pictures, so the brand's cover photo appearing beside the
    // section's own would fail, too.
    expect([...document.images].map(({ src }) => src)).toEqual(["https://fotos.example/enero.webp"]);
  },
);

const unwritten = { title: "", text: "" };
/** What is still read in the emptied section. Undefined when nothing is left of it. */
const emptied: [type: ContentSectionType, settings: object, read?: string][] = [
  ["announcement", { text: "" }],
  ["text", { ...unwritten, eyebrow: "" }],
  ["textImage", { ...unwritten, imageUrl: "" }],
  ["gallery", { ...unwritten, imageUrl: "https://fotos.example/feria.webp" }, ""],
  ["textImage", { title: "", text: "Desde 1996", imageUrl: "" }, "Desde 1996"],
  ["benefits", { title: "", items: [unwritten] }],
  ["benefits", { title: "", items: [unwritten, { title: "", text: "Hoy mismo" }] }, "Hoy mismo"],
  ["faq", { title: "", questions: [{ question: "", answer: "" }] }],
  ["faq", { title: "", questions: [{ question: "¿Abren hoy?", answer: "" }] }, "¿Abren hoy?"],
];

test.each(premiumStorefrontStyles)("what its owner emptied says nothing in the style %s", async (style) => {
  const { brand, builder } = designSampleStore(style);
  // Keeps the style and the brand's name, but drops the cover photo and the old cover's texts,
  // from which a section could otherwise fill its gaps.
  const bare = normalizePremiumStoreConfig({ slug: "faro", builder, brand: { ...brand, coverImageUrl: "" } });
  // With a contact address there is something that buttons could lead to, so the missing links at
  // the end follow from the emptied settings.
  const store = describeStore(bare, { contactUrl: "https://wa.me/57300" });
  // A function, since the page has to be searched again after each section. It finds elements
  // without any text; one with a mere space would not count as blank.
  const listBlank = () =>
    [...document.querySelectorAll("h1, h2, h3, p, ul, summary, header")].filter(({ textContent }) => !textContent);
  for (const [type, settings, read] of emptied) {
    await showSection(type, settings, store);
    // Tells two cases apart: undefined means that neither a section nor a paragraph was drawn,
    // while "" means that one is there without words. The gallery is the second case, as it still
    // has its photo. The type is passed as the message, to show which row of the table failed.
    expect(document.querySelector("section, p") ? document.body.textContent : undefined, type).toBe(read);
    expect(listBlank(), type).toEqual([]);
  }
  // Not a row of the table, because here just the heading has to be gone; whatever else the
  // section draws isn't checked.
  await showSection("newsletter", unwritten, store);
  expect(document.querySelector("h2, header")).toBeNull();
  // A title of one space counts as none, so the heading falls back to the brand's name.
  await showSection("hero", { title: " ", subtitle: "", primaryCta: "", secondaryCta: "", imageUrl: "" }, store);
  expect(find("h1").textContent).toBe(brand.name);
  expect([...listBlank(), ...document.querySelectorAll("a")]).toEqual([]);
});

test("a store that has designed no pages begins with what its brand says", async () => {
  const { hero, brand } = designSampleStore();
  const store = describeStore(normalizePremiumStoreConfig({ slug: "faro", hero, brand }));
  const Hero = contentSections.hero;
  // Drawn without `showSection`, which would pass settings. There is no `StoreLook` around it
  // either, so the context's default theme applies.
  await act(async () => show(<Hero id="hero" store={store} />));
  expect(find("h1").textContent).toBe(hero.title);
  expect(document.body.textContent).toContain(hero.subtitle);
  expect([...document.images].map(({ src }) => src)).toEqual([brand.coverImageUrl]);
});

test.each(["policies", "testimonials", "categories", "contact"] as const)(
  "the owner's words stand above the section %s, also before it has contents; ours don't",
  async (type) => {
    // Empty settings are filled with the default texts, which `chooseWords` doesn't count as the
    // owner's. Without data, nothing is left to show.
    await showSection(type, {});
    expect(document.body.textContent).toBe("");
    await showSection(type, { title: "Así trabajamos", text: "Con calma." });
    expect(document.body.textContent).toBe("Así trabajamosCon calma.");
    const store = describeStore(designSampleStore(), { contactUrl: "https://wa.me/57300" });
    const categories = normalizeCatalogCategories(["Pan"]).map((category) => ({ ...category, productCount: 1 }));
    // The text is left out here and so equals the default, which makes the title the owner's only
    // words. The store now has a contact and a category with one product, so that the sections
    // have contents.
    await showSection(type, { title: "Así trabajamos" }, { ...store, categories });
    // The last dot stands for any character: something must follow the title, so a heading alone
    // would fail.
    expect(document.body.textContent).toMatch(/^Así trabajamos./);
    // The owner's title replaces ours instead of standing above it.
    expect(document.querySelectorAll("h2")).toHaveLength(1);
  },
);

test("a title announces no categories to a store that has none", async () => {
  // Differs from the test before by the missing text: title and text together are shown even
  // without categories, a title alone isn't.
  await showSection("categories", { title: "Compra por estilo" });
  expect(document.body.textContent).toBe("");
});

test("a store that has written its policies for the catalog leads there from the page about them", async () => {
  // The copy shares its handlers with `emptyStore`. The single call expected below therefore holds
  // only while no other test opens the policies through that store.
  const store = { ...emptyStore, policiesUrl: "/politicas" };
  await showSection("policies", {}, store);
  expect(find("h2").textContent).toBe("Condiciones de compra");
  find("a").click();
  expect(store.onOpenPolicies).toHaveBeenCalledOnce();
});

test.each(premiumStorefrontStyles)("announcements in the style %s can be read in each tone", async (style) => {
  const store = describeStore(designSampleStore(style));
  for (const tone of ["dark", "light", "accent"]) {
    await showSection("announcement", { text: "Hoy abrimos", tone }, store);
    // Reads the inline styles, so the colours have to be set there and not by a class.
    const { color, backgroundColor } = find("p").style;
    // WCAG asks for a contrast of at least 4.5 for normal text at level AA. Exactly 4.5 would fail
    // here.
    expect(computePremiumContrastRatio(toHex(color), toHex(backgroundColor)), tone).toBeGreaterThan(4.5);
  }
});

/**
 * Turns "rgb(255, 10, 0)" into "ff0a00", without a number sign. The padding keeps two digits for
 * small parts, as 10 alone would give "a". A colour with an alpha value would yield further
 * digits, so it doesn't fit.
 */
const toHex = (color: string) =>
  (color.match(/\d+/g) ?? []).map((part) => Number(part).toString(16).padStart(2, "0")).join("");

test("an owner's code may run in its frame, and nothing else; a section without code is none", async () => {
  // Code that consists of nothing but NUL characters counts as none.
  await showSection("programmableWidget", { code: "\0\0" });
  expect(document.body.textContent).toBe("");
  await showSection("programmableWidget", { code: "<b>Hola</b>", title: "", height: 2_000 });
  const frame = find<HTMLIFrameElement>("iframe");
  // Compared exactly, because any further right would widen what the code may do. Without
  // "allow-same-origin", the frame gets an origin of its own and can't reach into the page.
  expect(frame.getAttribute("sandbox")).toBe("allow-scripts");
  expect(frame.title).toBe("Funcion programada de la tienda");
  // The wanted height of 2000 is cut to 900, and the empty title above is replaced by a default
  // one.
  expect(frame.style.height).toBe("900px");
});

test("where a picture is missing stand photos of products, and each place has others", async () => {
  const store = describeStore(designSampleStore("studio-scheduling"));
  const names = (count: number) => Array.from({ length: count }, (_, place) => `p${place}`);
  // The cast is needed because these products have just a few fields of a real one.
  const list = (count: number) =>
    pickPhotographedProducts(
      names(count).map((id) => ({ id, name: id, image: `https://fotos.example/${id}.webp`, stock: 5 }) as never),
    );
  const onOpenProduct = vi.fn();
  // Draws both sections inside one `ShownGoods`, since the point is how they share a single list
  // of products.
  const showPlaces = (count: number) =>
    act(async () =>
      show(
        <StoreLook value={resolvePremiumStorefrontTheme(store.config.builder?.theme)}>
          <ShownGoods value={{ products: list(count), shelf: { onOpenProduct } as unknown as ShelfProps }}>
            {(["hero", "textImage"] as const).map((type) => {
              const Section = contentSections[type] as React.ComponentType<SectionProps>;
              return (
                <Section
                  key={type}
                  id={type}
                  settings={readPremiumSectionSettings(type, { title: "A" })}
                  store={store}
                />
              );
            })}
          </ShownGoods>
        </StoreLook>,
      ),
    );
  const listShown = () =>
    [...document.querySelectorAll("li button")].map((button) => button.getAttribute("aria-label"));
  await showPlaces(7);
  // Of the seven products p0 to p6, the two places together show six, beginning with the last.
  // None appears twice, and p0 is left over.
  expect(listShown()).toEqual(["p6", "p5", "p4", "p3", "p2", "p1"]);
  find("li button").click();
  expect(onOpenProduct).toHaveBeenCalledWith(expect.objectContaining({ id: "p6" }));
  await showPlaces(2);
  // Two products are too few, so no photos are shown at all.
  expect(listShown()).toEqual([]);
});

// Style and layout decide together: the fashion style shows products in the editorial layout, but
// none in the centred one.
test.each([
  { style: "standard", layout: "split", count: 0 },
  { style: "modern-commerce", layout: "split", count: 3 },
  { style: "fashion-commerce", layout: "editorial", count: 3 },
  { style: "fashion-commerce", layout: "centered", count: 0 },
  { style: "immersive-commerce", layout: "editorial", count: 3 },
] as const)("a cover without a photo in $style, $layout shows $count products", async ({ style, layout, count }) => {
  const store = describeStore(normalizePremiumStoreConfig({ slug: "faro" }));
  const Cover = contentSections.hero as React.ComponentType<SectionProps>;
  // Exactly as many products as the largest expected count, so a cover shows all of them or none.
  const products = ["a", "b", "c"].map((id) => ({ id, name: id, image: `https://fotos.example/${id}.webp` }) as never);
  Object.assign(HTMLImageElement.prototype, { decode: async () => {} });
  await act(async () =>
    show(
      <StoreLook value={resolvePremiumStorefrontTheme({ storefrontStyle: style })}>
        <ShownGoods value={{ products, shelf: {} as ShelfProps }}>
          <Cover id="hero" settings={readPremiumSectionSettings("hero", { title: "A", layout })} store={store} />
        </ShownGoods>
      </StoreLook>,
    ),
  );
  expect(document.querySelectorAll("li button")).toHaveLength(count);
});

test.each(premiumStorefrontStyles)(
  "a cover in the style %s has the shape of its photo, unless that fills it",
  async (style) => {
    const imageCrop = { mask: "hexagon" };
    for (const layout of ["split", "centered", "editorial", "institutional"] as const) {
      const settings = { title: "A", imageUrl: "https://fotos.example/a.webp", imageCrop, layout };
      await showSection("hero", settings, describeStore(designSampleStore(style)));
      // The mask arrives as an inline clip-path, so an empty value means that the photo kept its
      // plain shape.
      const isShaped = find('[data-premium-builder-edit-target="media"]').style.clipPath !== "";
      // The expectation comes from the same function that the landing looks export. This checks
      // that the drawn cover agrees with it, not that its answer suits each style.
      expect(isShaped, layout).toBe(!isPhotoBehindTexts(style, layout));
    }
  },
);
