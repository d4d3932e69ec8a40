/*
 * Checks the text shown when a request for a guide got no confirmation, and that a new quote keeps
 * the carrier that was asked. A status of 500 or more, or a message that speaks of a server error,
 * leads to the text with the carrier; otherwise the hint or a default is shown.
 */
import { expect, test } from "vitest";
import { describeProviderCheck, keepProviderCheck } from "./providerCheck";

test.each([
  { shipment: { errorHint: "Revisa la guía 12." }, says: /^Revisa la guía 12\.$/ },
  { shipment: {}, says: /^99Envíos no confirmó el resultado/ },
  {
    shipment: { providerStatus: 503, carrierName: "TCC", errorHint: "x" },
    says: /^99Envíos recibió la solicitud para TCC, pero/,
  },
  {
    shipment: { lastErrorSanitized: { message: "Server Error" } },
    says: /^99Envíos recibió la solicitud, pero su API/,
  },
])("a request that nobody confirmed says what to look for: $says", ({ shipment, says }) => {
  expect(describeProviderCheck(shipment)).toMatch(says);
});

test("after a quote of another carrier, the guide is looked for with the one that was asked", () => {
  const asked = { requiresProviderCheck: true, providerStatus: 500, generationAttempt: 1, carrierName: "TCC" };
  const requote = (shipment: object, carrierName: string) =>
    keepProviderCheck(
      { provider: "99envios", carrierName },
      { shipping: { envios99: { provider: "99envios", ...shipment } } },
    );
  // The first new quote stores TCC with attempt 1. The second finds the attempt still at 1 and
  // keeps TCC, although the shipment's carrierName is Envia by then.
  const requoted = requote(requote(asked, "Envia"), "Coordinadora");
  expect(describeProviderCheck(requoted)).toContain("para TCC,");
  // The second request went to the carrier of the latest quote.
  expect(describeProviderCheck({ ...requoted, generationAttempt: 2 })).toContain("para Coordinadora,");
});
