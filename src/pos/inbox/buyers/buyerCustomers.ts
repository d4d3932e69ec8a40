import { type DocumentReference, getDocFromServer } from "firebase/firestore";
import { ownerDoc, publicCustomerFormDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { type Fields, isValidDocumentId, sanitizeForCloudWrite } from "../../../core/rules/cloudValues";
import { generateShortId } from "../../../core/rules/codes";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText } from "../../../core/rules/text";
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
import { mayApproveDiscounts } from "../../sale/posDerived";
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
  /** What the store doesn't know about them yet; for a new customer, everything. */
  changes?: CustomerRecord;
}

/**
 * Whoever buys becomes a customer of the store with the first sale, and not before. Null where the cart's customer stays as
 * chosen. `linked` is whom the store has made of the same form before.
 */
export function describeBuyerCustomer(cart: ChargedCart, now: string, linked?: CustomerRecord): BuyerCustomer | null {
  const { sale, shell, customer } = cart;
  const { loadedCatalogOrder: order, loadedSavedCartId } = sale;
  if (!customer || (!order && !loadedSavedCartId) || isNobody(customer)) return null;
  // Somebody at the counter may have said who it is.
  const isBuyer = customer.isCatalogOrderCustomerDraft === true;
  if (order && isBuyer && isPublicFormRecord(order)) return completeFromForm(order, cart, now, linked);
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
  return { customer: made, changes: made };
}

const isNobody = (customer: CustomerRecord) => isGeneralCustomer(customer) || customer.id === "anonymous";

/** Completes a customer's record from the form. Fields that the form leaves empty stay as they are. */
function completeFromForm(
  order: StoreRow,
  { shell, customer }: ChargedCart,
  now: string,
  linked?: CustomerRecord,
): BuyerCustomer {
  const { data, settings } = shell;
  const known =
    data.activeCustomers.find(({ id }) => id === customer?.id) ??
    linked ??
    findMatchingStoreCustomer(order, data.activeCustomers);
  const { id: _id, publicFormId, name, phone, document, ...contact } = getCatalogOrderBuyer(order);
  // Anybody can enter a neighbour's telephone number in a form, so only some people may change an older customer's
  // identity.
  const identity =
    known && !mayApproveDiscounts(settings) ? {} : { name: getCatalogOrderBuyerName(order), phone, document };
  const given = Object.entries({ ...identity, ...contact }).filter(([, text]) => text);
  // Another device may have changed the customer since.
  const isKnownHere = known !== undefined && data.activeCustomers.includes(known);
  const changes: CustomerRecord = {
    ...(isKnownHere ? {} : (known ?? { name, createdFromPublicForm: true })),
    ...Object.fromEntries(given),
    id: known?.id ?? (isValidDocumentId(publicFormId) ? publicFormId : generateShortId()),
    storeId: settings.activeStoreId,
    publicFormId,
    completedFromPublicForm: true,
    createdAt: known?.createdAt || now,
    updatedAt: now,
  };
  return { customer: { ...known, ...changes }, changes };
}

/** Adds or completes the buyer's customer record as part of the sale that the cloud commits. */
export async function upsertLoadedBuyerCustomer(
  cart: ChargedCart,
  client: Pick<InventoryTransactionClient, "set">,
  now: string,
): Promise<BuyerCustomer | null> {
  const { loadedCatalogOrder: order } = cart.sale;
  const linked = order && isPublicFormRecord(order) ? await findFormLinkedCustomer(order, cart.shell) : undefined;
  const buyer = describeBuyerCustomer(cart, now, linked);
  if (buyer?.changes) {
    const place = ownerDoc(cart.shell.settings.shippingOwnerUid, "customers", buyer.changes.id);
    client.set(place, sanitizeForCloudWrite(buyer.changes), { merge: true });
  }
  return buyer;
}

/** Finds a customer whom another device has already made from the form. */
async function findFormLinkedCustomer(
  order: StoreRow,
  { data, settings }: PosShell,
): Promise<CustomerRecord | undefined> {
  const [formId] = listFormIdCandidates(order);
  const form = formId && (await readStored(publicCustomerFormDoc(formId)));
  const id = form && firstText(form.linkedCustomerId);
  if (!id || !isValidDocumentId(id)) return undefined;
  const known = data.activeCustomers.find((customer) => customer.id === id);
  if (known) return known;
  const stored = await readStored(ownerDoc(settings.shippingOwnerUid, "customers", id));
  return { publicFormId: formId, ...stored, id };
}

const readStored = (place: DocumentReference): Promise<Fields | undefined> =>
  awaitCloudWrite(() => getDocFromServer(place)).then(
    (stored) => stored.data(),
    () => undefined,
  );
