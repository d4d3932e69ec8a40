import { expect, test } from "vitest";
import { keepOfferedMethod, listPaymentMethods } from "./paymentMethods";

const shop = { restaurantMode: false, restaurantPaymentMethods: [], fiadosEnabled: false };
const restaurant = (...accepted: string[]) => ({ ...shop, restaurantMode: true, restaurantPaymentMethods: accepted });

test.each([
  { settings: shop, offers: "Efectivo, Tarjeta, Transferencia, Mixto, Contra entrega" },
  {
    settings: { ...shop, fiadosEnabled: true },
    offers: "Efectivo, Tarjeta, Transferencia, Mixto, Contra entrega, Fiado",
  },
  { settings: restaurant("Efectivo", "Tarjeta", "Transferencia"), offers: "Efectivo, Tarjeta, Transferencia, Mixto" },
  { settings: restaurant("Transferencia", "Tarjeta"), offers: "Tarjeta, Transferencia, Mixto" },
  { settings: restaurant("Efectivo"), offers: "Efectivo" },
])("$settings offers $offers", ({ settings, offers }) => {
  expect(listPaymentMethods(settings).join(", ")).toBe(offers);
});

test.each([
  { method: "Contra entrega", settings: restaurant("Efectivo", "Tarjeta"), kept: "Contra entrega" },
  { method: "Fiado", settings: restaurant("Efectivo", "Tarjeta"), kept: "Efectivo" },
  { method: "Efectivo", settings: restaurant("Transferencia", "Tarjeta"), kept: "Tarjeta" },
  { method: "Mixto", settings: restaurant("Transferencia", "Tarjeta"), kept: "Mixto" },
])(
  "$method becomes $kept in a restaurant that takes $settings.restaurantPaymentMethods",
  ({ method, settings, kept }) => {
    expect(keepOfferedMethod(method, settings)).toBe(kept);
  },
);
