import { expect, test } from "vitest";
import { getEnvios99GuideNumber, hasEnvios99GuideCreated, hasRealEnvios99Guide } from "./envios99Guide";

const quoted = { provider: "99envios", quoteId: "q1" };

test.each([
  { what: "only a quote", shipping: { envios99: quoted }, hasGuide: false },
  { what: "a guide's number", shipping: { envios99: { ...quoted, guideNumber: 123 } }, hasGuide: true },
  {
    what: "zeros for a number",
    shipping: { envios99: { ...quoted, guia: "000" }, realGuideCreated: true },
    hasGuide: false,
  },
  {
    what: "a guide that was got elsewhere after zeros",
    shipping: { envios99: { ...quoted, guia: "000", manualExternalGuide: true } },
    hasGuide: true,
  },
  { what: "a label", shipping: { envios99: { ...quoted, status: " Label_Ready " } }, hasGuide: true },
  { what: "a guide to cancel by hand", shipping: { cancelManualRequired: true }, hasGuide: true },
  { what: "another carrier's guide", shipping: { provider: "Coordinadora", guideNumber: "123" }, hasGuide: false },
])("an order with $what", ({ shipping, hasGuide }) => {
  expect(hasEnvios99GuideCreated({ shipping })).toBe(hasGuide);
});

const guided = { ...quoted, guideNumber: "000", carrierGuideNumber: " 77 " };

test.each([
  { what: "made by the carrier", order: { shipping: { envios99: guided } }, isReal: true },
  { what: "made for trial", order: { shipping: { envios99: { ...guided, mode: "mock" } } }, isReal: false },
  { what: "asked for", order: { shipping: { envios99: { ...guided, generationStatus: "queued" } } }, isReal: false },
  { what: "got elsewhere", order: { shipping: { envios99: guided, manualExternalGuide: true } }, isReal: false },
])("a guide $what is real: $isReal", ({ order, isReal }) => {
  expect(hasRealEnvios99Guide(order)).toBe(isReal);
  expect(getEnvios99GuideNumber(order)).toBe("77");
});
