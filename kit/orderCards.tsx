/*
 * Renders a grid of order cards in different states, plus the money summary of one order, as an
 * administrator or a cashier sees them. The page object carries permissions, actions and callbacks
 * to all cards, while the open menu and the open summaries are kept here by order key. Actions
 * change no order: they write their name and the order id into a notice, which is displayed and
 * also read back to mark one payment as being decided.
 */
import { useMemo, useState } from "react";
import type { Fields } from "../src/core/rules/cloudValues";
import type { TeamProfile } from "../src/core/rules/profiles";
import { OrderCard } from "../src/orders/card/OrderCard";
import type { OrderActions, OrderCardPage } from "../src/orders/card/orderActions";
import { DetailMoneySummary } from "../src/orders/money/MoneySummary";
import { getOrderPermissions } from "../src/orders/screen/orderPermissions";
import { getOrderMenuKey } from "../src/orders/screen/ordersPageState";
import type { OrderListEntry } from "../src/sales/records/orderListEntry";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";

const ADMINISTRATOR: TeamProfile = { id: "ana", storeId: "store", name: "Ana Torres", role: "master", isOwner: true };
/**
 * Has the orders permission only, in contrast to the owner above. The example orders name this
 * profile in profileId, so both profiles must be in the page's list for the seller to be found.
 */
const CASHIER: TeamProfile = { id: "luis", storeId: "store", name: "Luis", role: "sales", permissions: ["orders"] };

/** One card of each kind from the page of orders. */
export function OrderCards() {
  const [isAdministrator, setIsAdministrator] = useState(true);
  // Holds a single key, so at most one menu is open at a time.
  const [openMenuKey, setOpenMenuKey] = useState("");
  // Holds a list, so several summaries can be open together.
  const [openSummaries, setOpenSummaries] = useState<readonly string[]>([]);
  // More than a message: the card of an order counts as having its payment decided while the text
  // equals "decidePaidCatalogOrder" followed by its id. Any other notice ends that state.
  const [notice, setNotice] = useState("");
  // Rebuilt only when the role changes. The callbacks therefore live through many renders and must
  // not read openMenuKey or openSummaries directly, since they would see old values; they pass
  // updater functions to the setters instead.
  const page = useMemo<OrderCardPage>(
    () => ({
      permissions: getOrderPermissions(isAdministrator ? ADMINISTRATOR : CASHIER, {
        isMatrixAdmin: isAdministrator,
        hasCart: true,
      }),
      actions: reportActions(setNotice),
      profiles: [ADMINISTRATOR, CASHIER],
      findProduct: () => undefined,
      // The key of the open menu closes it, and another key replaces it in one step.
      toggleOrderActionsMenu: (key) => setOpenMenuKey((open) => (open === key ? "" : key)),
      closeOrderActionsMenu: () => setOpenMenuKey(""),
      // From ["a", "b"], toggling "a" gives ["b"], and toggling it again gives ["b", "a"].
      toggleOrderSummary: (key) =>
        setOpenSummaries((open) => (open.includes(key) ? open.filter((other) => other !== key) : [...open, key])),
      copyGuideNumber: setNotice,
      showNotification: setNotice,
    }),
    [isAdministrator],
  );
  // Only the card whose key matches openMenuKey gets this object; the others get undefined, which
  // is how a card knows that its menu is closed.
  const openMenu = { customers: [], running: {}, printedGuides: [], hasEditTransaction: () => true };
  return (
    <Section title="Pedidos">
      <div className="flex flex-wrap items-center gap-4">
        <QuorviSwitch
          label="Administra"
          checked={isAdministrator}
          onChange={({ target }) => setIsAdministrator(target.checked)}
        />
        <output aria-label="Aviso de pedidos" className="text-muted">
          {notice}
        </output>
      </div>
      <div className="grid items-start gap-3 md:grid-cols-2 xl:grid-cols-3">
        {ORDERS.map((order) => {
          // One key serves React, the menu and the summary, so it has to differ between all orders
          // in the list.
          const key = getOrderMenuKey(order);
          return (
            <OrderCard
              key={key}
              order={order}
              page={page}
              openMenu={openMenuKey === key ? openMenu : undefined}
              isSummaryOpen={openSummaries.includes(key)}
              isPaymentBeingDecided={notice === `decidePaidCatalogOrder ${order.id}`}
            />
          );
        })}
        <div className="rounded-card border border-line p-4">
          <DetailMoneySummary order={MIXED} showsProfit={isAdministrator} />
        </div>
      </div>
    </Section>
  );
}

/** Returns actions that only report that they were called. */
function reportActions(report: (text: string) => void): OrderActions {
  // The proxy answers every property read with a new function, so actions need no list here and a
  // newly added one works at once. Calling shipOrder on p1, for example, would report "shipOrder
  // p1". The wording has to stay in step with the comparison for isPaymentBeingDecided.
  return new Proxy({}, { get: (_, name) => (order: Fields) => report(`${String(name)} ${order.id}`) });
}

const coffee = { id: "cafe", name: "Café de origen", variantName: "Molido", price: 27_900, quantity: 2, cost: 15_000 };
const breakfast = {
  id: "desayuno",
  price: 98_000,
  quantity: 12,
  unitDiscountAmount: 2_000,
  image: "/pwa-icon-192-v10.png",
  name: "Desayuno sorpresa con globos, flores, fruta de temporada y una tarjeta escrita a mano",
};
/**
 * Base of all orders below. It is spread first so that each order can override it. The const
 * assertion keeps sourceType a literal, since a plain string would not fit OrderListEntry. The
 * total is two coffees at 27,900.
 */
const usual = {
  sourceType: "order" as const,
  date: "2026-03-14T15:20:00.000Z",
  profileId: "luis",
  items: [coffee],
  total: 55_800,
  subtotal: 55_800,
  customerName: "Ana Ruiz",
  paymentMethod: "Efectivo",
  customerSnapshot: { phone: "3001234567" },
};
/**
 * Without a guide number it is a mere quote, as in p1. The order p4 spreads it and adds the
 * number, status and print date of a guide.
 */
const quote = {
  provider: "99envios",
  quoteId: "q1",
  carrierName: "Coordinadora",
  estimatedPrice: 12_400,
  deliveryTypeApiId: 1,
  shippingChargeAmount: 12_400,
};

/**
 * Kept apart from the list because it is rendered twice, as a card and in the money summary. The
 * discount is 7.5 percent of 1,248,975, rounded to 93,673. The payments add up to the total:
 * 600,000 + 578,802 + 26,330 = 1,205,132. Its date lies two days before enteredAt, in line with
 * backdatedEntry.
 */
const MIXED: OrderListEntry = {
  ...usual,
  id: "p3",
  orderNumber: "V-20260314-0182",
  status: "delivered",
  paymentMethod: "Mixto",
  customerName: "María Fernanda Rodríguez de los Ángeles Montoya y familia",
  items: [breakfast, coffee, breakfast, coffee, coffee, coffee],
  backdatedEntry: true,
  enteredAt: "2026-03-16T13:05:00.000Z",
  orderNote: "Entregar en portería, torre 3",
  subtotal: 1_248_975,
  discountPercent: 7.5,
  discountAmount: 93_673,
  extraProfitAmount: 5_000,
  total: 1_205_132,
  paymentBreakdown: [
    { method: "Efectivo", baseAmount: 600_000 },
    { method: "Tarjeta", baseAmount: 578_802, surchargeAmount: 26_330 },
  ],
};

/**
 * Amounts that belong together have to agree when edited. In p5 the down payment of 76,000 and the
 * remaining 100,000 make 176,000. In p6 the customer's 55,800 less 7,800, 6,000 and 900 leaves
 * 41,100. The last entry is a layaway, so it overrides sourceType.
 */
const ORDERS: readonly OrderListEntry[] = [
  {
    ...usual,
    id: "p1",
    orderNumber: "QV-10482",
    status: "pending_shipping",
    paymentMethod: "Contra entrega",
    shipping: { enabled: true, amount: 10_000, city: "Medellín", envios99: quote },
  },
  {
    ...usual,
    id: "p2",
    orderNumber: "QV-10483",
    status: "pending_confirmation",
    paymentMethod: "Wompi",
    storeConfirmationState: "pending",
    paymentStatus: "paid_pending_confirmation",
    catalogPayment: { provider: "wompi", sessionId: "s1", grossAmount: 55_800, feeAmount: 2_300 },
  },
  MIXED,
  {
    ...usual,
    id: "p4",
    orderNumber: "QV-10485",
    status: "pending_delivery",
    paymentMethod: "Contra entrega",
    shipping: {
      enabled: true,
      amount: 15_000,
      city: "Cali",
      envios99: { ...quote, guideNumber: "240031882213", status: "guide_created", guidePrintedAt: "2026-03-14" },
    },
  },
  {
    ...usual,
    id: "p5",
    orderNumber: "QV-10486",
    status: "pending_payment",
    paymentStatus: "partial",
    customOrder: { enabled: true },
    publicFormId: "f1",
    total: 176_000,
    madeToOrderDownPayment: { enabled: true, amount: 76_000, remainingAmount: 100_000 },
  },
  {
    ...usual,
    id: "p6",
    orderNumber: "ML-2000007",
    status: "shipped",
    paymentMethod: "Mercado Pago",
    marketplace: {
      provider: "mercadolibre",
      customerPaidAmount: 55_800,
      platformCommission: 7_800,
      sellerShippingCost: 6_000,
      taxWithholding: 900,
      sellerNetProceeds: 41_100,
    },
  },
  {
    ...usual,
    id: "p7",
    orderNumber: "QV-10488",
    status: "stock_unavailable",
    paymentMethod: "Wompi",
    storeConfirmationState: "stock_unavailable",
    catalogPayment: { provider: "wompi", sessionId: "s2" },
  },
  {
    ...usual,
    id: "p8",
    orderNumber: "QV-10489",
    status: "canceled",
    customerName: "",
    localFirst: { pendingSync: true, operation: "cancel", status: "conflict" },
  },
  {
    ...usual,
    id: "layaway-c1",
    sourceType: "layaway",
    orderNumber: "F-118",
    status: "pending_payment",
    paymentMethod: "Fiado",
  },
];
