import { getDocFromServer } from "firebase/firestore";
import { accountDoc } from "../../../core/backend/accountPaths";
import { toText } from "../../../core/rules/text";
import { workAtOnce } from "../../../core/runtime/slices";
import { compareAccounts } from "../../../finance/panel/accountsBalance";
import { type FinancePanel, type FinanceShell, NO_FINANCE_WINDOWS } from "../../../finance/panel/financePanel";
import { createFinanceReader } from "../../../finance/panel/financeReader";
import { withdrawCashOnDeliveryBalance } from "../../../finance/panel/operations/cashOnDelivery";
import { withdrawDeliveryBalance } from "../../../finance/panel/operations/deliveryWithdrawal";
import {
  createWalletAccountForm,
  editWalletAccount,
  saveWalletAccount,
  type WalletAccountForm,
} from "../../../finance/panel/operations/walletAccount";
import { registerWalletMovement } from "../../../finance/panel/operations/walletMovement";
import {
  confirmDeleteFinanceWithdrawal,
  registerFinanceWithdrawal,
} from "../../../finance/panel/operations/withdrawal";
import { createSalesHistoryView } from "../../../finance/panel/salesHistory/salesHistoryView";
import { readSummaryFigures } from "../../../finance/panel/summaryFigures";
import { exportYearCloseWorkbook } from "../../../finance/yearClose/exportYear";
import { keepDebtMoney } from "../../actions/debtMoney";
import { finishPendingDeletions } from "../../actions/deleteRecordWithUndo";
import { deleteFinanceMovement, persistFinanceLocalFirst, setCashOnDeliveryAutoDiscount } from "../../actions/finances";
import { onLocalFinanceCreated } from "../../actions/localRecords";
import { resetYearOfStore } from "../../actions/resetYear";
import { catchUpLocalSummaries } from "../../loading/localSummaries";
import { setNotification, showNotification, useNotices } from "../../services/notices";
import { mergeRowsIntoState, useCollections } from "../../state/collections";
import { useLocalSummaries } from "../../state/localSummaries";
import { useSession } from "../../state/session";
import { getStoreOrders, getStoreRecords, getStoreSales } from "../../state/storeRecords";
import { getActiveStore } from "../../state/storeViews";
import { countDrawers, findTurn, staff } from "./counter";

/** The page of finances, and what its owner does there. */

const waiting: unknown[] = [];

/** Kept between two visits, as the page's own. */
const reader = createFinanceReader();
const period = { kind: "month", offset: 0 } as const;

const actions: FinanceShell["actions"] = {
  showNotification,
  setConfirmDialog: ({ action }) => waiting.push(action?.()),
  onPersistFinance: persistFinanceLocalFirst,
  onLocalFinanceCreated,
  onKeepDebtMoney: keepDebtMoney,
  onDeleteFinanceWithdrawal: deleteFinanceMovement,
  onCashOnDeliveryAutoDiscountChange: setCashOnDeliveryAutoDiscount,
  onRefreshFinances: async () => {},
  canReachCloud: () => navigator.onLine,
  onResetYear: resetYearOfStore,
  onOpenCustomer() {},
};

/** The owner chooses their profile. With a network the device knows the store's own record then. */
export async function openAsOwner(): Promise<void> {
  useSession.setState({ selectedProfile: staff.alma });
  if (navigator.onLine) await readStore();
}

/** What the page follows all the time while there is a network. */
export async function readStore(): Promise<void> {
  const { activeStoreId: id } = useSession.getState();
  const store = await getDocFromServer(accountDoc("stores", id));
  mergeRowsIntoState("stores", [{ ...store.data(), id }]);
}

function openPage(): FinancePanel {
  useSession.setState({ isOnline: navigator.onLine });
  const session = useSession.getState();
  const { activeStoreId: storeId } = session;
  const { sales, orders, finances, inventory, stores } = useCollections.getState();
  const store = getActiveStore(session, { stores });
  const records = {
    storeSales: getStoreSales(sales, storeId),
    storeOrders: getStoreOrders(orders, storeId),
    storeFinances: getStoreRecords(finances, storeId),
    activeInventory: getStoreRecords(inventory, storeId),
  };
  const [countryCode, financesClosedAt] = ["CO", toText(store?.financesClosedAt)];
  const request = { ...records, countryCode, autoDiscount99Envios: true, closedAt: financesClosedAt };
  return {
    shell: {
      data: {
        ...records,
        drawers: [],
        areRecordsReady: true,
        lacksRecords: false,
        isAddingUp: false,
        summaries: useLocalSummaries.getState(),
      },
      settings: {
        activeStoreId: storeId,
        countryCode,
        currencyCode: "COP",
        selectedProfile: session.selectedProfile,
        canRegisterWalletIncome: true,
        restaurantMode: false,
        cashOnDeliveryAutoDiscount99Envios: true,
        financesClosedAt,
      },
      actions,
    },
    figures: { ...workAtOnce(reader.read(request)), profitPeriod: period },
    cashOnDeliveryPeriod: { ...period, choose() {}, shift() {} },
    salesHistoryView: createSalesHistoryView(),
    windows: NO_FINANCE_WINDOWS,
    show() {},
  };
}

/** Presses a button of the page. Gives what the person hears. */
async function work(press: (panel: FinancePanel) => unknown): Promise<string> {
  setNotification(null);
  await press(openPage());
  await Promise.all(waiting.splice(0));
  return useNotices.getState().notification?.msg ?? "";
}

/** What the page shows, in whole units: each account by its id, and what stands against them. */
export function readMoney(): Record<string, number> {
  const { figures } = openPage();
  const { inAccounts, available, ...balance } = compareAccounts(figures);
  const shown = {
    ...Object.fromEntries(figures.paymentWallets.map((account) => [account.id, account.balance])),
    ...balance,
    profit: figures.availableProfit,
    capital: figures.availableCapital,
    stock: figures.inventoryCapital ?? Number.NaN,
    drawer: countOpenDrawer(),
  };
  return Object.fromEntries(Object.entries(shown).map(([name, amount]) => [name, Math.round(amount)]));
}

/** What it shows as sold and earned in the last months, with this one at the end. */
export function readMonths(count: number) {
  const { sumPeriod } = openPage().figures;
  return Array.from({ length: count }, (_, place) => {
    const { revenue = 0, profit = 0 } = sumPeriod({ kind: "month", offset: place + 1 - count }) ?? {};
    return { revenue, profit };
  });
}

/** What it shows in its first moment, before it has read the records. */
export async function readFirstMoney(): Promise<Record<string, number>> {
  await catchUpLocalSummaries(useSession.getState().activeStoreId, "first-figures");
  const { availableProfit, availableCapital, inventoryCapital, cashOnDeliveryWallet } = readSummaryFigures(
    openPage().shell,
  );
  return {
    profit: Math.round(availableProfit),
    capital: Math.round(availableCapital),
    stock: Math.round(inventoryCapital ?? Number.NaN),
    collected: Math.round(cashOnDeliveryWallet.balance),
  };
}

/** The owner's. */
function countOpenDrawer(): number {
  return countDrawers()[findTurn()?.id ?? ""] ?? 0;
}

/** Sets an account up, or corrects it. */
export const saveAccount = (id: string, typed: Partial<WalletAccountForm>) =>
  work((panel) => {
    const account = panel.figures.paymentWallets.find((known) => known.id === id);
    const form = account ? editWalletAccount(account) : createWalletAccountForm();
    return saveWalletAccount(panel, { ...form, id, configFinanceId: id, ...typed });
  });

export const setUpAccount = (id: string, openingBalance: number) =>
  saveAccount(id, { name: id, openingBalance: String(openingBalance) });

/** Takes money out, from the drawer of this turn if it is cash that lies there. */
export const withdraw = (account: "profit" | "capital", amount: number, sourceWalletId: string, shiftId = "") =>
  work((panel) => {
    const form = { account, amount: String(amount), reason: "Arriendo", sourceWalletId, shiftId, keepsReason: false };
    return registerFinanceWithdrawal(panel, form);
  });

/** Deletes the last withdrawal of this amount. */
export const deleteWithdrawal = (amount: number) =>
  work((panel) => {
    const withdrawal = panel.figures.financeMovements.findLast((movement) => movement.amount === amount);
    if (withdrawal) confirmDeleteFinanceWithdrawal(panel, withdrawal);
  });

/** Puts money into an account by hand ("credit"), or takes it out ("debit"). */
export const moveByHand = (walletId: string, direction: "credit" | "debit", amount: number) =>
  work((panel) => registerWalletMovement(panel, { walletId, direction, amount: String(amount), note: "" }));

/** What the carrier has collected at buyers' doors comes into an account. */
export const receiveCollected = (amount: number, arrivalWalletId: string) =>
  work((panel) => withdrawCashOnDeliveryBalance(panel, { amount: String(amount), note: "", arrivalWalletId }));

export const payCourier = (amount: number, sourceWalletId: string) =>
  work((panel) => withdrawDeliveryBalance(panel, { amount: String(amount), note: "", sourceWalletId }));

/** Takes from the cloud too what somebody has deleted, once they can't have it back any more. */
export function finishDeletions(): Promise<void> {
  useSession.setState({ isOnline: navigator.onLine });
  return finishPendingDeletions();
}

/** Saves the year's workbook, and then empties the books. */
export const closeYear = () =>
  work(async ({ shell }) => {
    const { year } = await exportYearCloseWorkbook(shell);
    await resetYearOfStore(year);
  });
