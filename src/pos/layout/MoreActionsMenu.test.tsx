/*
 * Runs the menu together with the sale's dialogs on one store, because a switch in the menu can
 * open a dialog elsewhere. The test flips a plain switch, then the note switch on and off, and
 * follows the store, the notices and whether the menu is still there.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { SaleDialogs } from "../SaleDialogs";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { MoreActionsMenu } from "./MoreActionsMenu";
import { useMoreActions } from "./useMoreActions";

const show = prepareTestPage();
const showNotification = vi.fn();
// Any media query asked during the test gets the answer that it doesn't match.
beforeEach(() => void vi.stubGlobal("matchMedia", () => ({ matches: false })));

const Menu = () => <MoreActionsMenu {...useMoreActions()} />;

/**
 * A label's text also contains the description, so only its beginning is compared.
 */
function findSwitch(label: string): HTMLElement {
  const found = [...document.querySelectorAll("label")].find(({ textContent }) => textContent?.startsWith(label));
  if (!found) throw new Error(`Nothing can be switched that is called ${label}`);
  return found;
}

test("the menu makes room for what a switch asks, and stays for the others", () => {
  const sale = createPosSaleStore();
  show(
    <PosSaleProvider sale={sale} shell={createTestShell({ actions: { showNotification } })}>
      <Menu />
      <SaleDialogs />
    </PosSaleProvider>,
  );
  click(findButton("Mas acciones de venta"));
  click(findSwitch("Pedido con envío gratis"));
  expect(sale.getState().cartFreeShippingEnabled).toBe(true);

  // The menu isn't opened again before this click: the switch is found only because the previous
  // one left the menu open.
  click(findSwitch("Añadir nota"));
  expect(document.querySelector("fieldset")).toBe(null);
  // Twelve characters repeated 50 times make 600, so the saved note must be cut at 500.
  insert(find<HTMLTextAreaElement>("textarea"), "Sin azúcar. ".repeat(50));
  click(findButton("Guardar"));
  expect(showNotification).toHaveBeenLastCalledWith("Nota agregada al pedido.");
  expect(sale.getState()).toMatchObject({ dialog: null, orderNote: "Sin azúcar. ".repeat(50).slice(0, 500) });

  click(findButton("Mas acciones de venta"));
  click(findSwitch("Añadir nota (activa)(Sin azúcar."));
  expect(showNotification).toHaveBeenLastCalledWith("Nota del pedido eliminada.");
  expect(sale.getState().orderNote).toBe("");
});
