/*
 * Builds sample order data by sending a plain order through the application's own quote functions:
 * the form, then the request, then the snapshot. The snapshot therefore has the shape that the
 * application itself produces, and is returned as part of the order's shipping data.
 */
import { buildEnvios99QuoteForm } from "../src/shipping/quotes/quoteForm";
import { buildEnvios99QuoteRequest } from "../src/shipping/quotes/quoteRequest";
import { buildEnvios99QuoteSnapshot } from "../src/shipping/quotes/quoteSnapshot";

const warehouse = { city: "BOGOTA D.C.", department: "BOGOTA D.C.", code: "11001000", address: "Calle 45 # 13-20" };

/** Describes an order for which a carrier's offer was chosen. */
export function describeQuotedOrder(id: string, customerName: string, carrierName = "TCC") {
  const order = {
    id,
    storeId: "la-esquina",
    orderNumber: `QV-${id}`,
    status: "pending_shipping",
    customerName,
    paymentMethod: "Transferencia",
    total: 95_000,
    subtotal: 95_000,
    date: new Date().toISOString(),
    items: [{ name: "Desayuno sorpresa", price: 95_000, quantity: 1 }],
    customerSnapshot: {
      id: `customer-${id}`,
      name: customerName,
      phone: "3091234567",
      document: "52418830",
      address: "Calle 10 # 4-32",
      city: "MEDELLIN",
      department: "ANTIOQUIA",
      cityCode: "05001000",
    },
  };
  const quoteInput = buildEnvios99QuoteRequest(order, buildEnvios99QuoteForm(order, warehouse));
  // The carrier appears in two spellings, for example "tcc" here and "TCC" as the offer's
  // carrierName.
  const transportadora = { pais: "colombia", nombre: carrierName.toLowerCase() };
  const offer = { id: `quote-${id}`, name: "Mensajeria", carrierName, transportadora, estimatedPrice: 18_400 };
  const quoteResult = { mode: "real-backend", realRequest: true, dryRun: false, quotes: [offer] };
  const envios99 = buildEnvios99QuoteSnapshot({ order, quoteInput, quoteResult });
  // The amount repeats the offer's estimated price, so both have to change together. The order's
  // total stays at 95,000, without the 18,400 for shipping.
  return { ...order, shipping: { enabled: true, amount: 18_400, envios99 } };
}
