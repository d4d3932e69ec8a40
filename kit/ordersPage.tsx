/*
 * Runs the complete orders page on generated records, without a network. The chosen size decides
 * how many records sellFor makes; the resulting orders, sales and layaways are kept in state and
 * spread into the page. A button appends one more sale to that state, so the page receives new
 * data while it is open. Notices from the page and from its shell end up in the same output
 * element.
 */
import { useState } from "react";
import type { Fields } from "../src/core/rules/cloudValues";
import type { TeamProfile } from "../src/core/rules/profiles";
import type { StoreRow } from "../src/core/rules/storeRow";
import { createOrderReader } from "../src/orders/list/orderReader";
import { OrdersPage } from "../src/orders/screen/OrdersPage";
import { createTestShell } from "../src/pos/testing/posShell";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { Section } from "./Section";

/**
 * The value is the number of records. At 170 seconds apart, 30 of them cover under an hour and a
 * half and 50,000 about 98 days.
 */
const SIZES = [
  { value: 0, label: "Ninguno" },
  { value: 30, label: "Pocos" },
  { value: 50_000, label: "50.000" },
];

const ADMINISTRATOR: TeamProfile = { id: "ana", storeId: "store", name: "Ana Torres", role: "master", isOwner: true };

/** The whole page of orders, with the sales of a day or of years. */
export function OrdersOfAStore() {
  const [size, setSize] = useState(30);
  // The function form runs sellFor on the first render only. Called directly, it would make up to
  // 50,000 records on every render.
  const [shop, setShop] = useState(() => sellFor(size));
  // createOrderReader is itself the initializer, so one reader is made per mount and stays the
  // same when the size changes or a sale comes in.
  const [reader] = useState(createOrderReader);
  const [notice, setNotice] = useState("");
  const [request, setRequest] = useState<Fields | null>(null);
  const shell = createTestShell({ settings: { isOnline: false }, actions: { showNotification: setNotice } });
  return (
    <Section title="Página de pedidos">
      <div className="flex flex-wrap items-center gap-4">
        <QuorviSegmentedControl
          aria-label="Cantidad de pedidos"
          value={size}
          onChange={(count) => {
            setSize(count);
            // Replaces all records, including sales added by the button.
            setShop(sellFor(count));
          }}
          options={SIZES}
        />
        <QuorviSecondaryButton onClick={() => setShop(sellAgain(shop))}>Entra una venta</QuorviSecondaryButton>
        <output aria-label="Aviso de la página de pedidos" className="text-muted">
          {notice}
        </output>
      </div>
      <OrdersPage
        {...shop}
        activeStoreId="store"
        ordersOnDevice="whole"
        historyOnDevice="whole"
        reader={reader}
        shell={{
          ...shell,
          actions: {
            ...shell.actions,
            // These entries come after the spread and replace those of the test shell. The first
            // three do nothing, and the last returns a fixed account.
            setConfirmDialog() {},
            onQueueOfflineDelivery: async () => {},
            onAddMadeToOrderPayment: async () => {},
            getTransferAccount: () => ({ id: "bank", name: "Banco" }),
          },
        }}
        storeName="Panadería La Espiga"
        storeLogo={NO_LOGO}
        selectedProfile={ADMINISTRATOR}
        isMatrixAdmin
        profiles={PROFILES}
        customers={NOBODY}
        activeInventory={NO_PRODUCTS}
        showNotification={setNotice}
        onEditOrderInCart={({ id }) => setNotice(`Al carrito: ${id}`)}
        restoreOrderDetail={request}
        onRestoreOrderDetailConsumed={() => setRequest(null)}
        onReturnFromOrderDetail={setNotice}
      />
    </Section>
  );
}

/**
 * The lists passed to the page live outside the component so that their identity stays the same
 * from render to render. Literals in the markup would be new arrays each time and look like
 * changed data.
 */
const PROFILES = [ADMINISTRATOR];
const NO_LOGO: readonly string[] = [];
const NOBODY: readonly never[] = [];
const NO_PRODUCTS: readonly never[] = [];

/**
 * Picked by number % 4, so every fourth record has no customer name.
 */
const CUSTOMERS = ["Ana Ruiz", "José Pérez", "María Fernanda Rodríguez de los Ángeles Montoya", ""];
/**
 * Four at 1,000 make the 4,000 of a plain sale. With one breakfast at 89,000 the total is 93,000,
 * so prices here and totals in sellFor must change together.
 */
const bread = { id: "pan", name: "Pan aliñado", price: 1_000, quantity: 4 };
const breakfast = {
  id: "desayuno",
  price: 89_000,
  quantity: 1,
  image: "/pwa-icon-192-v10.png",
  name: "Desayuno sorpresa con globos, flores, fruta de temporada y una tarjeta escrita a mano",
};
const SECONDS_BETWEEN_SALES = 170;

/** The number of open orders in a busy shop. */
const MAX_WAITING = 40;

/** Creates sales of which a fifth are orders and one in twenty was voided. The newest orders wait for the store. */
function sellFor(count: number) {
  // Number 0 is the newest record. Every third one, starting with 0, includes a breakfast. Those
  // with number % 20 equal to 7 are canceled; for the rest the spread of false adds no fields.
  const records = Array.from({ length: count }, (_, number): StoreRow => {
    // Counts back from now, so record 2 is 340 seconds old.
    const date = new Date(Date.now() - number * SECONDS_BETWEEN_SALES * 1_000).toISOString();
    return {
      id: `v${number}`,
      storeId: "store",
      date,
      orderNumber: `QV-${number}`,
      profileId: "ana",
      items: number % 3 ? [bread] : [breakfast, bread],
      total: number % 3 ? 4_000 : 93_000,
      subtotal: number % 3 ? 4_000 : 93_000,
      customerName: CUSTOMERS[number % 4],
      paymentMethod: "Efectivo",
      ...(number % 20 === 7 && { status: "canceled", canceledByRole: "master", cancelReason: "Se cobró dos veces" }),
    };
  });
  // Takes places 0 and 1 of every ten, so 30 records give 6 orders and 24 sales. Canceled records
  // sit at places ending in 7 and are therefore always sales. In the map after the filter, place
  // counts orders only: the first 40 alternate between pending_shipping and pending_delivery, and
  // later ones are delivered.
  const isOrder = (_: StoreRow, place: number) => place % 10 < 2;
  return {
    orders: records.filter(isOrder).map((order, place) => ({
      ...order,
      shipping: { enabled: true, amount: 9_000, city: "Cali" },
      paymentMethod: "Contra entrega",
      status: place >= MAX_WAITING ? "delivered" : place % 2 ? "pending_delivery" : "pending_shipping",
    })),
    sales: records.filter((sale, place) => !isOrder(sale, place)),
    layaways: [],
  };
}

/** Adds a sale as if it came from another till. */
function sellAgain(shop: ReturnType<typeof sellFor>): ReturnType<typeof sellFor> {
  // The length grows with each added sale, so ids do not repeat: after 24 sales come n24 and n25.
  // The letter n keeps them apart from the v ids of sellFor.
  const number = shop.sales.length;
  const sale = { id: `n${number}`, storeId: "store", date: new Date().toISOString(), orderNumber: `QV-N${number}` };
  // Builds a new array and leaves the old one untouched, while orders keeps its identity. The sale
  // goes to the end although it is the newest and sellFor puts the newest first, so the page
  // cannot rely on the order of the list.
  return { ...shop, sales: [...shop.sales, { ...sale, items: [bread], total: 4_000, paymentMethod: "Tarjeta" }] };
}
