/*
 * Renders a product's detail as a page and checks its texts, its button and what reaches the cart.
 * Each test calls open with the fields and props that differ from a plain shirt, and gets back the
 * text of the detail. The onAddToCart mock is shared, so a test that counts its calls has to clear
 * it afterwards.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { createProducts } from "../../../catalog/storefront/testing/products";
import { normalizeCatalogWatermark } from "../../../inventory/media/watermark/watermarkSettings";
import { resolvePremiumStorefrontTheme } from "../../../store-design/storefrontTheme";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import type { StoreProductDetailProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { PremiumProductDetail } from "./PremiumProductDetail";

// Hoisted, so that matchMedia exists before the imported modules run. It answers no to every
// query.
vi.hoisted(() =>
  Object.assign(window, { matchMedia: () => ({ matches: false, addEventListener() {}, removeEventListener() {} }) }),
);

const show = prepareTestPage();
const onAddToCart = vi.fn();

/**
 * Both fields and props are spread last, so they replace the defaults, even with undefined. The
 * storefront style decides which layout is drawn.
 */
async function open(fields: object, props: Partial<StoreProductDetailProps> = {}, storefrontStyle = "modern-commerce") {
  const [product] = createProducts({ name: "Camisa", price: 50_000, stock: 5 });
  if (!product) throw new Error("no-product");
  // The product page scrolls to the top as soon as it is mounted, so scrollTo is replaced by a
  // function that does nothing.
  vi.stubGlobal("scrollTo", () => {});
  show(
    <StoreLook value={resolvePremiumStorefrontTheme({ storefrontStyle, productDetailMode: "page" })}>
      <PremiumProductDetail
        product={{ ...product, ...fields }}
        selection={{ variantId: "", addonIds: [] }}
        themeStyle={{}}
        photoIndex={0}
        recommendedProducts={[]}
        watermarkSettings={normalizeCatalogWatermark({})}
        onClose={() => {}}
        onMovePhoto={() => {}}
        onPhotoIndexChange={() => {}}
        onVariantChange={() => {}}
        onAddonToggle={() => {}}
        onAddToCart={onAddToCart}
        onOpenRecommendedProduct={() => {}}
        onViewMoreProducts={() => {}}
        {...props}
      />
    </StoreLook>,
  );
  // Waits for the photos, which are looked up on the device.
  await act(async () => {});
  // No-break spaces stay in this text, so expected prices have to contain them.
  return find("[data-premium-product-display-mode]").textContent;
}

/**
 * Two extras are required and exactly two exist. Their ids equal their names, so a selection can
 * list them by name.
 */
const dish = { restaurantMenu: { modifierMinimum: 2 }, addons: ["Queso", "Ají"].map((name) => ({ id: name, name })) };
/**
 * One of the two required extras is chosen, so the button asks for 2 - 1 = 1 more.
 */
const oneChosen = { selection: { variantId: "", addonIds: ["Queso"] } };

test.each([
  { name: "is there", fields: {}, props: {}, button: "Agregar al carrito", says: "Disponible", canBeAdded: true },
  {
    name: "the store has marked as sold out, whatever its stock",
    fields: { restaurantSoldOut: true },
    props: {},
    button: "Agregar al carrito",
    says: "Agotado",
    canBeAdded: false,
  },
  {
    name: "is made to order",
    fields: { stock: 0, madeToOrder: true, allowSaleWithoutStock: true },
    props: {},
    button: "Agregar al carrito",
    says: "Disponible por encargo",
    canBeAdded: true,
  },
  {
    name: "wants two extras",
    fields: dish,
    props: { restaurantMode: true },
    button: "Elige 2 adiciónes",
    says: "Pedido claro",
    canBeAdded: false,
  },
  {
    name: "wants one more extra",
    fields: dish,
    props: oneChosen,
    button: "Elige 1 modificador",
    says: "Compra informada",
    canBeAdded: false,
  },
])("a product that $name", async ({ fields, props, button, says, canBeAdded }) => {
  expect(await open(fields, props)).toContain(says);
  expect(findButton(button).disabled).toBe(!canBeAdded);
  // Disabled buttons are pressed as well, to show that nothing reaches the cart.
  click(findButton(button));
  expect(onAddToCart).toHaveBeenCalledTimes(canBeAdded ? 1 : 0);
  // The next row counts from zero again; without this, the calls would add up over the table.
  onAddToCart.mockClear();
});

test("a small store tells less of a product than a large one, and a store that takes no orders offers none", async () => {
  const attributes = [{ id: "talla", name: "Talla", value: "M" }];
  // The pattern also fixes the order of the texts. In this style the page has no details elements
  // at all.
  expect(await open({ attributes }, {}, "standard")).toMatch(/Detalle premium.*EspecificacionesTallaM/);
  expect(document.querySelector("details")).toBeNull();
  // The explicit undefined replaces the default mock, which makes this a store that takes no
  // orders. The style is again the default one.
  expect(await open({ attributes }, { onAddToCart: undefined })).toMatch(
    /Stock conectado.*EspecificacionesTallaM.*Cambios/,
  );
  // A button that isn't there makes findButton throw, which is how its absence is checked.
  expect(() => findButton("Agregar al carrito")).toThrow();
});

test("who buys without looking further down reads which size that is, beside the button", async () => {
  const variants = ["S", "M"].map((size) => ({ id: size, name: `Talla ${size}`, stock: 2 }));
  // Chooses the second size, so that a bar that simply named the first one would fail.
  await open({ variants }, { selection: { variantId: "M", addonIds: [] } });
  // Reads the bar at the lower edge.
  expect(find(".sticky.bottom-0").textContent).toMatch(/50\.000Talla M.*Agregar al carrito/);
});

test("of goods by the gram a buyer says how much before they lie in the cart", async () => {
  // The price is for a single gram, and the 400 in stock are more than the 250 asked for below.
  expect(await open({ weightUnit: "g", price: 30, stock: 400 })).toContain("$\u00a030 / g");
  const amount = find<HTMLInputElement>("[aria-label='Cantidad']");
  act(() => amount.focus());
  insert(amount, "250");
  // The field is left before the button is pressed, as it would be when a buyer moves on to it.
  act(() => amount.blur());
  click(findButton("Agregar al carrito"));
  // The third argument is the amount: the 250 typed, not one unit.
  expect(onAddToCart.mock.lastCall?.[2]).toBe(250);
});
