import { ScreenLoading } from "../ui/ScreenLoading";
import { useIsWideScreen } from "../ui/useIsWideScreen";
import { CustomOrderDetailsDialog } from "./afterSale/customOrder/CustomOrderDetailsDialog";
import { ReceiptPrompt } from "./afterSale/ReceiptPrompt";
import { CartPanel } from "./cart/CartPanel";
import { QuickSaleForm } from "./cart/manual/QuickSaleForm";
import { useCounterKeys } from "./counterKeys";
import { StaleReservationNotice } from "./inbox/StaleReservationNotice";
import { useCatalogInboxRequest } from "./inbox/useCatalogInboxRequest";
import { PosTopBar } from "./layout/PosTopBar";
import { CartPromptDialogs } from "./products/configurator/CartPromptDialogs";
import { ProductPanel } from "./products/ProductPanel";
import { ProductSearchSheet } from "./products/ProductSearchSheet";
import { CashOpeningScreen } from "./register/CashOpeningScreen";
import { findOpenTurn } from "./register/cashTurns";
import { useNeedsDrawer } from "./register/useNeedsDrawer";
import { SaleDialogs } from "./SaleDialogs";
import type { PosShell } from "./sale/posShell";
import { useKnownSavedCarts } from "./savedCarts/useSavedCarts";
import { CodeReader } from "./scanning/CodeReader";
import { SettlementScreen } from "./settlement/SettlementScreen";
import { GuidePrompt } from "./shipping/GuidePrompt";
import { SecondParcelDialog } from "./shipping/SecondParcelDialog";
import { ShippingAccount } from "./shipping/ShippingAccount";
import { PosSaleProvider, usePosShell } from "./state/PosSaleProvider";
import { usePosBackOrder } from "./state/posBackOrder";
import { usePosEffects } from "./state/posEffects";
import { useInvoiceCart } from "./state/useInvoiceCart";
import { useKeptSale } from "./state/useKeptSale";
import { useOrderEditRequest } from "./state/useOrderEditRequest";
import { useUnansweredTicket } from "./tableService/useUnansweredTicket";

interface PosSaleScreenProps {
  shell: PosShell;
  /** Names the person and the store. Each has a sale of their own, also after a reload. */
  draftScope: string;
  /** The name that earlier versions gave it. A sale that is still stored there is taken over. */
  formerDraftScope?: string;
}

/**
 * Created once, so that it stays the same element. Its parts select what they show, and a new sale redraws only those.
 */
const till = (
  <>
    <Till />
    <ShippingAccount />
  </>
);

/** The counter: what the shop sells on one side, the sale on the other. */
export function PosSaleScreen({ shell, draftScope, formerDraftScope }: PosSaleScreenProps) {
  const sale = useKeptSale(draftScope, formerDraftScope);
  const { selectedProfile, restaurantMode } = shell.settings;
  if (!selectedProfile) {
    const wanted = restaurantMode ? "comenzar el servicio" : "abrir la caja";
    return <p className="p-8 text-center text-muted">Selecciona un perfil para {wanted}.</p>;
  }
  return (
    // Another sale starts with a screen of its own.
    <PosSaleProvider key={draftScope} sale={sale} shell={shell}>
      {till}
    </PosSaleProvider>
  );
}

/** In a store that works with shifts, nobody sells before theirs is open. */
function Till() {
  const needsDrawer = useNeedsDrawer();
  const hasOpenTurn = usePosShell((shell) => findOpenTurn(shell) !== undefined);
  const areShiftsKnown = usePosShell(({ data }) => data.areShiftsKnown);
  const inventoryEnabled = usePosShell(({ settings }) => settings.inventoryEnabled);
  const settlement = usePosShell(({ data }) => data.restaurantSettlement);
  if (needsDrawer && !hasOpenTurn) {
    return areShiftsKnown ? <CashOpeningScreen /> : <ScreenLoading label="Cargando caja..." />;
  }
  if (settlement) return <SettlementScreen key={settlement.nonce} settlement={settlement} />;
  return (
    <>
      {inventoryEnabled ? <Counter /> : <QuickSale />}
      <SaleDialogs />
      <ReceiptPrompt />
    </>
  );
}

function QuickSale() {
  useCatalogInboxRequest();
  return (
    <div data-quorvi-pos-root="true" className="flex h-full min-h-0 flex-col">
      <PosTopBar />
      <QuickSaleForm />
    </div>
  );
}

/**
 * The layout of the counter. On a phone the sale takes the whole screen, and the search brings the products. Where
 * there is room for everything, the sale has the whole height, and the bar lies above the products only.
 */
function Counter() {
  useCounterKeys();
  usePosEffects();
  usePosBackOrder();
  useOrderEditRequest();
  useInvoiceCart();
  useKnownSavedCarts();
  useCatalogInboxRequest();
  useUnansweredTicket();
  const isWideScreen = useIsWideScreen();
  return (
    <>
      <div
        data-quorvi-pos-root="true"
        data-quorvi-pos-shell="true"
        className="grid h-full min-h-0 grid-rows-[auto_minmax(0,1fr)] md:grid-cols-[minmax(0,1fr)_min(24rem,48%)] xl:grid-cols-[minmax(0,1fr)_min(26.25rem,50%)]"
      >
        <PosTopBar className="md:col-span-2 xl:col-span-1" />
        {isWideScreen && (
          <div data-quorvi-pos-products="true" className="min-h-0 min-w-0 bg-surface-2">
            <ProductPanel />
          </div>
        )}
        <CartPanel className="min-w-0 border-line md:border-l xl:col-start-2 xl:row-span-2 xl:row-start-1" />
      </div>
      <ProductSearchSheet />
      <CartPromptDialogs />
      <CodeReader />
      <CustomOrderDetailsDialog />
      <GuidePrompt />
      <SecondParcelDialog />
      <StaleReservationNotice />
    </>
  );
}
