/*
 * Renders the cart drawer with one made-up line and checks what a buyer can read and press. Each
 * test goes through open, which fills in all props, lets the test replace some of them and returns
 * the dialog's text. The line, the price and the mocks are shared by the whole file.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { CartPrice } from "../../../catalog/storefront/cart/cartPrice";
import type { CatalogCartLine } from "../../../catalog/storefront/cart/catalogCartLine";
import { createProducts } from "../../../catalog/storefront/testing/products";
import { normalizeCatalogWatermark } from "../../../inventory/media/watermark/watermarkSettings";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import type { CartDrawerProps } from "../storefrontProps";
import PremiumCartDrawer from "./PremiumCartDrawer";

// Hoisted, so that matchMedia exists before the imported modules run. It answers yes to every
// query, also to the one for reduced motion, so a closed drawer leaves no sliding copy in the
// page.
vi.hoisted(() =>
  Object.assign(window, { matchMedia: () => ({ matches: true, addEventListener() {}, removeEventListener() {} }) }),
);

const show = prepareTestPage();
const [product] = createProducts({ name: "Camisa", price: 25_000, stock: 3 });
const line = {
  ...product,
  cartKey: "camisa",
  quantity: 2,
  stock: 3,
  missing: 0,
  variantId: "m",
  variantName: "M",
  addonIds: [],
  addonNames: ["Estampado", "Bolsa"],
  addonsSelected: [],
} as unknown as CatalogCartLine;
/**
 * Two shirts at 25,000 make 50,000. An undefined deliveryFee means that no delivery is counted
 * yet, which is why the sum is labelled Subtotal.
 */
const price: CartPrice = {
  subtotal: 50_000,
  promotion: null,
  discount: 0,
  deliveryFee: undefined,
  total: 50_000,
  codeEvaluation: null,
  takesCodes: false,
  isCodeMissing: false,
};
/**
 * Only its presence matters here: the drawer then offers payment as the main way to order.
 */
const payment = { label: "", hint: "", onStart: () => {} };

/**
 * These mocks aren't cleared between tests, so the check below that no line was opened relies on
 * no earlier test opening one.
 */
const told = { onOpenLine: vi.fn(), onSetQuantity: vi.fn(), onNotice: vi.fn(), onOrderByWhatsApp: vi.fn() };

async function open(props: Partial<CartDrawerProps> = {}): Promise<string> {
  const texts = { promotionCode: "", shippingNote: "", missingDelivery: "" };
  show(
    <PremiumCartDrawer
      {...{ ...texts, ...told, price, lines: [line], gone: [], delivery: null, themeStyle: {}, paymentHindrance: [] }}
      watermarkSettings={normalizeCatalogWatermark({})}
      restaurantMode={false}
      onApplyCode={() => {}}
      onClose={() => {}}
      {...props}
    />,
  );
  // Waits for the photos, which are looked up on the device.
  await act(async () => {});
  // Turns no-break spaces into ordinary ones, so that the expected texts can be typed plainly.
  return (find("[role=dialog]").textContent ?? "").replaceAll("\u00a0", " ");
}

test.each([
  { name: "only by chat", props: {}, ways: ["Continuar pedido"], note: "pago por WhatsApp." },
  {
    name: "here or by chat",
    props: { payment },
    ways: ["Finalizar compra", "Crear pedido por WhatsApp"],
    note: "antes del pago.",
  },
  {
    name: "in a restaurant",
    props: { payment, restaurantMode: true },
    ways: ["Finalizar pedido", "Crear pedido por WhatsApp"],
    note: "antes del pago.",
  },
])("a buyer orders $name, once there is something in the cart", async ({ props, ways, note }) => {
  expect(await open(props)).toContain(note);
  for (const way of ways) expect(findButton(way).disabled).toBe(false);
  await open({ ...props, lines: [] });
  for (const way of ways) expect(findButton(way).disabled).toBe(true);
});

test("a guest who comes for the food reads nothing of a delivery", async () => {
  // Without payment and with an empty shippingNote, the sentence on the next step is left out, and
  // that sentence is where the word would stand.
  expect(await open({ restaurantMode: true, shippingNote: "" })).not.toContain("domicilio");
});

test("what a discount and a delivery change is in the total", async () => {
  expect(await open()).toMatch(/Subtotal\$ 50.000/);
  const promotion = { name: "Barrio" } as CartPrice["promotion"];
  // 50,000 less 5,000 plus 4,000 is 49,000. The total has to be given, since the drawer shows it
  // without adding up.
  const reduced = { ...price, promotion, discount: 5_000, deliveryFee: 4_000, total: 49_000 };
  expect(await open({ price: reduced })).toMatch(/Barrio-\$ 5.000Domicilio\$ 4.000Total\$ 49.000/);
});

test("a line shows its choice, opens with it, and takes no more than there is", async () => {
  expect(await open()).toContain("M | Estampado, Bolsa");
  click(findButton("Agregar una unidad de Camisa"));
  // From 2 to 3, which is also the whole stock.
  expect(told.onSetQuantity).toHaveBeenCalledWith("camisa", 3);
  // The stepper lies on top of the area that opens the product, so its press must not count as one
  // on the line.
  expect(told.onOpenLine).not.toHaveBeenCalled();
  click(findButton("Camisa"));
  expect(told.onOpenLine).toHaveBeenCalledWith(line);
});
