import { LockKeyhole } from "lucide-react";
import { useMemo } from "react";
import { isRestaurantModeEnabled } from "../../../core/rules/restaurantMode";
import { isStoreInUse } from "../../../core/rules/storeStatus";
import { RestaurantShiftPanel } from "../../../restaurant/account/RestaurantShiftPanel";
import { countOpenOrders } from "../../../restaurant/operations/operationAreas";
import { isRestaurantOrderPaid } from "../../../restaurant/orders/orderContract";
import { RestaurantAnalyticsPanel } from "../../../restaurant/reports/RestaurantAnalyticsPanel";
import { RestaurantMultiSitePanel } from "../../../restaurant/reports/RestaurantMultiSitePanel";
import { isOperationAllowed } from "../../../restaurant/staff/operationCapabilities";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { isMultiStoreProfile } from "../../actions/multiStoreAccess";
import { refreshAnalytics, refreshSites, shiftActions } from "../../actions/restaurantFigures";
import { openTab } from "../../actions/selectTab";
import { switchActiveStore } from "../../actions/switchStore";
import { useRestaurantShift } from "../../loading/restaurantShift";
import { useShownList } from "../../loading/wholeLists";
import { useCollections } from "../../state/collections";
import { readCashier } from "../../state/currentCashier";
import { useInvite } from "../../state/invite";
import { isAccountOwner, useOpenStore } from "../../state/openStore";
import { useRestaurantFigures, useRestaurantOperations } from "../../state/restaurant";
import { useSession } from "../../state/session";
import { getActiveStoreId } from "../../state/storeViews";

/** What the till needs besides the orders. It is drawn by itself, so that the board isn't drawn with it. */
export function RestaurantTillTools() {
  const mayKeepShifts = useRestaurantOperations(
    ({ areCapabilitiesKnown, operations }) =>
      areCapabilitiesKnown && isOperationAllowed(operations.capabilities, "shifts"),
  );
  const canViewAnalytics = useRestaurantOperations(({ operations }) => operations.canViewAnalytics);
  const { analytics, isSummingUp } = useRestaurantFigures();
  return (
    <>
      <OwnDrawer />
      {mayKeepShifts && <Shift />}
      <RestaurantAnalyticsPanel
        allowed={canViewAnalytics}
        summary={analytics}
        loading={isSummingUp}
        onRefresh={refreshAnalytics}
      />
      <Sites canViewAnalytics={canViewAnalytics} />
    </>
  );
}

/**
 * Cashiers who take no orders find the till in no menu: it opens by itself when they charge their first check. And where all
 * guests sit at tables, the till shows no drawer. Both have to count theirs at the end.
 */
function OwnDrawer() {
  const { store } = useOpenStore();
  useShownList("shifts", store?.cashierMode ? store.id : "");
  const hasOpenTurn = useCollections(() => readCashier().shiftId !== undefined);
  if (!hasOpenTurn) return null;
  // A check that still waits at the till would stand before the count. It is on the board, too.
  const count = () => openTab("pos", { tillDialog: "close-turn", restaurantSettlement: null });
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-2 rounded-card border border-line px-4 py-2">
      <span className="font-semibold">Tu caja está abierta</span>
      <QuorviSecondaryButton icon={LockKeyhole} onClick={count}>
        Cerrar caja
      </QuorviSecondaryButton>
    </div>
  );
}

function Shift() {
  const shift = useRestaurantShift();
  const isShiftBusy = useRestaurantFigures((figures) => figures.isShiftBusy);
  // The board has a page of the orders, and an older function doesn't count them.
  const loadedCount = useRestaurantOperations(
    ({ orders }) => countOpenOrders(orders.filter((order) => !isRestaurantOrderPaid(order))).all,
  );
  const openOrderCount = shift?.openOrderCount ?? loadedCount;
  return <RestaurantShiftPanel {...shiftActions} shift={shift} openOrderCount={openOrderCount} loading={isShiftBusy} />;
}

/** The account's other restaurants, for the owner and for people who may work in all stores. */
function Sites({ canViewAnalytics }: { canViewAnalytics: boolean }) {
  const { sites, isComparing } = useRestaurantFigures();
  const stores = useCollections((collections) => collections.stores);
  const invited = useInvite(({ session }) => session);
  const currentStoreId = useSession(getActiveStoreId);
  const allowed = useSession(
    (session) => isMultiStoreProfile(session, invited) || (isAccountOwner(session) && canViewAnalytics),
  );
  const availableSites = useMemo(
    () => stores.filter((store) => isStoreInUse(store) && isRestaurantModeEnabled(store)),
    [stores],
  );
  return (
    <RestaurantMultiSitePanel
      allowed={allowed}
      availableSites={availableSites}
      currentStoreId={currentStoreId}
      summary={sites}
      loading={isComparing}
      onRefresh={refreshSites}
      onOpenSite={switchActiveStore}
    />
  );
}
