/*
 * Shows a sale with one cart line that can be paid on credit or sent, so the customer, payment
 * method and shipping quote can be changed by hand. One sale store is the shared state: the
 * provider hands it to the cart and the dialogs, which read and write it. Messages take another
 * way, through the shell's showNotification into the notice under the cart.
 */
import { useState } from "react";
import type { CustomerRecord } from "../src/customers/customerRecord";
import { CustomerField } from "../src/pos/cart/saleCustomers/CustomerField";
import { QuickCustomerForm } from "../src/pos/cart/saleCustomers/QuickCustomerForm";
import { CreditBox } from "../src/pos/credit/CreditBox";
import { selectPosPaymentMethod } from "../src/pos/payment/selectPosPaymentMethod";
import { SaleDialogs } from "../src/pos/SaleDialogs";
import { createPosSaleStore } from "../src/pos/sale/posSaleState";
import { ShippingCostLine, ShippingField } from "../src/pos/shipping/ShippingField";
import { PosSaleProvider, usePosSale, usePosStores } from "../src/pos/state/PosSaleProvider";
import { usePosEffects } from "../src/pos/state/posEffects";
import { createTestShell } from "../src/pos/testing/posShell";
import type { CartLine } from "../src/sales/records/cartLine";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { Section } from "./Section";

const breakfast: CartLine = {
  id: "desayuno",
  name: "Desayuno sorpresa",
  price: 1_189_000,
  cost: 0,
  quantity: 1,
  madeToOrder: true,
};

/**
 * The second customer has no document, so both a full and a partial record can be chosen.
 */
const CUSTOMERS: CustomerRecord[] = [
  { id: "maria", name: "María Fernanda Rodríguez de los Ángeles", document: "1020304050", phone: "3001234567" },
  { id: "jose", name: "José", phone: "3109876543" },
];

/**
 * Value and label are the same string, so the text on the button is also what
 * selectPosPaymentMethod receives.
 */
const METHODS = ["Efectivo", "Fiado", "Contra entrega"].map((method) => ({ value: method, label: method }));

/** The data that a sale needs when it is paid later or sent. */
export function CreditSales() {
  // The initializer runs on the first render only. A plain call would create a new store each time
  // a notice appears and lose the customer and payment chosen so far.
  const [sale] = useState(() => createPosSaleStore({ cart: [breakfast] }));
  const [notice, setNotice] = useState("");
  const shell = createTestShell({
    data: { activeCustomers: CUSTOMERS },
    actions: { showNotification: setNotice },
  });
  return (
    <PosSaleProvider sale={sale} shell={shell}>
      <Section title="Fiado, abonos y envío">
        <Cart />
        <output aria-label="Aviso del fiado" className="text-muted">
          {notice}
        </output>
      </Section>
      <SaleDialogs />
    </PosSaleProvider>
  );
}

/**
 * It is a component of its own because its hooks need the provider that CreditSales renders above
 * it.
 */
function Cart() {
  usePosEffects();
  const stores = usePosStores();
  const method = usePosSale(({ paymentMethod }) => paymentMethod);
  const isCreatingCustomer = usePosSale(({ quickCustomerOpen }) => quickCustomerOpen);
  // Only null counts as no quote. The button below toggles between null and a price of 12,500.
  const isQuoted = usePosSale(({ shippingQuoteSnapshot }) => shippingQuoteSnapshot !== null);
  return (
    <div className="flex max-w-sm flex-col gap-3">
      {isCreatingCustomer ? <QuickCustomerForm /> : <CustomerField />}
      <QuorviSegmentedControl
        aria-label="Pago del fiado"
        value={method}
        onChange={(chosen) => selectPosPaymentMethod(stores, chosen)}
        options={METHODS}
      />
      <div className="grid grid-cols-2 gap-2">
        <ShippingField />
        <button
          type="button"
          onClick={() => stores.sale.setState({ shippingQuoteSnapshot: isQuoted ? null : { estimatedPrice: 12_500 } })}
          className="min-h-11 rounded-control border border-line"
        >
          {isQuoted ? "Sin cotización" : "Cotizar"}
        </button>
      </div>
      <ShippingCostLine />
      <CreditBox />
    </div>
  );
}
