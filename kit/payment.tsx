/*
 * Puts the payment field, the payment summary and the sale dialogs around one sale. They receive
 * no props and get the sale and shell from PosSaleProvider, so all three have to stay inside it.
 */
import { useState } from "react";
import type { StoreRow } from "../src/core/rules/storeRow";
import { PaymentField } from "../src/pos/payment/PaymentField";
import { PaymentSummary } from "../src/pos/payment/PaymentSummary";
import { SaleDialogs } from "../src/pos/SaleDialogs";
import { createPosSaleStore } from "../src/pos/sale/posSaleState";
import { PosSaleProvider } from "../src/pos/state/PosSaleProvider";
import { createTestShell } from "../src/pos/testing/posShell";
import type { CartLine } from "../src/sales/records/cartLine";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";

const cart: CartLine[] = [{ id: "cafe", name: "Café de origen 500 g", price: 25_000, cost: 0, quantity: 2 }];
/**
 * One short and one very long wallet name, to see how the narrow fields cope with both.
 */
const ACCOUNTS = ["Nequi", "Bancolombia ahorros de la tienda del centro"].map((walletName, index) => ({
  id: `account-${index}`,
  type: "payment_wallet",
  walletName,
}));

/** The payment of a sale, with the dialogs of all methods. */
export function Payment() {
  // Created once per mount. A new store on each render would lose the payment entered so far.
  const [sale] = useState(() => createPosSaleStore({ cart }));
  const [cardSurchargeEnabled, setCardSurchargeEnabled] = useState(true);
  const [storeFinances, setStoreFinances] = useState<StoreRow[]>(ACCOUNTS);
  const [notice, setNotice] = useState("");
  // Rebuilt on each render from the current state, which is how a flipped surcharge switch or a
  // new account reaches the provider.
  const shell = createTestShell({
    data: { storeFinances },
    settings: { cardSurchargeEnabled, cardSurchargePercent: 5 },
    actions: {
      showNotification: setNotice,
      // Appends a copy in a new array, because React ignores a state update that passes the same
      // array again.
      onLocalFinanceCreated: (account) => setStoreFinances([...storeFinances, { ...account }]),
    },
  });
  return (
    <PosSaleProvider sale={sale} shell={shell}>
      <Section title="Pago de la venta">
        <QuorviSwitch
          label="Recargo por tarjeta"
          checked={cardSurchargeEnabled}
          onChange={({ target }) => setCardSurchargeEnabled(target.checked)}
        />
        <div className="max-w-44">
          <PaymentField />
        </div>
        <div className="flex max-w-96 flex-col gap-2">
          <PaymentSummary />
        </div>
        <output aria-label="Aviso del pago" className="text-muted">
          {notice}
        </output>
      </Section>
      <SaleDialogs />
    </PosSaleProvider>
  );
}
