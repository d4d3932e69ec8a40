/*
 * Builds what the finance page works with: the store's records and summaries, its settings and the
 * actions open to this person. useFinanceData turns the state of four lists into flags that say
 * how far the figures can be relied on, and withholds the summaries while they are still being
 * added up. The shell is memoized on all of this, while one-time requests, such as opening a sale,
 * are passed separately and reset once they have been answered.
 */
import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { TeamProfile } from "../../../core/rules/profiles";
import { normalizeStoreCountryCode } from "../../../core/rules/storeCountry";
import { readStoreCurrency } from "../../../core/rules/storeCurrency";
import { toText } from "../../../core/rules/text";
import { FinancePage } from "../../../finance/FinancePage";
import type { FinanceShell } from "../../../finance/panel/financePanel";
import { createFinanceReader } from "../../../finance/panel/financeReader";
import type { FinanceSale } from "../../../finance/records/financeRecord";
import { keepDebtMoney } from "../../actions/debtMoney";
import { deleteFinanceMovement, persistFinanceLocalFirst, setCashOnDeliveryAutoDiscount } from "../../actions/finances";
import { onLocalFinanceCreated } from "../../actions/localRecords";
import { openCustomerInCrm } from "../../actions/openCustomer";
import { resetYearOfStore } from "../../actions/resetYear";
import { openTab } from "../../actions/selectTab";
import { refreshFinanceData } from "../../loading/financeRefresh";
import { useReachableDrawers } from "../../loading/reachableDrawers";
import { useWholeList } from "../../loading/wholeLists";
import { setConfirmDialog, showNotification } from "../../services/notices";
import { useToday } from "../../services/today";
import type { AccessFlags } from "../../settings/accessFlags";
import { canReachCloud } from "../../state/cloudSession";
import { useCollections } from "../../state/collections";
import { useLocalSummaries } from "../../state/localSummaries";
import { useOpenStore } from "../../state/openStore";
import { useRequests } from "../../state/requests";
import { useSession } from "../../state/session";
import { createStoreMemory } from "../../state/storeMemory";
import { getStoreProducts } from "../../state/storeProducts";
import { getStoreOrders, getStoreRecords, getStoreSales } from "../../state/storeRecords";
import { isMatrixAdmin } from "../../state/storeViews";

/**
 * Shared by all visits and asked by store id at each render, so it has to live outside the
 * component.
 */
const getFinanceReader = createStoreMemory(createFinanceReader);

/**
 * A store is enough here, and the profile may be null. The key then ends in "undefined", and
 * changes once a profile is chosen.
 */
export default function FinancesTab() {
  const { store, profile, flags } = useOpenStore();
  // Another person, or another store, finds nothing open.
  return store && <StoreFinances key={`${store.id}:${profile?.id}`} store={store} profile={profile} flags={flags} />;
}

interface StoreFinancesProps {
  store: StoreRecord;
  profile: TeamProfile | null;
  flags: AccessFlags;
}

function StoreFinances({ store, profile, flags }: StoreFinancesProps) {
  // Governs two things in the shell: registering wallet income, and resetting the year, which has
  // no handler for anybody else.
  const isAdministrator = useSession(isMatrixAdmin);
  const data = useFinanceData(store.id);
  // Draws the page again on a new day: "Hoy" would go on with yesterday's sales.
  useToday();
  // The memo holds as long as its dependencies do, and data is memoized as well for that reason.
  // The day isn't among them, so midnight alone leaves the shell as it is. A store without the
  // cash-on-delivery setting counts as having it on, since just an explicit false turns it off.
  const shell = useMemo<FinanceShell>(
    () => ({
      data,
      settings: {
        activeStoreId: store.id,
        countryCode: normalizeStoreCountryCode(store),
        currencyCode: readStoreCurrency(store).currencyCode,
        selectedProfile: profile,
        canRegisterWalletIncome: isAdministrator,
        restaurantMode: flags.restaurantMode,
        cashOnDeliveryAutoDiscount99Envios: store.cashOnDeliveryWalletAutoDiscount99Envios !== false,
        financesClosedAt: toText(store.financesClosedAt),
      },
      actions: {
        ...actions,
        onResetYear: isAdministrator ? resetYearOfStore : undefined,
        onOpenRestaurantAccounts: flags.canUseOperations ? () => openTab("orders") : undefined,
      },
    }),
    [data, store, profile, flags, isAdministrator],
  );
  // A new object at every render. FinancePage therefore gets a changed prop on a new day, even
  // when shell and reader are the same.
  const requests = {
    restoreSaleDetail: useRequests(({ restoreSaleDetail }) => restoreSaleDetail) as FinanceSale | null,
    onRestoreSaleDetailConsumed,
    openDebtManagerSignal: useRequests(({ openDebtManagerSignal }) => openDebtManagerSignal),
    onDebtManagerSignalConsumed,
  };
  return <FinancePage shell={shell} reader={getFinanceReader(store.id)} requests={requests} />;
}

/**
 * A constant, so the memo in useFinanceData sees the same value for as long as summaries are
 * withheld.
 */
const NO_SUMMARIES: FinanceShell["data"]["summaries"] = { financeYear: null, salesMonth: null, ordersMonth: null };

/** The figures come from summaries until the device has read all that the store ever sold. */
function useFinanceData(storeId: string): FinanceShell["data"] {
  // Compared list by list. A new object at each change of the collections would rebuild the data
  // and, through it, the whole shell.
  const lists = useCollections(
    useShallow((collections) => ({
      storeSales: getStoreSales(collections.sales, storeId),
      storeOrders: getStoreOrders(collections.orders, storeId),
      storeFinances: getStoreRecords(collections.finances, storeId),
      activeInventory: getStoreProducts(collections, storeId),
    })),
  );
  const summaries = useLocalSummaries(
    useShallow(({ financeYear, salesMonth, ordersMonth }) => ({ financeYear, salesMonth, ordersMonth })),
  );
  const drawers = useReachableDrawers();
  const isBehind = useLocalSummaries((state) => state.isBehind);
  // All four hooks run at every render, and the checks below look at the answers together. One
  // list is enough to set a flag for the whole page.
  const completeness = [
    useWholeList("finances", storeId),
    useWholeList("orders", storeId),
    useWholeList("sales", storeId),
    useWholeList("inventory", storeId),
  ];
  // For example, with finances "arriving" and orders "partial" the summaries are withheld, the
  // records aren't ready and some are lacking: isAddingUp and lacksRecords are true,
  // areRecordsReady is false.
  const isNewHere = completeness.includes("arriving");
  // Summaries that are behind are withheld too, even on a device that has its lists.
  // areRecordsReady doesn't look at isBehind, so records can be ready while the adding up goes on.
  const isAddingUp = isNewHere || isBehind;
  // A "partial" list doesn't prevent this. With one partial list and none arriving or being read,
  // the records are ready and lacksRecords is true as well.
  const areRecordsReady = !isNewHere && !completeness.includes("reading");
  const lacksRecords = completeness.includes("partial");
  // The flags and lists are the dependencies, not the completeness array, which is new at every
  // render and would defeat the memo.
  return useMemo(
    // A new device has added up next to nothing so far.
    () => ({
      ...lists,
      drawers,
      summaries: isAddingUp ? NO_SUMMARIES : summaries,
      isAddingUp,
      areRecordsReady,
      lacksRecords,
    }),
    [lists, drawers, summaries, isAddingUp, areRecordsReady, lacksRecords],
  );
}

/**
 * 0 is the state without a request. Without the reset, a later visit would find the old signal and
 * take it for a new one.
 */
const onDebtManagerSignalConsumed = () => useRequests.setState({ openDebtManagerSignal: 0 });
/**
 * Likewise, null keeps a sale that was already shown from opening again on the next visit.
 */
const onRestoreSaleDetailConsumed = () => useRequests.setState({ restoreSaleDetail: null });

/**
 * Needs nothing from a render. The shell adds the two actions that depend on the person's rights
 * after spreading these.
 */
const actions: FinanceShell["actions"] = {
  showNotification,
  setConfirmDialog,
  onPersistFinance: persistFinanceLocalFirst,
  onLocalFinanceCreated,
  onKeepDebtMoney: keepDebtMoney,
  onDeleteFinanceWithdrawal: deleteFinanceMovement,
  onCashOnDeliveryAutoDiscountChange: setCashOnDeliveryAutoDiscount,
  onRefreshFinances: refreshFinanceData,
  canReachCloud,
  onOpenCustomer: openCustomerInCrm,
};
