import { Truck } from "lucide-react";
import { DrawerControls } from "../register/DrawerControls";
import { openCartShippingQuote } from "../shipping/openCartShippingQuote";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { ListsMenu } from "./ListsMenu";
import { getRestaurantOrderEntryCopy } from "./orderEntryCopy";
import { useListEntries } from "./useListEntries";

/** The bar above the sale: the drawer's cash, what the screen is used for, and the cashier's lists. */
export function PosTopBar({ className = "" }: { className?: string }) {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const { entries, pendingCount } = useListEntries();
  return (
    <div
      data-quorvi-pos-topbar="true"
      className={`border-line border-b bg-surface px-3 py-1.5 xl:px-4 xl:py-3 ${className}`}
    >
      {/* The page shows no title. Whoever listens to it looks for one. */}
      <h1 className="sr-only">{restaurantMode ? "Pedido" : "Ventas"}</h1>
      <div
        data-quorvi-pos-top-actions="true"
        className="flex min-h-11 flex-wrap items-center gap-2 min-[80rem]:flex-nowrap"
      >
        <DrawerControls />
        <SessionChip />
        <QuoteButton />
        {entries.length > 0 && (
          <ListsMenu label={restaurantMode ? "Pedidos" : "Listas"} entries={entries} pendingCount={pendingCount} />
        )}
      </div>
    </div>
  );
}

/** 99Envios is asked about a cart: a restaurant sends nothing, and where nothing is listed there is none. */
function QuoteButton() {
  const stores = usePosStores();
  const isShown = usePosShell(
    ({ settings }) => settings.hasEnvios99 && settings.inventoryEnabled && !settings.restaurantMode,
  );
  if (!isShown) return null;
  return (
    <button
      type="button"
      title="Cotiza envio"
      data-quorvi-pos-top-control="true"
      onClick={() => openCartShippingQuote(stores)}
      className="flex min-h-11 flex-1 items-center justify-center gap-1.5 rounded-control border border-line bg-surface px-0.5 font-semibold leading-tight md:gap-2 md:px-3 hover:border-ink xl:order-last xl:flex-none"
    >
      <Truck size={18} aria-hidden className="max-md:hidden" />
      <span data-quorvi-pos-top-control-label="true">Cotiza Envio</span>
    </button>
  );
}

/** Says in which role somebody works. A cashier with a drawer of their own in a shop needs no word for it. */
function SessionChip() {
  const { restaurantMode, sellerMode, cashierMode } = usePosShell(({ settings }) => settings);
  const tableOrder = usePosSale(({ serviceMode }) => serviceMode === "table");
  if (cashierMode && !sellerMode && !restaurantMode) return null;
  const shopSession = sellerMode ? "Vendedor" : "Venta General";
  return (
    <span
      data-quorvi-pos-session-chip="true"
      data-quorvi-pos-top-control="true"
      className="flex min-h-11 flex-1 items-center justify-center rounded-control bg-surface-2 text-center font-medium text-small xl:flex-none xl:px-3"
    >
      <span data-quorvi-pos-top-control-label="true">
        {restaurantMode ? getRestaurantOrderEntryCopy({ tableOrder, sellerMode }).session : shopSession}
      </span>
    </span>
  );
}
