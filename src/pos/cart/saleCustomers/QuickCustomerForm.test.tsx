import { act } from "react";
import { expect, test } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../../sale/posSaleState";
import { PosSaleProvider } from "../../state/PosSaleProvider";
import { createTestShell } from "../../testing/posShell";
import { CartPanel } from "../CartPanel";

const show = prepareTestPage();

test("a form that was closed is empty for the next customer", () => {
  const sale = createPosSaleStore({ quickCustomerOpen: true });
  show(
    <PosSaleProvider sale={sale} shell={createTestShell()}>
      <CartPanel />
    </PosSaleProvider>,
  );
  insert(find<HTMLInputElement>('[aria-label="Nombre completo"]'), "pedro");
  click(findButton("Cancelar"));
  act(() => findButton("Nuevo cliente").click());
  expect(find<HTMLInputElement>('[aria-label="Nombre completo"]').value).toBe("");
});

test("the customer that the sale has is corrected from there too", () => {
  const sale = createPosSaleStore({ quickCustomerOpen: true, selectedCustomer: { id: "marta", name: "Marta" } });
  show(
    <PosSaleProvider sale={sale} shell={createTestShell()}>
      <CartPanel />
    </PosSaleProvider>,
  );
  click(findButton("Editar"));
  expect(sale.getState()).toMatchObject({ dialog: "client-edit", quickCustomerOpen: true });
});
