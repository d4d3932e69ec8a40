/*
 * Opens the edit dialog for one of two orders that are paid on delivery. The clicked order is kept
 * in state and handed to the dialog as its entry; closing clears it and unmounts the dialog. What
 * the dialog reports through the offline shell is displayed below the buttons.
 */
import { useState } from "react";
import CashOnDeliveryEditDialog from "../src/orders/edit/CashOnDeliveryEditDialog";
import { createTestShell } from "../src/pos/testing/posShell";
import type { OrderListEntry } from "../src/sales/records/orderListEntry";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { Section } from "./Section";

/**
 * Common base of both orders, holding the status and payment fields but no items, which each order
 * adds itself.
 */
const order: OrderListEntry = {
  id: "o1",
  orderNumber: "QV-10482",
  sourceType: "order",
  status: "pending_shipping",
  paymentMethod: "Contra entrega",
  paymentStatus: "pending_delivery",
};

/**
 * The keys are the button labels. In the first order the lines make up the subtotal: 2 × 12,500 +
 * 45,000 + 14,000 = 84,000, where the cheese costs 0.5 kg × 28,000. The second leaves out shipping
 * and totals, and its only item has no name and a price of zero.
 */
const ORDERS: Record<string, OrderListEntry> = {
  "Pedido con campaña": {
    ...order,
    items: [
      { id: "soap", productId: "soap", name: "Jabón de avena y miel", price: 12_500, quantity: 2 },
      {
        id: "shirt",
        productId: "shirt",
        name: "Camiseta de algodón orgánico con estampado del Festival de Verano",
        price: 45_000,
        quantity: 1,
        unitDiscountAmount: 5_000,
        variantId: "m",
        variantName: "Talla M, azul",
      },
      {
        id: "cheese",
        productId: "cheese",
        name: "Queso campesino",
        price: 14_000,
        quantity: 1,
        weightPricingEnabled: true,
        weightQuantity: 0.5,
        weightPricingUnit: "kg",
        weightUnitPrice: 28_000,
      },
    ],
    subtotal: 84_000,
    discountAmount: 6_000,
    discountPercent: 17,
    promotionCampaign: { id: "mothers-day" },
    shipping: { amount: 9_000, providerAmount: 12_000, city: "Cali" },
  },
  "Pedido sin envío": { ...order, items: [{ id: "gift", productId: "gift", price: 0, quantity: 1 }] },
};

/** Edits an order that is paid on delivery. Nothing is saved, since there is no network. */
export function OrderEdits() {
  const [opened, setOpened] = useState<OrderListEntry | null>(null);
  const [notice, setNotice] = useState("");
  // Made anew on each render, always offline, with the state setter as the receiver of
  // notifications.
  const shell = createTestShell({ settings: { isOnline: false }, actions: { showNotification: setNotice } });
  return (
    <Section title="Editar pedidos">
      <div className="flex flex-wrap gap-2">
        {Object.entries(ORDERS).map(([name, shown]) => (
          <QuorviSecondaryButton key={name} onClick={() => setOpened(shown)}>
            {name}
          </QuorviSecondaryButton>
        ))}
      </div>
      <output className="text-muted">{notice}</output>
      {opened && <CashOnDeliveryEditDialog entry={opened} shell={shell} onClose={() => setOpened(null)} />}
    </Section>
  );
}
