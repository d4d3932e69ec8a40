/*
 * Walks through the payment dialog as a user would, and checks both the refusal to drop the last
 * method and what ends up in the form.
 */
import { expect, test, vi } from "vitest";
import { prepareSettingsPage } from "../admin/settings/testing/settingsPage";
import { click, findButton } from "../ui/controls/testing/testPage";
import { RestaurantCounterSettings } from "./RestaurantCounterSettings";

const page = prepareSettingsPage(RestaurantCounterSettings);
const showNotification = vi.fn();

test("a restaurant keeps one way to be paid, and what else it has stored", () => {
  page.open({ restaurant: { enabled: true, diningRooms: ["Patio"] } }, { showNotification });
  const card = document.querySelector<HTMLElement>("[data-quorvi-restaurant-payment-settings]");
  expect(card?.textContent).toContain("Efectivo · Tarjeta · Transferencia");
  if (card) click(card);
  // Matches the start of the label, so "Tarjeta" finds the method's switch and not the one for the
  // surcharge, which only ends in that word.
  const press = (method: string) => {
    const label = [...document.querySelectorAll("label")].find(({ textContent }) => textContent?.startsWith(method));
    if (label) click(label);
  };
  // The first two presses leave only card, and the third is refused. Pressing cash afterwards
  // appends it, hence the order card, cash below.
  for (const method of ["Efectivo", "Transferencia", "Tarjeta"]) press(method);
  expect(showNotification).toHaveBeenCalledWith("El restaurante debe conservar al menos un medio de pago.", "error");
  press("Efectivo");
  expect(page.form.restaurant).toEqual({
    enabled: true,
    diningRooms: ["Patio"],
    paymentSettings: { acceptedMethods: ["card", "cash"] },
  });
  press("Recargo para pagos con tarjeta");
  expect(page.form.cardSurchargeEnabled).toBe(true);
  click(findButton("Cerrar"));
});
