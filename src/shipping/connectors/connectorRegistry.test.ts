/*
 * Checks which connectors a store is shown, and how a loose description becomes a complete one.
 * The first test runs against the real registry, so a connector added there, or moved, can change
 * the expected ids. The other one feeds the normalizing functions directly with values of the
 * wrong type, range or spelling.
 */
import { expect, test } from "vitest";
import { normalizeCarrierDescriptor, normalizeCountryCode } from "./carrierDescriptor";
import { listShippingConnectors } from "./connectorRegistry";

// The ids are compared in the registry's order. A flag that is present must be exactly `true`:
// "yes" leaves envia hidden, and `null` hides even the certified connector, which is shown when
// its flag is absent.
test.each([
  { countryCode: "CO", flags: {}, shown: ["99envios", "quorvi-certified"] },
  { countryCode: "co", flags: { shippingEnvia: true }, shown: ["99envios", "envia", "quorvi-certified"] },
  { countryCode: "CO", flags: { shipping99Envios: false, shippingEnvia: "yes" }, shown: ["quorvi-certified"] },
  { countryCode: "US", flags: undefined, shown: ["shippo", "easypost", "quorvi-certified"] },
  { countryCode: "DE", flags: { shippingCertifiedConnectors: null }, shown: ["sendcloud"] },
])("a store in $countryCode with $flags sees $shown", ({ countryCode, flags, shown }) => {
  expect(listShippingConnectors({ countryCode, flags }).map(({ id }) => id)).toEqual(shown);
});

test("whatever a server says of a connector is made whole", () => {
  const given = {
    id: " mi conector/1 ",
    name: "Mi\nconector",
    level: 7,
    category: "other",
    status: "soon",
    authType: "none",
    countries: ["co", "CO", "1A"],
    capabilities: { quotes: true, labels: "yes", TRACKING: true, magic: true },
    websiteUrl: "http://example.com",
    documentationUrl: "HTTPS://example.com/docs",
    requiresFeatureFlag: "true",
  };
  // Level 7 is cut to 3, "co" and "CO" become one entry, and "1A" turns into "XX". Of the
  // capabilities, "yes" isn't `true` and "magic" isn't known, so both are dropped.
  expect(normalizeCarrierDescriptor(given)).toMatchObject({
    id: "mi-conector-1",
    displayName: "Mi conector",
    level: 3,
    category: "certified",
    status: "planned",
    authType: "api_key",
    countries: ["CO", "XX"],
    capabilities: ["quotes", "tracking"],
    websiteUrl: "",
    documentationUrl: "HTTPS://example.com/docs",
    requiresFeatureFlag: false,
  });
  expect(normalizeCarrierDescriptor(null)).toMatchObject({ level: 2, countries: ["XX"], apiVersion: "1" });
  // "Colombia" gives "CO" because the text is cut to two characters before it is checked.
  expect(["co", "", "1A", "Colombia"].map((code) => normalizeCountryCode(code))).toEqual(["CO", "XX", "XX", "CO"]);
});
