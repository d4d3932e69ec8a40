import { createOrderEditOpener } from "../../../orders/edit/openInCart";
import { OrderRow } from "../../../orders/list/orderRow";
import { loadTransactionForEdit } from "../../../pos/commit/corrections/transactionEditLoader";
import { getSellableInventory } from "../../../pos/sale/editedTransaction";
import type { OrderEditRequest } from "../../../pos/sale/pageRequests";
import { createPosSaleStore, type PosSaleState } from "../../../pos/sale/posSaleState";
import { onRecordNeededInCloud } from "../../actions/restoredRecords";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import { charge, openTill, ringUp, type Unit } from "./counter";

/**
 * Opens an order in the cart, as the page of orders does, and makes it one of these units, with whatever else somebody
 * chooses there. Gives "changed", or why it can't be.
 */
export async function editOrderInCart(
  orderId: string,
  units: readonly Unit[],
  choose: (sale: PosSaleState) => Partial<PosSaleState> = () => ({}),
): Promise<string> {
  const notices: string[] = [];
  const record = useCollections.getState().orders.find(({ id }) => id === orderId);
  if (!record) return "it isn't known here";
  let request: OrderEditRequest | undefined;
  const open = createOrderEditOpener({
    readSituation() {
      const { sales, orders, layaways, stores } = useCollections.getState();
      const storeId = useSession.getState().activeStoreId;
      const financesClosedAt = stores.find(({ id }) => id === storeId)?.financesClosedAt;
      return { storeId, isAdministrator: true, sales, orders, layaways, financesClosedAt };
    },
    openInCart: (opened) => {
      request = opened;
    },
    onRecordNeededInCloud,
    showNotification: (text) => notices.push(text),
  });
  await open(new OrderRow("order", record).entry);
  if (!request) return notices.join(" ");
  const sale = createPosSaleStore();
  const shell = openTill({ showNotification: (text) => notices.push(text) });
  loadTransactionForEdit({ sale, shell }, request.transaction ?? request.order);
  if (!sale.getState().editingLayaway) return notices.join(" ");
  sale.setState((loaded) => ({ ...choose(loaded), cart: [] }));
  const sellable = getSellableInventory(sale.getState(), shell.getState().data);
  if (!ringUp(sale, units, sellable)) return "there is too little";
  const { notice } = await charge(sale);
  return sale.getState().cart.length === 0 ? "changed" : notice;
}
