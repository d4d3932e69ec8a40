/*
 * Puts the discount button and the payment field on one page with a shared sale, and works them
 * through events as a person would. It follows one path: from the open payment menu to the
 * discounts, a refused percentage, then an accepted one.
 */
import { act } from "react";
import { expect, test } from "vitest";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { PaymentField } from "../../payment/PaymentField";
import { createPosSaleStore } from "../../sale/posSaleState";
import { PosSaleProvider } from "../../state/PosSaleProvider";
import { createTestShell } from "../../testing/posShell";
import { DiscountButton } from "./DiscountButton";

const show = prepareTestPage();

test("one press leads from the menu of payments to that of discounts, where what is too much stays to be corrected", () => {
  const sale = createPosSaleStore({ cart: [{ id: "soap", name: "Jabón", price: 1_000, cost: 0, quantity: 1 }] });
  const notices: string[] = [];
  const shell = createTestShell({ actions: { showNotification: (text) => notices.push(text) } });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <DiscountButton />
      <PaymentField />
    </PosSaleProvider>,
  );
  // A real press sends pointerdown before click. With click alone, whatever listens for the first
  // event would never hear of it.
  const press = (button: HTMLElement) => {
    act(() => void button.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true, cancelable: true })));
    click(button);
  };
  press(findButton("PagoEfectivo"));
  press(findButton("Descuento"));
  const menus = [...document.querySelectorAll('[role="menu"]')];
  expect(menus.map(({ ariaLabel }) => ariaLabel)).toEqual(["Porcentaje de descuento"]);

  const typePercent = (text: string) => {
    // Looked up anew for each entry. setRangeText goes past the value setter that React watches,
    // so the input event after it counts as a change.
    const field = find<HTMLInputElement>("[aria-label='Porcentaje manual']");
    act(() => {
      field.setRangeText(text, 0, field.value.length, "end");
      field.dispatchEvent(new InputEvent("input", { bubbles: true, inputType: "insertText" }));
    });
    click(findButton("Aplicar"));
  };
  // 30 is above the maximum of 20, so the field refuses it by itself and the menu stays open for
  // the next entry.
  typePercent("30");
  expect(notices).toEqual(["El descuento máximo configurado para el carrito es 20%."]);
  // The comma is read as a decimal sign, and 4.5 is still within the 5 % that a sale without a
  // known customer may get.
  typePercent("4,5");
  expect(sale.getState().discountPercent).toBe(4.5);
  expect(document.querySelector('[role="menu"]')).toBeNull();
});
