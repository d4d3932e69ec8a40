/*
 * Checks the storefront's header in its various styles, and the loose cart button that stands in
 * for it. The tests render one shared set of header props, changed a little for each case, and
 * look at the page as a buyer meets it: by labels, roles and text. The callbacks in that set are
 * mocks shared by all tests, so their calls are cleared before each one.
 */
import { act } from "react";
import { beforeEach, expect, type Mock, test, vi } from "vitest";
import { normalizePremiumBuilderSection, type PremiumBuilderSection } from "../../../store-design/builderSection";
import { normalizePremiumPalette, premiumStorefrontStyles } from "../../../store-design/builderTheme";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import type { StorefrontHeaderProps } from "../storefrontProps";
import { LooseCartButton } from "./LooseCartButton";
import { PremiumStorefrontHeader } from "./PremiumStorefrontHeader";

const show = prepareTestPage();

/**
 * Eight pages are more than the six that MOST_LINKS allows in a bar, so some can only be reached
 * through the menu.
 */
const labels = ["Inicio", "Productos", "Nosotros", "Taller", "Regalos", "Sedes", "Prensa", "Contacto"];
const header = {
  brand: { name: "Lana y Barro", logoUrl: "", slogan: "" },
  restaurantMode: false,
  storefrontStyle: "standard",
  palette: normalizePremiumPalette({ secondary: "#ffffff" }),
  contactUrl: "https://wa.me/573001234567",
  navigationLinks: labels.map((label) => ({ id: label, label, href: `/tienda/lana/${label.toLowerCase()}` })),
  categories: ["Ruanas", "Materas"].map((name) => ({ id: name, name })),
  homeHref: "/tienda/lana",
  productsHref: "/tienda/lana/productos",
  followLink: vi.fn(),
  cartCount: 0,
  onOpenCart: vi.fn(),
  onSelectCategory: vi.fn(),
  searchTerm: "",
  onSearchChange: vi.fn(),
  onSearchStart: vi.fn(),
  onSearchSubmit: vi.fn(),
  sticky: true,
} as unknown as StorefrontHeaderProps;

beforeEach(() => vi.clearAllMocks());

const textOf = (selector: string) => document.querySelector(selector)?.textContent;
/**
 * Undefined means that there is no number at all, which differs from a shown "0".
 */
const countInCart = () => textOf('[aria-label="Abrir carrito"] .tabular-nums');

test.each(premiumStorefrontStyles)("in %s every page, every category, the search and the cart are at hand", (style) => {
  const shown = { ...header, storefrontStyle: style };
  show(<PremiumStorefrontHeader {...shown} />);
  expect(find("[data-premium-pinned-bar] a").getAttribute("href")).toBe(header.homeHref);

  // The menu button usually hides where the bar has room for the links, so its classes show
  // whether it stays available at every width.
  const opener = findButton("Páginas de la tienda");
  // Eight links don't fit into any bar, not even on a wide screen.
  expect(opener.className).not.toContain(":hidden");
  click(opener);
  const menu = find('[role="dialog"]');
  // The menu lists all pages, also those already in the bar, and adds the chat link after them
  // because contactUrl is set.
  expect([...menu.querySelectorAll("a")].map(({ textContent }) => textContent)).toEqual([
    ...labels,
    "Hablar con la tienda",
  ]);
  click(find('[role="dialog"] [aria-label="Categorías"] button'));
  expect(header.onSelectCategory).toHaveBeenCalledExactlyOnceWith("Ruanas");
  // Choosing a category has to close the menu as well, or it would cover the products.
  expect(document.querySelector('[role="dialog"]')).toBeNull();

  const form = find<HTMLFormElement>("header form");
  act(() => form.requestSubmit());
  expect(header.onSearchSubmit).toHaveBeenCalledOnce();

  click(findButton("Abrir carrito"));
  expect(header.onOpenCart).toHaveBeenCalledOnce();
  // Without onOpenCart both kinds of cart button render nothing, instead of a button that does
  // nothing.
  show(<PremiumStorefrontHeader {...shown} onOpenCart={undefined} />);
  expect(document.querySelector('[aria-label="Abrir carrito"]')).toBeNull();
});

// Styles with the full CartButton show "0", while those with CartSign have no badge until the
// count is above 0.
test.each([
  { style: "standard", empty: "0" },
  { style: "structured-commerce", empty: "0" },
  { style: "fashion-commerce", empty: undefined },
  { style: "studio-scheduling", empty: undefined },
] as const)("an empty cart says $empty in $style", ({ style, empty }) => {
  show(<PremiumStorefrontHeader {...header} storefrontStyle={style} />);
  expect(countInCart()).toBe(empty);
  show(<PremiumStorefrontHeader {...header} storefrontStyle={style} cartCount={3} />);
  expect(countInCart()).toBe("3");
});

test("the page knows all that was typed before it shows the products", () => {
  // Nothing is typed here, yet submitting still passes on the current term. The search handler
  // does so itself, right before it calls onSearchSubmit, without waiting for the delayed report
  // of typed letters.
  const { onSearchChange, onSearchSubmit } = header;
  show(<PremiumStorefrontHeader {...header} searchTerm="ruana" />);
  act(() => find<HTMLFormElement>("header form").requestSubmit());
  expect(onSearchChange).toHaveBeenCalledExactlyOnceWith("ruana");
  expect(onSearchChange).toHaveBeenCalledBefore(onSearchSubmit as Mock);
});

test("a big store lists its aisles, and its pages while it has none", () => {
  const modern = { ...header, storefrontStyle: "modern-commerce" } as const;
  // The first navigation in this style's header is the row below the bar. Its children are buttons
  // for categories or links for pages, so comparing their text covers both.
  const listRow = () => [...find("header nav").children].map(({ textContent }) => textContent);
  show(<PremiumStorefrontHeader {...modern} restaurantMode />);
  expect(listRow()).toEqual(["Ruanas", "Materas"]);
  expect(find<HTMLInputElement>("header input").placeholder).toBe("Buscar en el menú de Lana y Barro");
  show(<PremiumStorefrontHeader {...modern} categories={[]} />);
  // Without categories the row falls back to HeaderLinks, whose default limit leaves the first six
  // of the eight pages.
  expect(listRow()).toEqual(labels.slice(0, 6));
});

test("letters can be read on whatever colour the owner chose, and a lost logo leaves the store's initial", () => {
  const brand = { ...header.brand, logoUrl: "/logo.png" };
  show(<PremiumStorefrontHeader {...header} brand={brand} storefrontStyle="immersive-commerce" />);
  // The secondary colour of the test palette is white, so the bar's text has to be dark: rgb(17,
  // 17, 17) is #111111.
  expect(find("[data-premium-pinned-bar]").style.color).toBe("rgb(17, 17, 17)");
  act(() => find("header img").dispatchEvent(new Event("error")));
  // The failed image is replaced by the initial "L", followed by the name "Lana y Barro", which
  // together read "LLana y Barro".
  expect(find("header a").textContent).toBe("LLana y Barro");
});

// The expected value is the classes that limit the loose button to some devices. An empty string
// means that it shows on all of them, undefined that there is no button. For a header hidden on
// phones, the classes hide the button on wider screens, where the header still has its cart.
test.each([
  { name: "hidden", section: { visible: false }, button: "" },
  { name: "without a cart", section: { settings: { cartVisible: false } }, button: "" },
  {
    name: "hidden on phones",
    section: { responsive: { mobile: { hidden: true } } },
    button: "lg:hidden md:max-lg:hidden",
  },
  { name: "everywhere", section: {}, button: undefined },
])("with a header that is $name, a buyer's cart can be opened all the same", ({ section, button }) => {
  const shown = normalizePremiumBuilderSection({ type: "header", ...section }) as PremiumBuilderSection<"header">;
  const { onOpenCart, restaurantMode } = header;
  show(<LooseCartButton onOpenCart={onOpenCart} restaurantMode={restaurantMode} header={shown} cartCount={1} />);
  const place = document.querySelector('[aria-label="Abrir carrito"]')?.parentElement;
  // The device classes are the last part of the wrapper's class list, after "z-40", so splitting
  // there leaves just them.
  expect(place?.className.split(" z-40 ")[1]).toBe(button);
  show(<LooseCartButton onOpenCart={onOpenCart} restaurantMode={restaurantMode} header={shown} cartCount={0} />);
  // An empty cart needs no way in, so the button is gone in all four cases.
  expect(document.querySelector("button")).toBeNull();
});

test("below a header that goes with the page, a buyer's cart is in reach until they are back at the top", () => {
  // Replaced by the stub's constructor, which keeps the component's callback. Calling scroll then
  // plays the browser's part and reports whether the header's place is in sight.
  let scroll: (isHeaderInSight: boolean) => void = () => {};
  vi.stubGlobal(
    "IntersectionObserver",
    class {
      constructor(tell: (changes: { isIntersecting: boolean }[]) => void) {
        // Wrapped in act, because the report changes the component's state and the new page has to
        // be ready for the next check.
        scroll = (isIntersecting) => act(() => tell([{ isIntersecting }]));
      }
      observe() {}
      disconnect() {}
    },
  );
  // Only a header that isn't sticky gets the invisible element that is observed. A sticky one
  // stays in sight with its cart.
  const loose = normalizePremiumBuilderSection({ type: "header", settings: { sticky: false } });
  const { onOpenCart, restaurantMode } = header;
  const section = loose as PremiumBuilderSection<"header">;
  show(<LooseCartButton onOpenCart={onOpenCart} restaurantMode={restaurantMode} header={section} cartCount={1} />);
  // Before the first report the buyer counts as being at the top, where the header's own cart can
  // be reached.
  expect(document.querySelector("button")).toBeNull();
  scroll(false);
  click(findButton("Abrir carrito"));
  expect(onOpenCart).toHaveBeenCalledOnce();
  scroll(true);
  expect(document.querySelector("button")).toBeNull();
  // The stub is global and would otherwise stay in place for whatever runs after this test.
  vi.unstubAllGlobals();
});
