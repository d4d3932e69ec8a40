/*
 * Shows the finance page over an invented shop and plays the part of the program around it.
 * useShop owns the records and the actions that change them; the component adds the switches for
 * readiness and restaurant mode and joins it all into one shell. What the page saves goes through
 * an action into the shop's state and comes back to it as new data.
 */
import { useMemo, useState } from "react";
import { FinancePage } from "../src/finance/FinancePage";
import type { FinanceShell } from "../src/finance/panel/financePanel";
import { createFinanceReader } from "../src/finance/panel/financeReader";
import type { FinanceRecord, FinanceSale } from "../src/finance/records/financeRecord";
import type { InventoryProduct } from "../src/goods/model/productRecord";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";

const SIZES = [
  { value: 0, label: "Ninguna" },
  { value: 30, label: "Pocas" },
  { value: 50_000, label: "50.000" },
];

/** The whole page of finances, with the sales of a day or of years. */
export function FinancesOfAStore() {
  // Kept apart from the data, since added sales change the number of sales but not the chosen
  // option. It starts with the same 30 that useShop starts with.
  const [size, setSize] = useState(30);
  const [isReady, setIsReady] = useState(true);
  const [restaurantMode, setRestaurantMode] = useState(false);
  const [notice, setNotice] = useState("");
  const { data, actions, openShop, sell } = useShop(setNotice);
  const [reader, setReader] = useState(createFinanceReader);
  // Memoized so that a new notice alone doesn't give the page a new shell. The fixed settings are
  // outside the component and need no dependency.
  const shell = useMemo<FinanceShell>(
    () => ({
      data: { ...data, areRecordsReady: isReady, lacksRecords: false, isAddingUp: false },
      actions,
      settings: { ...settings, restaurantMode },
    }),
    [data, actions, isReady, restaurantMode],
  );
  return (
    <Section title="Página de finanzas">
      <div className="flex flex-wrap items-center gap-4">
        <QuorviSegmentedControl
          aria-label="Cantidad de ventas"
          value={size}
          onChange={(count) => {
            setSize(count);
            openShop(count);
          }}
          options={SIZES}
        />
        <QuorviSwitch
          label="Restaurante"
          checked={restaurantMode}
          onChange={({ target }) => setRestaurantMode(target.checked)}
        />
        <QuorviSwitch
          label="Aún leyendo"
          checked={!isReady}
          onChange={({ target }) => {
            // The switch says "still reading", so it is the opposite of isReady. The page's key
            // follows isReady, so each change mounts the page afresh.
            setIsReady(!target.checked);
            // React takes a function given to a setter as an updater: it calls createFinanceReader
            // and stores the new reader that it returns.
            setReader(createFinanceReader);
          }}
        />
        <QuorviSecondaryButton onClick={sell}>Entra otra venta</QuorviSecondaryButton>
        <output aria-label="Aviso de la página de finanzas" className="text-muted">
          {notice}
        </output>
      </div>
      <FinancePage key={String(isReady)} shell={shell} reader={reader} requests={noRequests} />
    </Section>
  );
}

const noRequests = {
  restoreSaleDetail: null,
  onRestoreSaleDetailConsumed() {},
  openDebtManagerSignal: 0,
  onDebtManagerSignalConsumed() {},
};

/**
 * The type leaves out restaurantMode, so the component has to supply it when it builds the shell.
 */
const settings: Omit<FinanceShell["settings"], "restaurantMode"> = {
  activeStoreId: "store",
  countryCode: "CO",
  currencyCode: "COP",
  financesClosedAt: "",
  selectedProfile: { id: "ana", storeId: "store", name: "Ana Torres", role: "master", isOwner: true },
  canRegisterWalletIncome: true,
  cashOnDeliveryAutoDiscount99Envios: true,
};

/**
 * The callback has to keep its identity between renders, as a state setter does; otherwise the
 * actions and the shell are rebuilt each time.
 */
function useShop(showNotification: (notice: string) => void) {
  const [data, setData] = useState(() => createShop(30));
  const actions = useMemo<FinanceShell["actions"]>(() => {
    // Replaces the record with the same id or adds it, and either way it ends up last. The update
    // builds on the latest state, so several calls in a row all take effect.
    const keep = (record: FinanceRecord) =>
      setData((shop) => ({
        ...shop,
        storeFinances: [...shop.storeFinances.filter(({ id }) => id !== record.id), record],
      }));
    const remove = (ids: string | readonly string[]) =>
      setData((shop) => ({ ...shop, storeFinances: shop.storeFinances.filter(({ id }) => !ids.includes(id)) }));
    return {
      showNotification,
      // Runs the confirmed action at once, without asking.
      setConfirmDialog: ({ action }) => void action?.(),
      async onPersistFinance(record) {
        // An empty id also gets a new one. The record is returned because the caller can't know
        // that id otherwise.
        const kept = { ...record, id: record.id || crypto.randomUUID() };
        keep(kept);
        return kept;
      },
      onLocalFinanceCreated: keep,
      async onKeepDebtMoney(_storeId, _debtIds, { saved, removed }) {
        // Removal comes first, so a record that is both in removed and in saved stays, in its
        // saved form.
        remove(removed.map(({ id }) => id));
        for (const finance of saved) keep(finance);
      },
      async onDeleteFinanceWithdrawal({ id }) {
        remove([id]);
        return true;
      },
      onCashOnDeliveryAutoDiscountChange: async (isEnabled) => isEnabled,
      onRefreshFinances: async () => {},
      canReachCloud: () => false,
      onResetYear: async () => false,
      onOpenCustomer: ({ customerName }) => showNotification(`Cliente: ${customerName}`),
      onOpenRestaurantAccounts: () => showNotification("Cuentas abiertas"),
    };
  }, [showNotification]);
  return {
    data,
    actions,
    // Builds the whole shop anew, so added sales and saved finances are gone.
    openShop: (count: number) => setData(createShop(count)),
    /** Adds a sale as if it came from another till. */
    sell: () =>
      setData((shop) => ({ ...shop, storeSales: [...shop.storeSales, createSale(-shop.storeSales.length - 1)] })),
  };
}

const SECONDS_BETWEEN_SALES = 170;
/**
 * createSale picks with the fixed divisors 4, 3 and 4, the lengths of these three lists. Change a
 * divisor together with its list.
 */
const CUSTOMERS = ["Ana Ruiz", "José Pérez", "María Fernanda Rodríguez de los Ángeles Montoya", ""];
const METHODS = ["Efectivo", "Transferencia", "Tarjeta"];
const SOURCES = ["table", "delivery", "pickup", ""];

function createSale(number: number): FinanceSale {
  // Sales from another till have negative numbers, after 30 sales -31 and then -32, so their ids
  // can't clash with the first ones. The lower limit of 0 dates them now instead of in the future.
  const date = new Date(Date.now() - Math.max(0, number) * SECONDS_BETWEEN_SALES * 1_000).toISOString();
  // The remainder of a negative number would be negative and pick nothing. Sale -31 has place 31:
  // no customer name, "Transferencia" and no restaurant source.
  const place = Math.abs(number);
  return {
    id: `v${number}`,
    storeId: "store",
    date,
    orderNumber: `QV-${number}`,
    total: 4_000,
    status: "completed",
    items: [{ id: "pan", name: "Pan aliñado", price: 1_000, cost: 620, quantity: 4 }],
    customerName: CUSTOMERS[place % 4],
    paymentMethod: METHODS[place % 3],
    restaurantSource: SOURCES[place % 4],
  };
}

/** Creates a shop in which one in ten sales was an order. */
function createShop(count: number): Omit<FinanceShell["data"], "areRecordsReady" | "lacksRecords" | "isAddingUp"> {
  const storeSales = Array.from({ length: count }, (_, number) => createSale(number));
  const products: InventoryProduct[] = [{ id: "pan", name: "Pan aliñado", price: 1_000, cost: 620, stock: 40 }];
  const date = new Date().toISOString();
  const withdrawal = { type: "profit", amount: 12_000, walletId: "cash", note: "Arriendo", profileName: "Ana", date };
  // With 30 sales the orders come from places 0, 10 and 20; order pv10 points back to sale v10. A
  // count of 0 also leaves out the withdrawal and the product, but the drawers stay. The second
  // drawer has no cash amount.
  return {
    storeSales,
    storeOrders: storeSales
      .filter((_, place) => place % 10 === 0)
      .map((sale) => ({ ...sale, id: `p${sale.id}`, saleId: sale.id, paymentStatus: "paid" })),
    storeFinances: count ? [{ id: "retiro", storeId: "store", ...withdrawal }] : [],
    activeInventory: count ? products : [],
    drawers: [
      { shiftId: "de-ana", name: "Ana", isOwn: true, cash: 180_000 },
      { shiftId: "de-luis", name: "Luis", isOwn: false },
    ],
    summaries: { financeYear: null, salesMonth: null, ordersMonth: null },
  };
}
