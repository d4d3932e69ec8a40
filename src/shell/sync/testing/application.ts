import { setLogLevel } from "firebase/app";
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { getDocFromServer } from "firebase/firestore";
import { chatOutboxHandlers } from "../../../chat/sync/chatOutboxHandlers";
import { setAccountDataOwner } from "../../../core/backend/accountDataOwner";
import { accountDoc } from "../../../core/backend/accountPaths";
import { backendAuth } from "../../../core/backend/backendAuth";
import { compareCloudTime } from "../../../core/backend/cloudTime";
import { type SyncedCollection, syncedCollections } from "../../../core/backend/collectionSettings";
import { dismissOutdatedEdit, OUTDATED_EDIT } from "../../../inventory/sync/outdatedEdit";
import { discardOutboxOperation } from "../../../local-first/discardOperation";
import { listQueuedChanges, readOutboxOperations } from "../../../local-first/outboxQueue";
import { runOutboxSyncExclusive } from "../../../local-first/outboxRunner";
import { setOutboxOperationStatus } from "../../../local-first/outboxStatus";
import type { OutboxOperation } from "../../../local-first/outboxTypes";
import { joinOutboxHandlers } from "../../../local-first/sync/outboxHandlerTable";
import { isOvertakenOrder } from "../../../pos/sync/overtakenOrders";
import type { ReadOptions } from "../../loading/collectionReads";
import { showDeviceList } from "../../loading/deviceLists";
import { readInTurn, refreshCollections } from "../../loading/refreshCollections";
import { syncRemoteChanges } from "../../loading/remoteChanges";
import { outboxHandlers } from "../../outboxHandlers";
import { touchLocalSyncMarkers } from "../../services/localSyncMarkers";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import { createSyncSession } from "../createSyncSession";
import { showOvertakenOrder } from "../refusedChanges";
import { LISTS } from "./storeLists";
import { countSummaries } from "./summaries";

/**
 * The application without its screens, as each device of a test runs it. What the pages do by themselves, such as sending
 * a sale once it is made, happens here when the test says so.
 */
export { letShortSalePass } from "../../../pos/sync/shortSales";
export { listStockNotes } from "../../../pos/sync/stockNotes";
export { listImportReceipts } from "../../../suppliers/imports/importStore";
export { saveCustomerLocalFirst } from "../../actions/customers";
export { persistFinanceLocalFirst } from "../../actions/finances";
export {
  deleteImport,
  enterReceipt,
  followImports,
  refreshImports,
  reverseReceipt,
  saveImport,
} from "../../actions/imports";
export { createCategory } from "../../actions/inventory";
export { saveStorePromotionCampaigns } from "../../actions/promotionCampaigns";
export { saveStoreSettings } from "../../actions/saveStoreSettings";
export {
  cancelSupplierPurchase,
  createSupplierPurchase,
  paySupplierPayable,
  saveSupplier,
} from "../../actions/suppliers";
export { loadProfiles } from "../../loading/teamProfiles";
export { tellSyncOutcome } from "../syncNotices";
export {
  answerDiscount,
  answerRequest,
  askForDiscount,
  askToDelete,
  askToEdit,
  chooseDate,
  listRequests,
} from "./approvals";
export { changeChat, hearChat, openChat, readChat, sendChat, writeToSupport } from "./chats";
export {
  changeTurn,
  countDrawers,
  deleteProduct,
  editSale,
  payCredit,
  proposeDrawer,
  receiveStock,
  repeatEdit,
  sell,
  sellAs,
  stand,
  voidSale,
} from "./counter";
export { deletePayment, registerPayment, undoLastPayment } from "./credits";
export { changeWork, payForWork } from "./customOrders";
export {
  borrow,
  correctPayment,
  deleteDebt,
  payDebt,
  readDebt,
  readDebts,
  synchroniseDebts,
  takeBackPayment,
} from "./debts";
export {
  closeYear,
  deleteWithdrawal,
  finishDeletions,
  moveByHand,
  openAsOwner,
  payCourier,
  readFirstMoney,
  readMoney,
  readMonths,
  readStore,
  receiveCollected,
  saveAccount,
  setUpAccount,
  withdraw,
} from "./finances";
export { chargeFromInbox, confirmTransfer } from "./inbox";
export {
  cook,
  describeRestaurantOrder,
  getLastNotice,
  getOpenNotice,
  listRestaurantOrders,
  moveOrder,
  readOrders,
} from "./kitchen";
export { correctDish, describeTable, keepOrders, sendTableOrder, settleMissing, workAs } from "./kitchenStaff";
export { countOpeningStock } from "./movements";
export { editOrderInCart } from "./orderEdits";
export { placeOrder, takeStep } from "./orders";
export { askForGuide, changeAtTill, makeMissingGuides, sellWithOffer, sendByCarrier } from "./parcels";
export { addProduct, changeProduct, editProduct } from "./productEditor";
export {
  correctCustomer,
  correctImport,
  correctSupplier,
  deleteRecord,
  readImports,
  undoDeletion,
} from "./records";
export { formatStore, makeBackup, mergeBackup, recoverRecord } from "./recovery";
export { addToSavedCart, chargeSavedCart, putAside } from "./savedCarts";
export { closeCount, countShelf } from "./stockCount";
export { changeLastLot, receiveGoods, takeBackGoods } from "./stockroom";
export { compareSummaries } from "./summaries";
export { correctProfile } from "./team";
export { printTicket } from "./ticketPaper";

// The SDK tells of every lost connection, and here there are many.
setLogLevel("silent");

/** The first time, with a connection. From then on the device knows its owner. */
export async function signIn(email: string): Promise<void> {
  const identity = JSON.stringify({ sub: email, email, name: "Alma", email_verified: true });
  await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity));
}

/** What the SDK does by itself each hour. Where the line is dead by then, it waits ever longer before it asks again. */
export async function renewSession(): Promise<void> {
  await backendAuth.currentUser?.getIdToken(true);
}

/** Opens the store with what the device holds. A colleague's device works in another account than its own. */
export async function openStore(storeId: string, ownerUid?: string): Promise<void> {
  await backendAuth.authStateReady();
  const { currentUser: authUser } = backendAuth;
  if (!authUser) throw new Error("Nobody is signed in on this device.");
  compareCloudTime(authUser);
  setAccountDataOwner(ownerUid ?? authUser.uid);
  useSession.setState({ authUser, authLoading: false, activeStoreId: storeId });
  for (const name of syncedCollections) await showDeviceList(name, storeId);
  await countSummaries(storeId);
}

/** What the pages do when they open with a connection. After some hours they read their lists as a whole. */
export async function loadLists(names: readonly SyncedCollection[] = LISTS, options?: ReadOptions): Promise<void> {
  const { activeStoreId } = useSession.getState();
  // All at once: nobody waits at a slow line here.
  await Promise.all(names.map((name) => readInTurn(name, activeStoreId, options)));
}

/** Takes over what the store's other devices say they did. */
export async function readCloud(): Promise<void> {
  const { activeStoreId } = useSession.getState();
  const store = await getDocFromServer(accountDoc("stores", activeStoreId));
  await syncRemoteChanges(activeStoreId, store.get("localSync.modules"));
}

/** One pass over what waits, in the open store or another one. Gives what became of it. */
export async function synchronise(storeId = useSession.getState().activeStoreId) {
  // What the others haven't heard of since the application ended.
  await touchLocalSyncMarkers([], { storeId });
  const { session, announceChanges } = createSyncSession(storeId);
  const handlers = joinOutboxHandlers(outboxHandlers, session);
  const summary = await runOutboxSyncExclusive({ storeId: session.storeId, handlers });
  const changedModules = await announceChanges();
  // Products whose stock waited here were left alone when other tills changed them.
  if (changedModules.includes("inventory")) await refreshCollections(session.storeId, ["inventory"]);
  return summary;
}

/** What can wait, as the tables of handlers name it. */
export const listChangeKinds = () => [...outboxHandlers, chatOutboxHandlers].flatMap((group) => Object.keys(group));

export async function listWaiting(): Promise<OutboxOperation[]> {
  const queue = await listQueuedChanges(useSession.getState().activeStoreId);
  return readOutboxOperations(queue.map(({ clientMutationId }) => clientMutationId));
}

/** For a person who no longer wants what couldn't be sent. */
export function giveUp({ clientMutationId, storeId }: OutboxOperation): Promise<boolean> {
  return discardOutboxOperation(clientMutationId, { storeId, profileId: "alma" });
}

/** For a person who has put right why the cloud refused it, or has read that another device was first. */
export async function settleRefused(operation: OutboxOperation): Promise<void> {
  if (isOvertakenOrder(operation)) await showOvertakenOrder(operation);
  else if (operation.lastError === OUTDATED_EDIT) await dismissOutdatedEdit(operation.clientMutationId);
  else await setOutboxOperationStatus(operation.clientMutationId, "pending");
}

/** What the pages show. */
export const getLists = () => useCollections.getState();
