/*
 * Fills the top bar of the till and its dialogs with one day's work: sales, a credit, an order and
 * discount requests. The chosen size decides how many sales are generated and whether the other
 * lists have entries, and the switches change the profile and restaurant mode. All of it goes
 * through a shell that is rebuilt on each render, beside a sale store that is created once. The
 * records are declared below the component, which works because they are read during rendering,
 * after the module has finished loading.
 */
import { useMemo, useState } from "react";
import type { StoreRow } from "../src/core/rules/storeRow";
import type { DiscountRequest } from "../src/pos/cart/discounts/discountRequest";
import { PosTopBar } from "../src/pos/layout/PosTopBar";
import { SaleDialogs } from "../src/pos/SaleDialogs";
import { createPosSaleStore } from "../src/pos/sale/posSaleState";
import { PosSaleProvider } from "../src/pos/state/PosSaleProvider";
import { createTestShell } from "../src/pos/testing/posShell";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";

/**
 * Zero empties the other lists too, not just the sales. Between 8 and 50,000 only the number of
 * sales differs.
 */
const SIZES = [
  { value: 0, label: "Ninguna" },
  { value: 8, label: "Pocas" },
  { value: 50_000, label: "50.000" },
];

/**
 * The inner cast keeps the permissions a mutable string array; the const assertion alone would
 * make it a readonly empty tuple.
 */
const CASHIER = { id: "luis", storeId: "store", name: "Luis", role: "sales", permissions: [] as string[] } as const;
/**
 * Has the same id as the cashier, so flipping the switch changes the role but not the person, and
 * the records below still name this profile as their seller.
 */
const ADMINISTRATOR = { id: "luis", storeId: "store", name: "Luis", role: "master" } as const;

/** The lists of the day's sales for a cashier. */
export function SalesDay() {
  const [sale] = useState(() => createPosSaleStore());
  const [saleCount, setSaleCount] = useState(8);
  const [isAdministrator, setIsAdministrator] = useState(false);
  const [restaurantMode, setRestaurantMode] = useState(false);
  const [notice, setNotice] = useState("");
  // Depends on the count alone. Flipping a switch or showing a notice therefore neither generates
  // 50,000 sales again nor moves their times.
  const allSales = useMemo(() => sellFor(saleCount), [saleCount]);
  // The count serves as a yes or no for the three fixed lists: 0 is falsy and gives empty arrays,
  // any other size gives the same few records.
  const shell = createTestShell({
    data: {
      allSales,
      layaways: saleCount ? [CREDIT] : [],
      orders: saleCount ? [ORDER] : [],
      discountRequests: saleCount ? REQUESTS : [],
    },
    settings: { restaurantMode, selectedProfile: isAdministrator ? ADMINISTRATOR : CASHIER },
    actions: { showNotification: setNotice },
  });
  return (
    <PosSaleProvider sale={sale} shell={shell}>
      <Section title="El día en la caja">
        <div className="flex flex-wrap items-center gap-4">
          <QuorviSegmentedControl
            aria-label="Cantidad de ventas"
            value={saleCount}
            onChange={setSaleCount}
            options={SIZES}
          />
          <QuorviSwitch
            label="Administra"
            checked={isAdministrator}
            onChange={({ target }) => setIsAdministrator(target.checked)}
          />
          <QuorviSwitch
            label="Con mesas"
            checked={restaurantMode}
            onChange={({ target }) => setRestaurantMode(target.checked)}
          />
        </div>
        <PosTopBar />
        <output aria-label="Aviso del día" className="text-muted">
          {notice}
        </output>
      </Section>
      <SaleDialogs />
    </PosSaleProvider>
  );
}

/**
 * Spread into the credit, the order and each sale, so that they share one store and one seller.
 * The seller id has to match the profiles above.
 */
const own = { storeId: "store", sellerId: "luis", sellerName: "Luis" };
const bread = { id: "pan", productId: "pan", name: "Pan aliñado", price: 1_000, quantity: 4 };
const breakfast = {
  id: "desayuno",
  productId: "desayuno",
  price: 89_000,
  quantity: 1,
  name: "Desayuno sorpresa con globos, flores, fruta de temporada y una tarjeta escrita a mano",
};
/**
 * Read once when the module loads, so the credit, the order and the requests share one timestamp,
 * while sales take the time at which they are generated.
 */
const now = new Date().toISOString();
/**
 * The total must agree with the items: one breakfast at 89,000 and four breads at 1,000 make
 * 93,000.
 */
const CREDIT = {
  ...own,
  id: "c1",
  createdAt: now,
  total: 93_000,
  items: [breakfast, bread],
  customerName: "Marta Rincón",
};
const ORDER = {
  ...own,
  id: "p1",
  date: now,
  total: 89_000,
  items: [breakfast],
  paymentMethod: "Contra entrega",
  status: "pending_shipping",
  customerName: "María Fernanda Rodríguez de los Ángeles",
};

/**
 * Sets how far back the list reaches. Eight sales span 7 × 170 = 1,190 seconds, about 20 minutes,
 * while 50,000 go back some 98 days.
 */
const SECONDS_BETWEEN_SALES = 170;

/** Creates sales up to the present moment, of which a few were voided. */
function sellFor(count: number): StoreRow[] {
  // Index 0 is the newest sale, and each following one is older, so the array comes out sorted
  // from new to old.
  return Array.from({ length: count }, (_, number) => {
    const date = new Date(Date.now() - number * SECONDS_BETWEEN_SALES * 1_000).toISOString();
    // Applies to indexes 2, 5, 8 and so on, a third of the sales. Just index 2 is also below 4, so
    // one voided sale still waits to be synced and the later ones do not.
    const voided = { status: "canceled", localFirst: { pendingSync: number < 4, operation: "cancel" } };
    // The voided fields are spread last and are absent from other sales, which have no status at
    // all. Adding the index to the total makes each amount distinct, so sale 2 shows 4,002.
    return {
      ...own,
      id: `v${number}`,
      orderNumber: `QV-${number}`,
      date,
      total: 4_000 + number,
      items: [bread],
      paymentMethod: "Efectivo",
      ...(number % 3 === 2 ? voided : {}),
    };
  });
}

/**
 * The pending request serves as a base for the others, so a field added here shows up in all
 * three.
 */
const request: DiscountRequest = {
  id: "r1",
  storeId: "store",
  status: "pending",
  cashierId: "luis",
  cashierName: "Luis",
  date: now,
  customerId: "marta",
  customerName: "Marta Rincón",
  customerPhone: "",
  customerDocument: "",
  customerSnapshot: null,
  cartItems: [],
  subtotal: 93_000,
  totalCOGS: 0,
  requestedDiscount: 20,
  shipping: {
    enabled: false,
    amount: 0,
    providerAmount: 0,
    extraProfitAmount: 0,
    productDiscountAmount: 0,
    city: "",
  },
};
/**
 * The copies replace the id as well as the status, because ids have to stay distinct within the
 * list. The approved one grants 15 where 20 was requested, so the two figures can be told apart on
 * screen.
 */
const REQUESTS: DiscountRequest[] = [
  request,
  { ...request, id: "r2", status: "approved", approvedDiscount: 15, approvedBy: "Ana Torres" },
  { ...request, id: "r3", status: "rejected" },
];
