/*
 * Tests the product grid as a buyer meets it: searching among the categories, the views for
 * different settings, and clicks on a product's link. `showGrid` draws the grid with four products
 * and two categories, and each test overrides just the props it is about. The helpers read the
 * page's text and match it with the products' names, so the tests depend on what is visible and
 * not on how the grid is built.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { normalizeCatalogWatermark } from "../../../inventory/media/watermark/watermarkSettings";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import type { ProductGridProps } from "../storefrontProps";
import { createProducts } from "../testing/products";
import { PublicCatalogProductGrid } from "./ProductGrid";

const show = prepareTestPage();

/**
 * The numbers agree with each other: 1,000 less 800 saves 200, which is 20% of 1,000.
 */
const offer = { price: 800, regularPrice: 1_000, savings: 200, percentage: 20, badge: "Oferta -20%" };
/**
 * The Latte is both sold out and on offer, which lets the table below check that a sold-out card
 * drops its badge. The Bolsa has no category and so makes the "Sin categoria" card appear.
 */
const items = createProducts(
  { name: "Espresso", categoryId: "cafe" },
  { name: "Latte", categoryId: "cafe", stock: 0 },
  { name: "Té verde", categoryId: "te" },
  { name: "Bolsa" },
).map((item) => ({ ...item, promotionPresentation: item.name === "Latte" ? offer : null }));
const cover = "https://example.com/portada.jpg";
const categories = [
  { id: "cafe", name: "Café", slug: "cafe", order: 0, productCount: 2, imageUrl: cover },
  { id: "te", name: "Té", slug: "te", order: 1, productCount: 1 },
];
const onOpenProduct = vi.fn();
const onSelectCategory = vi.fn();

/**
 * `route` is spread last and so replaces the defaults. No `onAddProduct` is given, so the cards
 * are drawn without add buttons.
 */
async function showGrid(route: Partial<ProductGridProps>) {
  const showNothing = vi.fn();
  show(
    <PublicCatalogProductGrid
      items={items}
      categories={categories}
      selectedCategoryId=""
      watermarkSettings={normalizeCatalogWatermark({})}
      onOpenProduct={onOpenProduct}
      onSelectCategory={onSelectCategory}
      onOpenCategories={showNothing}
      onShowProducts={showNothing}
      onBackToCategories={showNothing}
      getProductUrl={({ slug }) => `/catalogo/luz/${slug}`}
      {...route}
    />,
  );
  // The cards first look for their photos on the device, which takes a moment.
  await act(async () => {});
}

/**
 * The old text is selected before the new one goes in, so that a second search replaces the first
 * instead of adding to it.
 */
async function search(text: string) {
  const field = find<HTMLInputElement>("[type=search]");
  field.select();
  insert(field, text);
  await act(async () => {});
}

const listTexts = (selector: string) => [...document.querySelectorAll(selector)].map(({ textContent }) => textContent);
/**
 * Finds the product whose name occurs in a card's text. The cards of the offers are articles too,
 * so a product that is on offer can be listed twice.
 */
const listProducts = () => listTexts("article").map((text) => items.find(({ name }) => text?.includes(name))?.name);

beforeEach(() => {
  // The test environment can't decode pictures.
  Object.assign(HTMLImageElement.prototype, { decode: async () => {} });
});

test("who types among the categories finds products, and the categories are there again afterwards", async () => {
  await showGrid({ showCategoriesFirst: true, showUncategorized: true });
  const cards = ["Todos", "Café", "Té", "Sin categoria"].map((name) => expect.stringContaining(name));
  expect(listTexts("[aria-label=Categorías] li")).toEqual(cards);
  // The cover that the store chose is used instead of its products' photos.
  expect(find<HTMLImageElement>("[aria-label=Categorías] img").src).toBe(cover);

  await search("te");
  // An accent makes no difference, so "te" finds "Té verde", and it also finds the end of "Latte".
  // The Latte comes first in `items`, so this order shows that results are ranked and not just
  // filtered.
  expect(listProducts()).toEqual(["Té verde", "Latte"]);
  expect(document.body.textContent).toContain('2 resultado(s)Todos los productosVer CategoriasResultados para "te"');
  await search("nada");
  expect(document.body.textContent).toContain("Ningún producto coincide.");
  click(findButton("Limpiar busqueda"));
  await act(async () => {});
  expect(listTexts("[aria-label=Categorías] li")).toHaveLength(4);
});

// `says` and `lacks` are looked up in the text of the whole page, which doesn't include labels
// such as `aria-label`. In the menu's row the Latte stands twice, first among the offers and then
// in its usual place. That row also asks for a list and gets cards, seen from the "No disponible"
// mark and the offers.
test.each<{ what: string; route: Partial<ProductGridProps>; products: string[]; says: string[]; lacks: string[] }>([
  {
    what: "a category, and where to go on",
    route: { selectedCategoryId: "cafe", categoryCarouselAtEnd: true },
    products: ["Espresso", "Latte"],
    says: ["CaféVolver a categorias", "Otras categorías del menú"],
    lacks: ["Promociones activas"],
  },
  {
    what: "a list without offers",
    route: { displayStyle: "list" },
    products: ["Espresso", "Latte", "Té verde", "Bolsa"],
    says: ["Descubre nuestros productos", "Agotado"],
    lacks: ["Promociones activas", "Oferta -20%"],
  },
  {
    what: "a menu as cards, whatever the style",
    route: { displayStyle: "list", restaurantMode: true },
    products: ["Latte", "Espresso", "Latte", "Té verde", "Bolsa"],
    says: ["Todo el menú", "No disponible", "Promociones activas"],
    lacks: ["Descubre nuestros productos", "Oferta -20%"],
  },
  {
    what: "a store without categories",
    route: { categories: [], showCategoriesFirst: true, displayStyle: "list" },
    products: ["Espresso", "Latte", "Té verde", "Bolsa"],
    says: [],
    lacks: ["Categorías", "Ver Categorias", "Sin categoria"],
  },
])("the grid shows $what", async ({ route, products, says, lacks }) => {
  await showGrid(route);
  // Cards below the visible part are drawn a moment later.
  await expect.poll(listProducts).toEqual(products);
  for (const text of says) expect(document.body.textContent).toContain(text);
  for (const text of lacks) expect(document.body.textContent).not.toContain(text);
});

test("a plain click opens the product here, and one with a key held follows its address", async () => {
  await showGrid({ selectedCategoryId: "te" });
  const link = find("a[href='/catalogo/luz/te-verde']");
  const followed: boolean[] = [];
  // Listens on the window, which a bubbling click reaches after React has handled it, so
  // `defaultPrevented` tells what the link decided. The default is then prevented in any case, to
  // keep the test page from being left.
  const stayHere = (click: MouseEvent) => {
    followed.push(!click.defaultPrevented);
    click.preventDefault();
  };
  window.addEventListener("click", stayHere);
  for (const ctrlKey of [true, false]) {
    // `void` drops the boolean that `dispatchEvent` returns, as `act` expects a callback that
    // returns nothing or a promise.
    act(() => void link.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, ctrlKey })));
  }
  window.removeEventListener("click", stayHere);
  // The click with Ctrl comes first and is left to the browser; the plain one is stopped by the
  // link.
  expect(followed).toEqual([true, false]);
  // One call for two clicks: the click with Ctrl didn't open the product here as well. `items[2]`
  // is the "Té verde".
  expect(onOpenProduct.mock.calls).toEqual([[items[2]]]);
});
