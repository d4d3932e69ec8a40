import { type DocumentReference, getDocFromServer } from "firebase/firestore";
import { ownerDoc, publicCustomerFormDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { type Fields, isValidDocumentId, sanitizeForCloudWrite } from "../../../core/rules/cloudValues";
import { generateShortId } from "../../../core/rules/codes";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText, toText } from "../../../core/rules/text";
import {
  addressToRecipient,
  buildCatalogOrderCustomerSnapshot,
  findBuyingCustomer,
  findMatchingStoreCustomer,
  getCatalogOrderBuyer,
  getCatalogOrderBuyerName,
} from "../../../customers/buyer";
import { isGeneralCustomer } from "../../../customers/customerList";
import type { CustomerRecord } from "../../../customers/customerRecord";
import type { InventoryTransactionClient } from "../../../inventory/stock/inventoryTransactionClient";
import { isPublicFormRecord } from "../../../sales/inbox/catalogInbox";
import type { PosSaleState } from "../../sale/posSaleState";
import type { PosShell } from "../../sale/posShell";
import { listFormIdCandidates } from "./publicForms";

interface ChargedCart {
  sale: Pick<PosSaleState, "loadedCatalogOrder" | "loadedSavedCartId">;
  shell: PosShell;
  customer: CustomerRecord | null;
}

interface BuyerCustomer {
  customer: CustomerRecord;
  /** The record of a new customer. */
  added?: CustomerRecord;
}

interface LinkedCustomer {
  id: string;
  /** Undefined until one of the store's devices has added the customer. */
  record: CustomerRecord | undefined;
}

/**
 * Whoever buys becomes a customer of the store with the first sale, and not before. Null where the cart's customer stays as
 * chosen. `linked` is whom the store makes of the same form.
 *
 * A customer whom the store knows stays as they are: anybody can write a neighbour's telephone into a form, and another
 * address. The sale alone goes there, and the administrators are asked about the rest (`importPublicCustomerForm`).
 */
export function describeBuyerCustomer(cart: ChargedCart, now: string, linked?: LinkedCustomer): BuyerCustomer | null {
  const { sale, shell, customer } = cart;
  const { loadedCatalogOrder: order, loadedSavedCartId } = sale;
  if (!customer || (!order && !loadedSavedCartId) || isNobody(customer)) return null;
  // Somebody at the counter may have said who it is.
  const isBuyer = customer.isCatalogOrderCustomerDraft === true;
  if (order && isBuyer && isPublicFormRecord(order)) return readFormCustomer(order, cart, now, linked);
  const { activeStoreId: storeId } = shell.settings;
  const snapshot = buildCatalogOrderCustomerSnapshot(customer, isBuyer ? order : null, storeId);
  if (!snapshot || isNobody(snapshot)) return null;
  const { activeCustomers } = shell.data;
  const known = isBuyer
    ? findBuyingCustomer(snapshot, activeCustomers)
    : findMatchingStoreCustomer({ customerSnapshot: snapshot }, activeCustomers);
  if (known) return { customer: isBuyer ? addressToRecipient(known, snapshot) : known };
  const { source: _source, ...contact } = snapshot;
  const isIdFree = isValidDocumentId(snapshot.id) && !activeCustomers.some(({ id }) => id === snapshot.id);
  const id = isIdFree ? snapshot.id : generateShortId();
  const made = { ...contact, id, createdAt: now, updatedAt: now };
  return { customer: made, added: made };
}

const isNobody = (customer: CustomerRecord) => isGeneralCustomer(customer) || customer.id === "anonymous";

function readFormCustomer(
  order: StoreRow,
  { shell, customer }: ChargedCart,
  now: string,
  linked?: LinkedCustomer,
): BuyerCustomer {
  const { data, settings } = shell;
  const known =
    data.activeCustomers.find(({ id }) => id === customer?.id) ??
    linked?.record ??
    findMatchingStoreCustomer(order, data.activeCustomers);
  const { id: _id, ...buyer } = getCatalogOrderBuyer(order);
  const given = Object.entries(buyer).filter(([, text]) => text);
  if (known) {
    const missing = given.filter(([field]) => !toText(known[field]).trim());
    return { customer: addressToRecipient({ ...known, ...Object.fromEntries(missing) }, { id: known.id, ...buyer }) };
  }
  const made: CustomerRecord = {
    ...Object.fromEntries(given),
    name: getCatalogOrderBuyerName(order),
    id: linked?.id ?? (isValidDocumentId(buyer.publicFormId) ? buyer.publicFormId : generateShortId()),
    storeId: settings.activeStoreId,
    createdFromPublicForm: true,
    createdAt: now,
    updatedAt: now,
  };
  return { customer: made, added: made };
}

/** Adds the buyer's customer record as part of the sale that the cloud commits. */
export async function upsertLoadedBuyerCustomer(
  cart: ChargedCart,
  client: Pick<InventoryTransactionClient, "set">,
  now: string,
): Promise<BuyerCustomer | null> {
  const { loadedCatalogOrder: order } = cart.sale;
  const linked = order && isPublicFormRecord(order) ? await findFormLinkedCustomer(order, cart.shell) : undefined;
  const buyer = describeBuyerCustomer(cart, now, linked);
  if (buyer?.added) {
    const place = ownerDoc(cart.shell.settings.shippingOwnerUid, "customers", buyer.added.id);
    client.set(place, sanitizeForCloudWrite(buyer.added), { merge: true });
  }
  return buyer;
}

/** Finds whom the store makes of the form, which another device may have done already. */
async function findFormLinkedCustomer(
  order: StoreRow,
  { data, settings }: PosShell,
): Promise<LinkedCustomer | undefined> {
  const [formId] = listFormIdCandidates(order);
  const form = formId && (await readStored(publicCustomerFormDoc(formId)).catch(() => undefined));
  const id = form && firstText(form.linkedCustomerId);
  if (!id || !isValidDocumentId(id)) return undefined;
  const known = data.activeCustomers.find((customer) => customer.id === id);
  if (known) return { id, record: known };
  // Without an answer it may be somebody whom the store knows.
  const stored = await readStored(ownerDoc(settings.shippingOwnerUid, "customers", id)).catch(() => ({}));
  return { id, record: stored && { ...stored, id } };
}

const readStored = async (place: DocumentReference): Promise<Fields | undefined> =>
  (await awaitCloudWrite(() => getDocFromServer(place))).data();
