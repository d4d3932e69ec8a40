/*
 * Taps a real product card, wired to the real cart actions and product list, to check the limit on
 * units while a sale is being changed. The store has none left, so whatever gets into the cart
 * must come from the units of the edited sale.
 */
import { act } from "react";
import { expect, test } from "vitest";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { useCartActions } from "../cart/useCartActions";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { PanelCard } from "./productCards";
import { useProductList } from "./useProductList";

const show = prepareTestPage();

function Cards() {
  const { addProduct } = useCartActions();
  const { products } = useProductList();
  return products.map((product) => (
    <PanelCard
      key={product.id}
      product={product}
      tabIndex={0}
      onAdd={addProduct}
      onShowDetails={() => {}}
      onShowCodes={() => {}}
    />
  ));
}

test("whoever changes a sale of the last units can put them back into it from their card, and no more", () => {
  const sale = createPosSaleStore();
  // With a stock of 0, the first tap must leave the cart empty. This shows that the units added
  // later are due to the edited sale.
  const rice = { id: "rice", name: "Arroz", price: 2_600, stock: 0 };
  show(
    <PosSaleProvider sale={sale} shell={createTestShell({ data: { activeInventory: [rice] } })}>
      <Cards />
    </PosSaleProvider>,
  );
  const tap = () => click(findButton("Agregar Arroz al carrito"));
  tap();
  expect(sale.getState().cart).toEqual([]);
  const items = [{ productId: "rice", quantity: 2 }];
  // Only the fields that matter here are given, hence the cast. `act` lets the card render with
  // its new availability before the next tap.
  act(() => sale.setState({ editingLayaway: { transactionKind: "sale", id: "s1", items } as never }));
  // Three taps for two units: the third must change nothing, so the cart ends with 2.
  for (let count = 1; count <= 3; count++) tap();
  expect(sale.getState().cart).toMatchObject([{ id: "rice", quantity: 2 }]);
});
