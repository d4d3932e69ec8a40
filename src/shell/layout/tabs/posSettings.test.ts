import { expect, test } from "vitest";
import { chooseServiceMode, getPosService } from "../../../pos/sale/posDerived";
import { createPosSaleStore } from "../../../pos/sale/posSaleState";
import { readPosSettings } from "./posSettings";

const ALL = ["Efectivo", "Tarjeta", "Transferencia"];

test.each([
  { restaurant: {}, isOpen: true, methods: ALL, discounts: true },
  { restaurant: { operatingModel: "cafe_bakery" }, isOpen: true, methods: ALL, discounts: true },
  { restaurant: { capabilities: { tableService: false } }, isOpen: false, methods: ALL, discounts: true },
  {
    restaurant: { paymentSettings: { acceptedMethods: ["transfer", " CASH"], discountsEnabled: false } },
    isOpen: true,
    methods: ["Efectivo", "Transferencia"],
    discounts: false,
  },
  {
    restaurant: { paymentSettings: { methods: ["card", "cheque"] } },
    isOpen: true,
    methods: ["Tarjeta"],
    discounts: true,
  },
])("a restaurant with $restaurant sells at its counter: $isOpen", ({ restaurant, isOpen, methods, discounts }) => {
  const settings = readPosSettings({
    id: "r1",
    businessType: "restaurant",
    restaurant: { enabled: true, ...restaurant },
  });
  const service = { ...settings, restaurantMode: true, sellerMode: false, selectedProfile: null };
  const mode = chooseServiceMode(service, createPosSaleStore().getState().serviceMode);
  expect(getPosService(service, mode).counterSaleAllowed).toBe(isOpen);
  expect(settings).toMatchObject({ restaurantPaymentMethods: methods, restaurantDiscountsEnabled: discounts });
});
