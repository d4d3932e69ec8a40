/*
 * Checks the pure rules behind the payment settings: reading a typed percentage, ordering
 * carriers, renewing the agreement to a surcharge and comparing settings.
 */
import { expect, test } from "vitest";
import {
  defaultCatalogPaymentSettings,
  haveSameSettings,
  setCarrierPriority,
  stampSurchargeAcknowledgements,
  switchSurcharge,
  toBasisPoints,
} from "./checkoutSettings";

// 96 percent is capped at 9,500 basis points. "2." is what the field holds halfway through typing
// a decimal, and must already count as 2.
test.each([
  { typed: "96", basisPoints: 9_500 },
  { typed: "2.55", basisPoints: 255 },
  { typed: "2.", basisPoints: 200 },
  { typed: "", basisPoints: 0 },
])("$typed % are $basisPoints basis points", ({ typed, basisPoints }) => {
  expect(toBasisPoints(typed)).toBe(basisPoints);
});

// Emptying slot 1 also clears slot 2, so no gap is left. Moving Coordinadora to slot 0 replaces
// TCC and clears slot 1; the two aren't swapped.
test.each([
  { from: ["TCC", "Coordinadora", "Envia"], slot: 1, carrier: "", to: ["TCC", "", ""] },
  { from: [], slot: 0, carrier: "Servientrega", to: ["Servientrega", "", ""] },
  { from: ["TCC", "Coordinadora", ""], slot: 0, carrier: "Coordinadora", to: ["Coordinadora", "", ""] },
])("$carrier in slot $slot of $from", ({ from, slot, carrier, to }) => {
  expect(setCarrierPriority(from, slot, carrier)).toEqual(to);
});

test("a surcharge is agreed to anew each time, and stamped only while it is on", () => {
  const agreed = { enabled: true, acknowledgementAccepted: true, basisPoints: 250 };
  const off = switchSurcharge(agreed, false);
  expect(off).toEqual({ enabled: false, basisPoints: 250 });
  expect(switchSurcharge(off, true)).toEqual({ enabled: true, acknowledgementAccepted: false, basisPoints: 250 });
  const settings = { ...defaultCatalogPaymentSettings, adjustments: { wompi: agreed, epayco: off } };
  expect(stampSurchargeAcknowledgements(settings, "v2", "now").adjustments).toEqual({
    mercadopago: {},
    bold: {},
    epayco: off,
    wompi: { ...agreed, acknowledgementVersion: "v2", acknowledgedAt: "now" },
  });
  // Leaves { enabled: false } for Wompi. Falsy values are ignored in the comparison, so this
  // equals having no entry.
  const touched = {
    ...defaultCatalogPaymentSettings,
    adjustments: { wompi: switchSurcharge({ enabled: true }, false) },
  };
  expect(haveSameSettings(touched, defaultCatalogPaymentSettings)).toBe(true);
});
