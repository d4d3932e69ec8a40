/*
 * Finds the stored form that belongs to a buyer, and the inbox entries that belong together. The
 * form search asks the server and not the local cache: first for each candidate id in turn, then
 * by the buyer's document and phone within one owner and store. A failed read counts as no match,
 * so an empty result doesn't prove that there is no form. The related entries come from the rows
 * passed in, without any request.
 */
import { type DocumentReference, getDocFromServer, getDocsFromServer, limit, query, where } from "firebase/firestore";
import { publicCustomerFormDoc, publicCustomerFormsCollection } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { type Fields, listDocumentIds, toFields } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText } from "../../../core/rules/text";
import { getCatalogOrderBuyer } from "../../../customers/buyer";
import { hasRegisteredValue } from "../../../customers/customerList";
import { getCatalogInboxDedupeKey } from "../../../sales/inbox/catalogInbox";
import type { SavedCart } from "../../savedCarts/savedCart";
import { getCatalogOrderFormId } from "../../storage/catalogCustomerEdits";

/** The ids under which the buyer's form may be stored, the likeliest first. */
export function listFormIdCandidates(order: Fields, savedCart?: SavedCart): string[] {
  // The order's own ids stand before the saved cart's, so findPublicCustomerFormId tries the
  // cart's only after them.
  const [snapshot, answers] = [toFields(order.customerSnapshot), toFields(order.formAnswers)];
  const saved = toFields(savedCart?.customerSnapshot);
  return listDocumentIds([
    order.publicFormId,
    snapshot.publicFormId,
    answers.publicFormId,
    order.customerId,
    snapshot.id,
    answers.id,
    saved.publicFormId,
    saved.id,
  ]);
}

/** Other entries of the same buyer, which are handled together with this one. */
export function listRelatedInboxOrderIds(
  order: StoreRow,
  catalogOrders: readonly StoreRow[],
  savedCart?: SavedCart,
): string[] {
  const identity = getCatalogInboxDedupeKey(order);
  // Empty form ids are removed, or entries without a form would all count as related to each
  // other. The cart's form id is added because it can differ from the order's.
  const formIds = [getCatalogOrderFormId(order), savedCart && getCatalogOrderFormId(savedCart)].filter(Boolean);
  const related = catalogOrders.filter(
    (row) => getCatalogInboxDedupeKey(row) === identity || formIds.includes(getCatalogOrderFormId(row)),
  );
  // The order itself goes first, so its id is passed on even when catalogOrders no longer holds
  // it.
  return listDocumentIds([order, ...related].map(({ id }) => id));
}

/** The buyer's answers in the cloud; empty where there are none, or none that can be read. */
export async function findPublicCustomerFormId(
  order: Fields,
  activeStoreId: string,
  savedCart?: SavedCart,
): Promise<string> {
  // The candidates are read one after another, not at once, so that the likeliest one wins and no
  // further reads follow a hit.
  for (const id of listFormIdCandidates(order, savedCart)) {
    if (await isStored(publicCustomerFormDoc(id))) return id;
  }
  const ownerUid = firstText(order.ownerUid);
  const storeId = firstText(order.storeId, activeStoreId);
  const buyer = getCatalogOrderBuyer(order);
  if (!ownerUid || !storeId) return "";
  // The phone is tried only if the document is not registered or finds nothing. Both searches need
  // the owner and the store, hence the return above.
  for (const field of ["document", "phone"] as const) {
    const found = hasRegisteredValue(buyer[field]) && (await findFormBy({ ownerUid, storeId, [field]: buyer[field] }));
    if (found) return found;
  }
  return "";
}

const isStored = (form: DocumentReference) =>
  awaitCloudWrite(() => getDocFromServer(form)).then(
    (stored) => stored.exists(),
    () => false,
  );

/**
 * All fields must match exactly, and one result is enough. No match and a failed search both give
 * an empty string.
 */
async function findFormBy(fields: Record<string, string>): Promise<string> {
  const filters = Object.entries(fields).map(([field, value]) => where(field, "==", value));
  const search = query(publicCustomerFormsCollection(), ...filters, limit(1));
  const found = await awaitCloudWrite(() => getDocsFromServer(search)).catch(() => null);
  return found?.docs[0]?.id ?? "";
}
