/*
 * Renders the detail of one sale twice, as a shop and as a restaurant, and compares the text of
 * the page. The same sale serves both, so the differences come from the mode alone.
 */
import { expect, test } from "vitest";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { FinanceSaleDetail } from "./FinanceSaleDetail";

const show = prepareTestPage();

/**
 * The figures fit together: 40,000 and 2 × 20,000 make 80,000, less 10,000 and plus 9,000 for
 * shipping is 79,000.
 */
const sale = {
  id: "v1",
  orderNumber: "QV-7",
  orderId: "p7",
  tableNumber: 4,
  status: "delivered",
  cashierName: "Luis",
  discountAmount: 10_000,
  discountPercent: 12.5,
  subtotal: 80_000,
  total: 79_000,
  tipAmount: 4_000,
  shipping: { enabled: true, amount: 9_000, providerAmount: 7_000, city: "Cali" },
  items: [
    { name: "Torta", variantName: "Grande", price: 40_000, quantity: 1, cost: 38_000 },
    { name: "Café", price: 20_000, quantity: 2, cost: 5_000, shippingProductDiscountAmount: 3_000 },
  ],
};

// The cake bears half the discount: 40,000 - 5,000 = 35,000, which is 3,000 below its cost. The
// costs are 38,000 + 2 × 5,000 = 48,000, and the shipping extra is 9,000 - 7,000.
test.each([
  {
    restaurantMode: false,
    says: [
      ...["Cliente Final", "Cajero: Luis", "1x Torta - Grande$ 40.000", "Después de descuento:$ 35.000"],
      ...["Ganancia real:$ -3.000", "Subsidio logistico asignado:-$ 3.000", "Capital/costo$ 48.000"],
      ...["Descuento12.5% - $ 10.000", "Envío real$ 7.000 Cali", "Extra de envío+$ 2.000"],
      ...["EstadoEntregado", "Pedido relacionadop7", "Total$ 79.000"],
    ],
    hides: "Canal",
  },
  {
    restaurantMode: true,
    says: [
      ...["Mesa 4", "Responsable: Luis", "Utilidad real:", "CanalDomicilios", "Valor domicilio$ 9.000 Cali"],
      ...["Costo registrado$ 48.000", "Propina para el personal$ 4.000"],
    ],
    hides: "Envío real",
  },
])("the detail says where the money of a sale went (restaurant: $restaurantMode)", (given) => {
  const { restaurantMode, says, hides } = given;
  show(
    <FinanceSaleDetail
      sale={sale}
      restaurantMode={restaurantMode}
      showNotification={() => {}}
      onOpenCustomer={() => {}}
    />,
  );
  // textContent joins labels and values without a gap, hence "Total$ 79.000". Formatted money has
  // no-break spaces, which are made plain here to match the expected lines.
  const text = document.body.textContent?.replaceAll("\u00a0", " ");
  for (const line of says) expect(text).toContain(line);
  expect(text).not.toContain(hides);
});
