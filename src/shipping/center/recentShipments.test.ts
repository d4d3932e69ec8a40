/*
 * Checks which orders count as recent shipments, how they are searched and worded, how failure
 * messages are cleaned, and which tone a card gets. The functions are called directly with small
 * made-up records, without rendering a screen.
 */
import { expect, test } from "vitest";
import { findShipments, listRecentShipments } from "./recentShipments";
import { cleanShippingErrorMessage, getShippingProviderCardTone } from "./shippingTexts";

test("the hundred newest orders that a carrier knows, whichever date they have", () => {
  // Day 0 is the last day of December, and numbers above 31 roll over into later months. The 150
  // indexes thus give 150 rising dates, whose ISO texts sort in the order of time.
  const day = (number: number) => new Date(Date.UTC(2026, 0, number)).toISOString();
  const shipped = Array.from({ length: 150 }, (_, index) => ({
    id: `order-${index}`,
    shipping: { shipmentId: `s${index}`, guideNumber: `G-${index}` },
    ...(index % 2 ? { createdAt: day(index) } : { date: day(index) }),
  }));
  // The first has a shipment but no date, so it sorts behind all dated ones. The second has a
  // guide number but no `shipmentId`, and is left out.
  const others = [
    { id: "undated", shipping: { shipmentId: "x" } },
    { id: "guide-only", shipping: { guideNumber: "1" } },
  ];
  // Of these 153 orders, 151 have a `shipmentId`. The newest 100 run from "order-149" down to
  // "order-50".
  const recent = listRecentShipments([...others, { id: "counter" }, ...shipped]);
  expect(recent.map(({ order }) => order.id)).toEqual(
    shipped
      .slice(50)
      .reverse()
      .map(({ id }) => id),
  );
  expect(listRecentShipments(others).map(({ order }) => order.id)).toEqual(["undated"]);
  // The search is trimmed and ignores case, so it finds the guide number "G-77".
  expect(findShipments(recent, " g-77 ").map(({ order }) => order.id)).toEqual(["order-77"]);
});

test.each([
  {
    shipping: {
      provider: "99envios",
      providerLabel: "99Envios",
      status: "guide_created",
      statusLabel: "Guia generada",
    },
    shown: ["99Envios", "Guia generada"],
  },
  {
    shipping: { providerId: "envia", providerLabel: "Envia", status: "in_transit", statusLabel: "En camino" },
    shown: ["envia", "En tránsito"],
  },
  { shipping: { provider: "99envios", status: "customs" }, shown: ["99envios", "customs"] },
  { shipping: {}, shown: ["", ""] },
])("of a parcel people read who brings it and how far it is: $shown", ({ shipping, shown }) => {
  const recent = listRecentShipments([{ id: "o1", shipping: { shipmentId: "s1", ...shipping } }]);
  // In the second case "envia" is shown because `providerId` goes before the label, and the text
  // known for "in_transit" goes before "En camino". The unknown status "customs" is shown as it
  // is.
  expect(recent.map((shipment) => [shipment.shipping.providerName, shipment.shipping.statusText])).toEqual([shown]);
  // The last case searches for an empty text, which returns the whole list.
  expect(findShipments(recent, shown[0] ?? "")).toEqual(recent);
});

test.each([
  ["FIREBASE:   La clave no sirve (functions/failed).", "La clave no sirve"],
  ["La guía (240) ya se entregó", "La guía (240) ya se entregó"],
  ["Falló (antes) todo (del todo)", "Falló (antes) todo"],
  ["Terminó (functions/failed). ", "Terminó (functions/failed)."],
  ["INTERNAL", "No fue posible completar la operación."],
  ["(functions/internal)", "No fue posible completar la operación."],
  [undefined, "No fue posible completar la operación."],
])("of the failure «%s» people read «%s»", (message, shown) => {
  // A parenthesis is removed only at the end of the message, where a dot may follow it. With a
  // space after that dot it stays, and only the space goes. When nothing useful is left, the
  // general sentence appears.
  expect(cleanShippingErrorMessage({ message })).toBe(shown);
});

test("a provider that isn't offered yet looks so even with an account", () => {
  const tones = ["planned", "available"].map((status) => getShippingProviderCardTone({ status, connected: true }));
  expect(tones).toEqual(["muted", "connected"]);
});
