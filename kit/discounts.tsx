/*
 * Shows a cart with its discounts, and a switch that changes the role of the person who sells. The
 * sale store holds the cart and outlives each render, while the shell is rebuilt with the current
 * role and the campaigns. Lines, totals and dialogs share both through the provider, so the same
 * sale can be seen with either role.
 */
import { useState } from "react";
import { formatMoney } from "../src/core/rules/money";
import { CartList } from "../src/pos/cart/CartList";
import { DiscountButton } from "../src/pos/cart/discounts/DiscountButton";
import { normalizePromotionCampaigns } from "../src/pos/promotions/promotionCampaigns";
import { SaleDialogs } from "../src/pos/SaleDialogs";
import { createPosSaleStore } from "../src/pos/sale/posSaleState";
import { PosSaleProvider } from "../src/pos/state/PosSaleProvider";
import { usePosTotals } from "../src/pos/state/usePosTotals";
import { createTestShell } from "../src/pos/testing/posShell";
import type { CartLine } from "../src/sales/records/cartLine";
import { AmountLine } from "../src/ui/AmountLine";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";

/**
 * Before discounts the cart comes to 200,700: three times 3,900 plus 189,000.
 */
const cart: CartLine[] = [
  { id: "panela", name: "Panela 500 g", price: 3_900, cost: 2_800, quantity: 3 },
  { id: "ancheta", name: "Ancheta de frutas, quesos y vinos para doce personas", price: 189_000, cost: 0, quantity: 1 },
];

const promotionCampaigns = normalizePromotionCampaigns([
  { id: "june", name: "Quincena de junio", percentage: 10 },
  { id: "friends", name: "Amigos de la casa", percentage: 15 },
]);

/**
 * The role is added on render. As the permissions stay empty, the role is all that the switch
 * changes in the profile.
 */
const PROFILE = { id: "luz", storeId: "store", name: "Luz", permissions: [] };

/** Discounts for a line and for the whole cart, for people who may decide and for those who have to ask. */
export function Discounts() {
  // Created once, so turning the switch keeps the cart and the discounts already given.
  const [sale] = useState(() => createPosSaleStore({ cart, selectedCustomer: { id: "ana", name: "Ana Ruiz" } }));
  const [mayApprove, setMayApprove] = useState(false);
  const [notice, setNotice] = useState("");
  const shell = createTestShell({
    settings: {
      selectedProfile: { ...PROFILE, role: mayApprove ? "master" : "sales" },
      promotionCampaignsEnabled: true,
      promotionCampaigns,
    },
    actions: { showNotification: setNotice },
  });
  return (
    <PosSaleProvider sale={sale} shell={shell}>
      <Section title="Precios y descuentos">
        <QuorviSwitch
          label="Aprueba descuentos"
          checked={mayApprove}
          onChange={({ target }) => setMayApprove(target.checked)}
        />
        <div className="flex max-w-sm flex-col gap-2">
          <CartList />
          <Totals />
        </div>
        <output aria-label="Aviso del descuento" className="text-muted">
          {notice}
        </output>
      </Section>
      <SaleDialogs />
    </PosSaleProvider>
  );
}

/**
 * Has to be rendered below the provider, as its hook reads the sale from there; Discounts itself
 * is above it.
 */
function Totals() {
  // A discount that still needs approval changes only the label: the amount shown is cartTotal
  // either way.
  const { cartTotal, discountNeedsApproval } = usePosTotals();
  return (
    <div className="flex items-center justify-between gap-3 px-3">
      <DiscountButton />
      <AmountLine label={discountNeedsApproval ? "Con autorización" : "Total"}>{formatMoney(cartTotal)}</AmountLine>
    </div>
  );
}
