import { act } from "react";
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { switchCurrency } from "../../core/rules/money";
import { EUROS } from "../../core/rules/testing/currencies";
import type { CartLine } from "../../sales/records/cartLine";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { CartList } from "./CartList";

const show = prepareTestPage();
beforeEach(() => void Object.assign(Element.prototype, { scrollIntoView() {} }));

function showCart(line: Partial<CartLine>, shell = createTestShell()) {
  const sale = createPosSaleStore({
    cart: [{ id: "soap", name: "Jabón", price: 3_000, cost: 0, quantity: 1, ...line }],
  });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <CartList />
    </PosSaleProvider>,
  );
  return { sale };
}

test.each<{ what: string; line: Partial<CartLine>; says: string }>([
  { what: "a product", line: { stock: 3 }, says: "Disponible: 3" },
  { what: "a charge typed by hand", line: { stock: 999_999, manual: true }, says: "" },
])("whoever changes the units of $what reads «$says»", ({ line, says }) => {
  showCart(line);
  act(() => find("[aria-label='Cantidad de Jabón']").focus());
  expect(document.body.textContent?.match(/Disponible: \d+/)?.[0] ?? "").toBe(says);
});

test("an extra is shown and read out at the price that is charged, also one that was saved without any", () => {
  showCart({ addonsSelected: [{ id: "wrap", name: "Empaque", price: 0, capital: 500, profit: 1_000 }] });
  expect(document.body.textContent).toContain("Empaque +$\u00a01.500");
  const name = find("[aria-label^='Opciones de Jabón']").getAttribute("aria-label");
  expect(name).toMatch(/^Opciones de Jabón: \$\s[\d.]+ x \d+, Empaque \+\$\s1\.500$/);
});

test.each<{ what: string; line: Partial<CartLine>; says: string }>([
  { what: "three for ten euros", line: { price: 10 / 3, quantity: 3 }, says: "€\u00a03,33 x 3" },
  {
    what: "grams that a buyer has ordered",
    line: { price: 0.0125, quantity: 250, orderedUnit: "g" },
    says: "€\u00a00,0125 x 250 g",
  },
])("the cart says what one of $what costs", ({ line, says }) => {
  switchCurrency(EUROS);
  onTestFinished(() => switchCurrency(undefined));
  showCart(line);
  expect(document.body.textContent).toContain(says);
});

test("who agrees on another price for a weighing reads what it weighs", () => {
  showCart({ price: 10_020, weightPricingEnabled: true, weightPricingUnit: "lb500", weightQuantity: 0.835 });
  click(find("[aria-label^='Opciones de Jabón']"));
  click(findButton("Cambiar precio de venta"));
  expect(find("[role=dialog]").textContent).toContain("Precio original de esta línea: $\u00a010.020 (0,835 lb).");
});

test("the weight of a buyer's order is typed in the scale's window, and its row has no units to count", () => {
  const { sale } = showCart({ price: 20_000, quantity: 2, orderedUnit: "kg" });
  expect(document.querySelector("[aria-label='Cantidad de Jabón']")).toBeNull();
  click(findButton("Editar peso de Jabón"));
  const product = { weightUnitPrice: 20_000, weightPricingUnit: "kg" };
  expect(sale.getState().prompt).toMatchObject({ kind: "weight", cartKey: "soap", weightInput: "2", product });
});

test("whoever still has a dish in the cart that the kitchen ran out of reads it there", () => {
  const menu = { restaurant: { productGastronomyProfiles: [{ productId: "soap", manualSoldOut: true }] }, hour: "" };
  const activeInventory = [{ id: "soap", name: "Ajiaco", price: 3_000 }];
  showCart({}, createTestShell({ data: { activeInventory }, settings: { restaurantMode: true, menu } }));
  expect(document.body.textContent).toContain("Agotado en cocina");
});

test("a row that is pushed to the left shows its delete button, until any row is tapped", () => {
  Object.assign(Element.prototype, { setPointerCapture() {} });
  showCart({});
  const row = find("[aria-label^='Opciones de Jabón']");
  const isShown = () => !find("[data-quorvi-pos-cart-delete]").classList.contains("invisible");
  const pull = (...path: [x: number, y: number][]) =>
    act(() => {
      const [start = [0, 0]] = path;
      const send = (type: string, [clientX, clientY]: [number, number]) =>
        row.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX, clientY }));
      send("pointerdown", start);
      for (const place of path) send("pointermove", place);
      send("pointerup", path.at(-1) ?? start);
    });
  pull([200, 0], [190, 30]);
  expect(isShown()).toBe(false);
  pull([200, 0], [180, 2], [160, 5]);
  expect(isShown()).toBe(true);
  pull([200, 0], [195, 0]);
  expect(isShown()).toBe(false);
});

test("the plus beside units of one code goes on with the others on the shelf", () => {
  const soap = { id: "soap", name: "Jabón", price: 3_000, stock: 4, barcodes: [{ code: "J-1", quantity: 1 }] };
  const shell = createTestShell({ data: { activeInventory: [soap] } });
  const { sale } = showCart({ barcodeCode: "J-1", stock: 1 }, shell);
  click(findButton("Agregar una unidad de Jabón"));
  expect(sale.getState().cart).toMatchObject([
    { barcodeCode: "J-1", quantity: 1 },
    { barcodeCode: "", quantity: 1 },
  ]);
});
