import { expect, test } from "vitest";
import { describeProviderCheck } from "./providerCheck";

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
