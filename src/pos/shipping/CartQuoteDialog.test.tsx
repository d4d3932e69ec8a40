import { act } from "react";
import { expect, test } from "vitest";
import { waitTwoFrames } from "../../core/runtime/busyIndicator";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import CartQuoteDialog from "./CartQuoteDialog";

const show = prepareTestPage();

test.each([
  { isFree: false, says: "Sumar valor de envío" },
  { isFree: true, says: "Envío gratis para el cliente" },
])("nobody is told to collect a shipping that is free: $isFree", async ({ isFree, says }) => {
  const cart = [{ id: "blender", name: "Licuadora", price: 95_000, cost: 0, quantity: 1 }];
  const sale = createPosSaleStore({ cart, cartFreeShippingEnabled: isFree, dialog: "shipping-quote" });
  await act(async () =>
    show(
      <PosSaleProvider sale={sale} shell={createTestShell({ settings: { envios99Enabled: true } })}>
        <CartQuoteDialog />
      </PosSaleProvider>,
    ),
  );
  await act(waitTwoFrames);
  expect(document.body.textContent).toContain(says);
  expect(document.body.textContent?.includes("Aviso contra entrega")).toBe(!isFree);
});

test.each([
  { who: "an administrator", edit: () => {}, button: "Completar", says: "Quorvi necesita el origen guardado" },
  { who: "a cashier", edit: undefined, says: "Solicita a un administrador completar la Direccion de Bodega." },
])("without the warehouse's address, $who reads what to do about it", async ({ edit, button, says }) => {
  const sale = createPosSaleStore({ cartFreeShippingEnabled: true, dialog: "shipping-quote" });
  const shell = createTestShell({ settings: { envios99Enabled: true }, actions: { onEditShippingOrigin: edit } });
  await act(async () =>
    show(
      <PosSaleProvider sale={sale} shell={shell}>
        <CartQuoteDialog />
      </PosSaleProvider>,
    ),
  );
  await act(waitTwoFrames);
  expect(document.body.textContent).toContain(says);
  const buttons = [...document.querySelectorAll("button")].map(({ textContent }) => textContent);
  expect(buttons.filter((text) => text === "Completar")).toEqual(button ? [button] : []);
  expect(document.body.textContent).not.toContain("Direccion completa bodega");
});
