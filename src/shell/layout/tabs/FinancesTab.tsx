import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { generateShortId } from "../../../core/rules/codes";
import type { TeamProfile } from "../../../core/rules/profiles";
import { normalizeStoreCountryCode } from "../../../core/rules/storeCountry";
import { readStoreCurrency } from "../../../core/rules/storeCurrency";
import { toText } from "../../../core/rules/text";
import { FinancePage } from "../../../finance/FinancePage";
import type { FinanceShell } from "../../../finance/panel/financePanel";
import { createFinanceReader } from "../../../finance/panel/financeReader";
import type { FinanceRecord } from "../../../finance/records/financeRecord";
import { enqueueOutboxOperation } from "../../../local-first/outbox";
import { prepareRecord } from "../../../local-first/recordCache";
import { deleteRecordWithUndo } from "../../actions/deleteRecordWithUndo";
import { beginLocalChange } from "../../actions/localChange";
import { onLocalFinanceCreated } from "../../actions/localRecords";
import { openCustomerInCrm } from "../../actions/openCustomer";
import { removeRecordFromState } from "../../actions/record";
import { saveStoreSettings } from "../../actions/saveStoreSettings";
import { refreshFinanceData } from "../../loading/financeRefresh";
import { useWholeList } from "../../loading/wholeLists";
import { setConfirmDialog, showNotification } from "../../services/notices";
import type { AccessFlags } from "../../settings/accessFlags";
import { canReachCloud } from "../../state/cloudSession";
import { useCollections } from "../../state/collections";
import { useLocalSummaries } from "../../state/localSummaries";
import { useOpenStore } from "../../state/openStore";
import { useSession } from "../../state/session";
import { createStoreMemory } from "../../state/storeMemory";
import { getStoreOrders, getStoreRecords, getStoreSales } from "../../state/storeRecords";
import { isMatrixAdmin } from "../../state/storeViews";
import { requestOutboxSync } from "../../sync/outboxSync";

const getFinanceReader = createStoreMemory(createFinanceReader);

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
  const canRegisterWalletIncome = useSession(isMatrixAdmin);
  const data = useFinanceData(store.id);
  const shell = useMemo<FinanceShell>(
    () => ({
      data,
      settings: {
        activeStoreId: store.id,
        countryCode: normalizeStoreCountryCode(store),
        currencyCode: readStoreCurrency(store).currencyCode,
        selectedProfile: profile,
        canRegisterWalletIncome,
        restaurantMode: flags.restaurantMode,
        cashOnDeliveryAutoDiscount99Envios: store.cashOnDeliveryWalletAutoDiscount99Envios !== false,
        financesClosedAt: toText(store.financesClosedAt),
      },
      actions,
    }),
    [data, store, profile, flags, canRegisterWalletIncome],
  );
  return <FinancePage shell={shell} reader={getFinanceReader(store.id)} />;
}

/** The figures come from summaries until the device has read all that the store ever sold. */
function useFinanceData(storeId: string): FinanceShell["data"] {
  const lists = useCollections(
    useShallow((collections) => ({
      storeSales: getStoreSales(collections.sales, storeId),
      storeOrders: getStoreOrders(collections.orders, storeId),
      storeFinances: getStoreRecords(collections.finances, storeId),
      activeInventory: getStoreRecords(collections.inventory, storeId),
    })),
  );
  const localFinanceSummary = useLocalSummaries(({ financeYear }) => financeYear);
  const completeness = [
    useWholeList("finances", storeId),
    useWholeList("orders", storeId),
    useWholeList("sales", storeId),
    useWholeList("inventory", storeId),
  ];
  const areRecordsReady = !completeness.includes("reading");
  return useMemo(
    () => ({ ...lists, localFinanceSummary, areRecordsReady }),
    [lists, localFinanceSummary, areRecordsReady],
  );
}

async function persistFinance(given: Partial<FinanceRecord>): Promise<FinanceRecord> {
  const { storeId, author, show } = beginLocalChange();
  const now = new Date().toISOString();
  const finance = { createdAt: now, updatedAt: now, ...given, id: given.id || generateShortId(), storeId };
  const record = prepareRecord("finances", storeId, finance);
  const change = { storeId, entityType: "finance", operationType: "upsert", entityId: finance.id } as const;
  await enqueueOutboxOperation({ ...change, ...author, payload: { finance } }, [{ storeName: "finances", record }]);
  show("finances", record);
  requestOutboxSync();
  return finance;
}

const actions: FinanceShell["actions"] = {
  showNotification,
  setConfirmDialog,
  onPersistFinance: persistFinance,
  onLocalFinanceCreated,
  onLocalFinanceDeleted(ids) {
    for (const id of [ids].flat()) removeRecordFromState("finances", id);
  },
  async onDeleteFinanceWithdrawal(record) {
    await deleteRecordWithUndo("finances", record.id, record);
    return true;
  },
  async onCashOnDeliveryAutoDiscountChange(isEnabled) {
    await saveStoreSettings({ cashOnDeliveryWalletAutoDiscount99Envios: isEnabled });
    return true;
  },
  onRefreshFinances: refreshFinanceData,
  canReachCloud,
  onResetYear: async () => false,
  onOpenCustomer: openCustomerInCrm,
};
