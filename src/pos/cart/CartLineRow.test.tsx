import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import { find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { CartList } from "./CartList";
import type { CartLine } from "./cartLine";

const show = prepareTestPage();
beforeEach(() => void Object.assign(Element.prototype, { scrollIntoView() {} }));

function showCart(line: Partial<CartLine>): void {
  const sale = createPosSaleStore({
    cart: [{ id: "soap", name: "Jabón", price: 3_000, cost: 0, quantity: 1, ...line }],
  });
  show(
    <PosSaleProvider sale={sale} shell={createTestShell()}>
      <CartList />
    </PosSaleProvider>,
  );
}

test.each<{ what: string; line: Partial<CartLine>; says: string }>([
  { what: "a product", line: { stock: 3 }, says: "Disponible: 3" },
  { what: "a charge typed by hand", line: { stock: 999_999, manual: true }, says: "" },
])("whoever changes the units of $what reads «$says»", ({ line, says }) => {
  showCart(line);
  act(() => find("[aria-label='Cantidad de Jabón']").focus());
  expect(document.body.textContent?.match(/Disponible: \d+/)?.[0] ?? "").toBe(says);
});

test("an extra is shown at the price that is charged, also one that was saved without any", () => {
  showCart({ addonsSelected: [{ id: "wrap", name: "Empaque", price: 0, capital: 500, profit: 1_000 }] });
  expect(document.body.textContent).toContain("Empaque +$\u00a01.500");
});
