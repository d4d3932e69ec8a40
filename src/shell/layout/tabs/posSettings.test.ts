/*
 * Checks how a restaurant's record turns into what the register offers: where it serves first,
 * which payment methods it takes and whether it gives discounts. Each case goes through the
 * settings reader and then the point of sale's own service rules, so the two are tested together.
 */
import { expect, test } from "vitest";
import { chooseServiceMode, getPosService } from "../../../pos/sale/posDerived";
import { createPosSaleStore } from "../../../pos/sale/posSaleState";
import { readPosSettings } from "./posSettings";

const ALL = ["Efectivo", "Tarjeta", "Transferencia"];

// The expected methods are in the register's wording and order: "transfer" and " CASH" come out as
// Efectivo, Transferencia, and "cheque" is dropped. An empty record accepts all three and allows
// discounts.
test.each([
  { restaurant: {}, serves: "table", methods: ALL, discounts: true },
  { restaurant: { operatingModel: "quick_service" }, serves: "counter", methods: ALL, discounts: true },
  { restaurant: { capabilities: { tableService: false } }, serves: "counter", methods: ALL, discounts: true },
  {
    restaurant: { capabilities: { tableService: false, counterService: false } },
    serves: "nobody",
    methods: ALL,
    discounts: true,
  },
  {
    restaurant: { paymentSettings: { acceptedMethods: ["transfer", " CASH"], discountsEnabled: false } },
    serves: "table",
    methods: ["Efectivo", "Transferencia"],
    discounts: false,
  },
  {
    restaurant: { paymentSettings: { methods: ["card", "cheque"] } },
    serves: "table",
    methods: ["Tarjeta"],
    discounts: true,
  },
])("a restaurant with $restaurant serves first: $serves", ({ restaurant, serves, methods, discounts }) => {
  const settings = readPosSettings({
    id: "r1",
    businessType: "restaurant",
    restaurant: { enabled: true, ...restaurant },
  });
  const selectedProfile = { id: "ana", storeId: "r1", name: "Ana", role: "master" } as const;
  const service = { ...settings, restaurantMode: true, sellerMode: false, selectedProfile };
  // The mode of a fresh sale is the starting point, so the result shows what the settings alone
  // choose.
  const mode = chooseServiceMode(service, createPosSaleStore().getState().serviceMode);
  // A blocked service counts as nobody, whatever mode was chosen.
  expect(getPosService(service, mode).serviceBlocked ? "nobody" : mode).toBe(serves);
  expect(settings).toMatchObject({ restaurantPaymentMethods: methods, restaurantDiscountsEnabled: discounts });
});
