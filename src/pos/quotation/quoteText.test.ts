/*
 * Runs a cart through the real stores, sections and text builder, and compares the whole message,
 * so a changed label, order or rounding in any of those steps shows up here. A second group checks
 * whom the quotation is for when no customer was chosen.
 */
import { expect, test } from "vitest";
import type { CartLine } from "../../sales/records/cartLine";
import { createPosSaleStore } from "../sale/posSaleState";
import { createTestShell } from "../testing/posShell";
import { buildQuotationSections } from "./quotationSections";
import { buildQuoteText } from "./quoteText";

/**
 * The price is already that of the whole piece: 0.75 kg at 22,900 is 17,175, with a quantity of 1.
 */
const cheese: CartLine = {
  id: "cheese",
  name: "Queso campesino",
  price: 17_175,
  cost: 0,
  quantity: 1,
  weightPricingEnabled: true,
  weightPricingUnit: "kg",
  weightQuantity: 0.75,
  weightUnitPrice: 22_900,
};
/**
 * The price already has the unit discount taken off: 27,000 less 2,000 is 25,000, so two cost
 * 50,000 and the subtotal isn't lowered again.
 */
const coffee: CartLine = {
  id: "coffee",
  name: "Café",
  variantName: "Molido",
  price: 25_000,
  cost: 0,
  quantity: 2,
  originalUnitPrice: 27_000,
  unitDiscountAmount: 2_000,
};
const cutting: CartLine = { id: "cutting", name: "Corte", price: 5_000, cost: 0, quantity: 1, manual: true };

// The manual line is first in the cart but has to come last in the text.
test("a quotation tells everything that the cart costs", () => {
  const sale = createPosSaleStore({
    cart: [cutting, cheese, coffee],
    selectedCustomer: { id: "ana", name: "Ana", city: "Pasto" },
    paymentMethod: "Tarjeta",
    discountPercent: 12.345,
    extraProfitAmount: 1_000,
    hasShipping: true,
    shippingAmount: "8.000",
    shippingQuoteSnapshot: { carrierName: "Inter Rapidísimo", estimatedPrice: 8_000 },
  }).getState();
  const shell = createTestShell({ settings: { cardSurchargeEnabled: true, cardSurchargePercent: 5 } });
  const sections = buildQuotationSections(sale, shell);
  const text = buildQuoteText(sections, "Café Alma").replaceAll("\u00a0", "");
  // The date is replaced because it is the current time. The discount of 8,910 splits into 2,120,
  // 6,172 and 617, and the one peso left goes to the coffee, which has the largest remainder. The
  // surcharge is 5% of 72,265, shipping and extra included, which gives 3,613.
  expect(text.replace(/^Fecha: .+$/m, "Fecha: hoy")).toBe(
    `Cotizacion - Café Alma
Cliente: Ana
Fecha: hoy
Pago: Tarjeta
0,75 kg de Queso campesino ($22.900 por kg) - $17.175
  Descuento de 12,35% -$2.120
  $22.900 por kg
2 x Café - $50.000
  Variante: Molido
  Descuento del producto: -$2.000 por unidad
  Descuento de 12,35% -$6.173
1 x Corte - $5.000
  Descuento de 12,35% -$617
Subtotal: $72.175
Descuento 12,35%: -$8.910
Extra: +$1.000
Envio (Interrapidisimo): $8.000
Ciudad de envío: Pasto
Recargo tarjeta 5%: $3.613
Total: $75.878`,
  );
});

test.each([
  { sale: { customerSearch: " Ana " }, restaurantMode: false, party: "Cliente: Ana" },
  { sale: {}, restaurantMode: false, party: "Cliente: General" },
  { sale: {}, restaurantMode: true, party: "Comensal / mesa: Comensal general" },
])("without a chosen customer it is for «$party»", ({ sale, restaurantMode, party }) => {
  const shell = createTestShell({ settings: { restaurantMode } });
  const [section] = buildQuotationSections(createPosSaleStore(sale).getState(), shell);
  expect(`${section?.partyLabel}: ${section?.customerName}`).toBe(party);
});
