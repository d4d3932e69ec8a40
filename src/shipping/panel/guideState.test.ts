/*
 * Checks how a guide is recognised from the saved shipment and the latest answer, and what is told
 * when a request for one failed. Both tables pass partial objects and compare with
 * `toMatchObject`, so fields left out of the expectation, such as `isAwaited`, aren't checked.
 */
import { expect, test } from "vitest";
import { getEnvios99GuideFailure, getGuideState } from "./guideState";

/**
 * Wraps shipment fields the way an order stores them; fields passed in override the default
 * provider.
 */
const shipped = (envios99: object) => ({ shipping: { envios99: { provider: "99envios", ...envios99 } } });

test.each([
  ["none, without anything sent", {}, null, { exists: false, reference: "" }],
  ["the order's own", shipped({ guideNumber: "2400" }), { providerRef: "7" }, { exists: true, reference: "2400" }],
  [
    "the one of the latest answer",
    shipped({ status: "quoted" }),
    { providerRef: "7" },
    { exists: true, reference: "7" },
  ],
  ["one whose number hasn't come yet", shipped({ realGuideCreated: true }), null, { exists: true, reference: "" }],
  [
    "none where the carrier answered with zeros",
    shipped({ guideNumber: "0000" }),
    null,
    { exists: false, reference: "" },
  ],
])("finds the guide: %s", (_, order, guideSnapshot, guide) => {
  // With "0000" and no status, neither a usable number nor a flag remains, so `exists` is false.
  expect(getGuideState({ order, quoteSnapshot: null, guideSnapshot })).toMatchObject(guide);
});

const advice = "Antes de reintentar, verifica que esta guia no exista en el portal de 99Envios.";

test.each([
  ["nothing went wrong", { status: "quoted" }, null],
  [
    "the carrier refused it",
    {
      status: "Failed",
      lastErrorSanitized: { status: 422, code: "phone", message: "Teléfono", hint: "", canRetry: false },
    },
    { status: "422", code: "phone", message: "Teléfono", hint: advice, canRetry: false },
  ],
  [
    "nobody knows why",
    { status: "failed", statusLabel: "Guia rechazada" },
    { status: "", code: "", message: "Guia rechazada", hint: advice, canRetry: true },
  ],
])("tells of a guide that is missing because %s", (_, shipment, failure) => {
  // The numeric status 422 is expected back as the text "422".
  const told = getEnvios99GuideFailure(shipment);
  if (failure) expect(told).toMatchObject(failure);
  else expect(told).toBeNull();
});
