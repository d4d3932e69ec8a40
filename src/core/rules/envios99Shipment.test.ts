import { expect, test } from "vitest";
import { getEnvios99Shipment } from "./envios99Shipment";

const quote = { provider: "99Envíos", quoteId: "q1" };
const elsewhere = { provider: "Coordinadora", guideNumber: "123" };

test.each([
  { where: "with its shipping", order: { shipping: { envios99: {}, quoteSnapshot: quote } }, shipment: quote },
  { where: "where older orders have it", order: { shippingEnvios99: quote }, shipment: quote },
  {
    where: "under its plain id",
    order: { envios99: { providerLabel: "99 Envios", id: " 7 " } },
    shipment: { providerLabel: "99 Envios", id: " 7 ", quoteId: "7" },
  },
  {
    where: "in the shipping itself",
    order: { shipping: { status: "guide_created" } },
    shipment: { status: "guide_created" },
  },
  {
    where: "nowhere when another carrier has it",
    order: { shipping: elsewhere, envios99: quote },
    shipment: undefined,
  },
  { where: "nowhere when its quote is another's", order: { shipping: { envios99: elsewhere } }, shipment: undefined },
  {
    where: "nowhere when the marketplace sends it",
    order: { source: "MercadoLibre", envios99: quote },
    shipment: undefined,
  },
  { where: "nowhere without any mark", order: { shipping: { amount: 5_000 } }, shipment: undefined },
])("an order's shipment is found $where", ({ order, shipment }) => {
  expect(getEnvios99Shipment(order)).toEqual(shipment);
});
