import { useState } from "react";
import { expect, test, vi } from "vitest";
import { readStoreSettings } from "../admin/settings/storeSettingsForm";
import { click, findButton, prepareTestPage } from "../ui/controls/testing/testPage";
import { RestaurantCounterSettings } from "./RestaurantCounterSettings";

const show = prepareTestPage();
const device = { primaryColor: "#0f766e", darkModeEnabled: false, textScale: 1 };
const showNotification = vi.fn();
const store = { id: "s1", restaurant: { enabled: true, diningRooms: ["Patio"] } };
let values = readStoreSettings(store, device);

function Settings() {
  const [form, setForm] = useState(values);
  values = form;
  const change = (patch: object) => setForm({ ...form, ...patch });
  return <RestaurantCounterSettings values={form} change={change} showNotification={showNotification} />;
}

test("a restaurant keeps one way to be paid, and what else it has stored", () => {
  show(<Settings />);
  const card = document.querySelector<HTMLElement>("[data-quorvi-restaurant-payment-settings]");
  expect(card?.textContent).toContain("Efectivo · Tarjeta · Transferencia");
  if (card) click(card);
  const press = (method: string) => {
    const label = [...document.querySelectorAll("label")].find(({ textContent }) => textContent?.startsWith(method));
    if (label) click(label);
  };
  for (const method of ["Efectivo", "Transferencia", "Tarjeta"]) press(method);
  expect(showNotification).toHaveBeenCalledWith("El restaurante debe conservar al menos un medio de pago.", "error");
  press("Efectivo");
  expect(values.restaurant).toEqual({
    enabled: true,
    diningRooms: ["Patio"],
    paymentSettings: { acceptedMethods: ["card", "cash"] },
  });
  press("Recargo para pagos con tarjeta");
  expect(values.cardSurchargeEnabled).toBe(true);
  click(findButton("Cerrar"));
});
