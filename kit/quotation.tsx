/*
 * Fills a point-of-sale store with sample carts and lets the real sale dialogs show the quotation
 * or receipt for them. A quotation button writes the cart and the name of the dialog in one
 * update. The receipt button writes only a cart and then calls the function that follows a
 * committed sale. `PosSaleProvider` shares the sale store and a test shell with the buttons and
 * dialogs beneath it.
 */
import { useState } from "react";
import { ReceiptPrompt } from "../src/pos/afterSale/ReceiptPrompt";
import { showReceiptAfterCommit } from "../src/pos/afterSale/receiptAfterSale";
import { SaleDialogs } from "../src/pos/SaleDialogs";
import { createPosSaleStore, type PosSaleState } from "../src/pos/sale/posSaleState";
import { PosSaleProvider, usePosStores } from "../src/pos/state/PosSaleProvider";
import { createTestShell } from "../src/pos/testing/posShell";
import { normalizeReceiptPrintSettings } from "../src/sales/receipts/paper/printSettings";
import type { CartLine } from "../src/sales/records/cartLine";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { Section } from "./Section";

/**
 * Also the base of the last four lines in the long cart, which replace only its id and name. Each
 * of them is therefore two units at 27,900, or 55,800.
 */
const coffee: CartLine = { id: "cafe", name: "Café de origen 500 g", price: 27_900, cost: 0, quantity: 2 };

/**
 * Line prices are already worked out and must be kept in step by hand. The cheese is 0.75 kg ×
 * 22,900 = 17,175, and the breakfast is 1,100,000 − 2,000 = 1,098,000. The long names, the variant
 * and the add-ons test how lines wrap.
 */
const LONG_CART: CartLine[] = [
  coffee,
  {
    id: "queso",
    name: "Queso campesino",
    price: 17_175,
    cost: 0,
    quantity: 1,
    weightPricingEnabled: true,
    weightPricingUnit: "kg",
    weightQuantity: 0.75,
    weightUnitPrice: 22_900,
  },
  {
    id: "desayuno",
    name: "Desayuno sorpresa con globos, flores, fruta de temporada y una tarjeta escrita a mano",
    price: 1_098_000,
    cost: 0,
    quantity: 12,
    variantId: "familiar",
    variantName: "Familiar, para seis personas",
    originalUnitPrice: 1_100_000,
    unitDiscountAmount: 2_000,
    addonsSelected: [
      { id: "globo", name: "Globo metalizado", price: 9_000 },
      { id: "mensaje", name: "Mensaje en la torta", price: 0, customDescription: "Feliz cumpleaños, María Fernanda" },
    ],
  },
  ...["Arepa de maíz x 5", "Atún en aceite 160 g", "Panela", "Arroz 1 kg"].map((name) => ({
    ...coffee,
    id: name,
    name,
  })),
];

/**
 * Each key is both the button's text and its React key. The shipping amounts are strings, one with
 * a thousands separator and one without. The last sale takes the cart's first two lines, and its
 * amount equals the estimate in the quote, 14,000.
 */
const SALES: Record<string, Partial<PosSaleState>> = {
  "Cotización corta": { cart: [coffee] },
  "Cotización larga": {
    cart: LONG_CART,
    selectedCustomer: {
      id: "maria",
      name: "María Fernanda Rodríguez de los Ángeles Montoya",
      phone: "3001234567",
      city: "Bogotá D.C.",
    },
    paymentMethod: "Tarjeta",
    discountPercent: 12.5,
    extraProfitAmount: 5_000,
    hasShipping: true,
    shippingAmount: "18.500",
  },
  "Cotización contra entrega": {
    cart: LONG_CART.slice(0, 2),
    selectedCustomer: { id: "ana", name: "Ana Ruiz", phone: "3001112233", city: "Pasto", cityCode: "52001000" },
    paymentMethod: "Contra entrega",
    hasShipping: true,
    shippingAmount: "14000",
    shippingQuoteSnapshot: {
      provider: "99envios",
      quoteId: "11",
      carrierName: "TCC",
      estimatedPrice: 14_000,
      quoteRequest: { AplicaContrapago: true },
    },
  },
};

/** The documents that a customer gets for a cart, before and after the sale. */
export function Quotations() {
  // The initializer function runs only on the first render, so the cart and the open dialog
  // survive the renders that a notice causes.
  const [sale] = useState(() => createPosSaleStore());
  const [notice, setNotice] = useState("");
  // The logo's source is resolved against the page's own address, so it follows whatever host and
  // port serve the kit. Messages from the dialogs land in `notice`.
  const shell = createTestShell({
    settings: {
      shippingOrigin: { address: "Calle 10 # 5-20", city: "Cali", code: "76001000" },
      storeLogo: "/pwa-icon-192-v10.png",
      storeLogoSources: [new URL("/pwa-icon-192-v10.png", location.href).href],
      cardSurchargeEnabled: true,
      cardSurchargePercent: 3.5,
      receiptPrintSettings: normalizeReceiptPrintSettings({ askBeforePrint: true }),
    },
    actions: { showNotification: setNotice },
  });
  // Each button lays its sale over the initial state. Without that, the short quotation would keep
  // the customer, discount and shipping of a longer one opened before it.
  return (
    <PosSaleProvider sale={sale} shell={shell}>
      <Section title="Cotización y recibo">
        <div className="flex flex-wrap gap-2">
          {Object.entries(SALES).map(([name, changes]) => (
            <QuorviSecondaryButton
              key={name}
              onClick={() => sale.setState({ ...sale.getInitialState(), ...changes, dialog: "quotation" })}
            >
              {name}
            </QuorviSecondaryButton>
          ))}
          <AskForReceipt />
        </div>
        <output aria-label="Aviso de la cotización" className="text-muted">
          {notice}
        </output>
      </Section>
      <SaleDialogs />
      <ReceiptPrompt />
    </PosSaleProvider>
  );
}

/**
 * A component of its own because `usePosStores` reads the provider's context. `Quotations` renders
 * that provider and so is outside it.
 */
function AskForReceipt() {
  const stores = usePosStores();
  const ask = () => {
    // The cart has to be in place before the next call, which gets the stores and a sale number
    // but no lines.
    stores.sale.setState({ ...stores.sale.getInitialState(), cart: LONG_CART });
    showReceiptAfterCommit(stores, "V-20260314-0182");
  };
  return <QuorviSecondaryButton onClick={ask}>Recibo de una venta</QuorviSecondaryButton>;
}
