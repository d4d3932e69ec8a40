/*
 * Draws the shipping field and the cost line over one sale store, then presses and types as a
 * cashier would. Values go from the controls into the store, and the test also changes the store
 * directly to see the controls follow.
 */
import { act } from "react";
import { expect, test } from "vitest";
import { click, find, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { ShippingCostLine, ShippingField } from "./ShippingField";

const show = prepareTestPage();

test("a sale is sent for what is typed, and one that is paid on delivery is always sent", () => {
  const soap = { id: "soap", name: "Jabón", price: 30_000, cost: 0, quantity: 1 };
  const sale = createPosSaleStore({ cart: [soap] });
  show(
    <PosSaleProvider sale={sale} shell={createTestShell()}>
      <ShippingField />
      <ShippingCostLine />
    </PosSaleProvider>,
  );
  const box = find('[type="checkbox"]');
  click(box);
  const field = find<HTMLInputElement>('[placeholder="valor envío"]');
  expect(document.activeElement).toBe(field);
  insert(field, "10000");
  // The field shows the grouped amount, while the store keeps the bare digits, as the check on the
  // state further down proves.
  expect(field.value).toBe("10.000");

  // The carrier asks 12,500 and the customer pays 10,000, so the line shows a subsidy of 2,500.
  act(() => sale.setState({ shippingQuoteSnapshot: { estimatedPrice: 12_500 }, paymentMethod: "Contra entrega" }));
  expect(document.body.textContent).toContain(
    "Costo real transportadora: $\u00a012.500Subsidio logístico: -$\u00a02.500",
  );
  click(box);
  expect(sale.getState()).toMatchObject({ hasShipping: true, shippingAmount: "10000" });

  act(() => sale.setState({ paymentMethod: "Efectivo" }));
  click(box);
  expect(sale.getState()).toMatchObject({ hasShipping: false, shippingAmount: "", shippingQuoteSnapshot: null });
});
