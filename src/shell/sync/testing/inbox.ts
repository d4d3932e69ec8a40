import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import { publicCatalogOrdersCollection } from "../../../core/backend/accountPaths";
import { readCustomerForm } from "../../../customers/customerEdit/customerForm";
import { readPendingPublicCatalogOrders } from "../../../local-first/publicInboxReads";
import { applyLocalOrderCustomerEdit } from "../../../pos/cart/saleCustomers/buyerEdit";
import { confirmCatalogTransfer } from "../../../pos/inbox/confirmCatalogTransfer";
import { loadCatalogOrderIntoCart } from "../../../pos/inbox/loadCatalogOrder";
import { createPosSaleStore } from "../../../pos/sale/posSaleState";
import { useSession } from "../../state/session";
import { charge, openTill } from "./counter";

/** What buyers of the catalog have sent, until a till charges it. */

async function open(orderId: string) {
  const place = { ownerUid: getAccountDataOwner(), storeId: useSession.getState().activeStoreId };
  const orders = await readPendingPublicCatalogOrders({ collectionRef: publicCatalogOrdersCollection(), ...place });
  const record = orders.find(({ id }) => id === orderId);
  if (!record) throw new Error(`${orderId} isn't in the inbox.`);
  const notices: string[] = [];
  const shell = openTill({ showNotification: (text) => notices.push(text) });
  return { order: { ...record, id: orderId }, notices, stores: { sale: createPosSaleStore(), shell } };
}

/** The buyer's money has arrived. Gives what the person hears. */
export async function confirmTransfer(orderId: string): Promise<string> {
  const { order, notices, stores } = await open(orderId);
  await confirmCatalogTransfer(stores, order);
  return notices.join(" ");
}

/** Charges what is paid at the door, after a correction of the street where somebody asked for that. */
export async function chargeFromInbox(orderId: string, street = ""): Promise<string> {
  const { order, notices, stores } = await open(orderId);
  if (!loadCatalogOrderIntoCart(stores, order)) return notices.join(" ");
  const buyer = stores.sale.getState().selectedCustomer;
  if (street && buyer) applyLocalOrderCustomerEdit(stores, { ...readCustomerForm(buyer, false), address: street });
  return (await charge(stores.sale)).notice;
}
