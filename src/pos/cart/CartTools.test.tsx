import { expect, test } from "vitest";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { CartTools } from "./CartTools";

const show = prepareTestPage();
const soap = { id: "soap", name: "Jabón", price: 3_000, cost: 0, quantity: 1 };

test("a cart that was found again says so beside the bin, until it is emptied", () => {
  show(
    <PosSaleProvider sale={createPosSaleStore({ cart: [soap], isDraftRestored: true })} shell={createTestShell()}>
      <CartTools />
    </PosSaleProvider>,
  );
  const bin = findButton("Limpiar");
  expect(bin.previousElementSibling?.textContent).toBe("Venta anterior");
  click(bin);
  expect(document.body.textContent).not.toContain("Venta anterior");
});
