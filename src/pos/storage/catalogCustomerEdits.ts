import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import type { CatalogInboxEntry } from "../../sales/inbox/catalogInbox";
import { createStoredList } from "./storedList";

/** What a cashier corrected in a buyer's data, laid over the order until the cloud has it. */
export interface CatalogCustomerEdit {
  orderId: string;
  sourceKey: string;
  publicFormId: string;
  customerSnapshot: Fields;
  orderPatch: Fields;
  updatedAt: string;
}

export const { load: loadCatalogCustomerEdits, save: saveCatalogCustomerEdits } = createStoredList<CatalogCustomerEdit>(
  {
    name: "catalog-customer-edits",
    limit: 120,
    getIdentity: ({ orderPatch, sourceKey, orderId, publicFormId }) =>
      isRecord(orderPatch) ? firstText(sourceKey, orderId, publicFormId) : "",
    getTime: ({ updatedAt }) => updatedAt,
  },
);

function findCatalogCustomerEdit(
  order: CatalogInboxEntry,
  edits: readonly CatalogCustomerEdit[],
): CatalogCustomerEdit | null {
  const orderId = toText(order.id).trim();
  const sourceKey = getCatalogOrderSourceKey(order);
  const formId = getCatalogOrderFormId(order);
  const isEditOf = (edit: CatalogCustomerEdit) =>
    (orderId && edit.orderId === orderId) ||
    (sourceKey && edit.sourceKey === sourceKey) ||
    (formId && edit.publicFormId === formId);
  // What the buyer has written since replaces the correction.
  const isOvertaken = ({ updatedAt }: CatalogCustomerEdit) => Date.parse(getArrivalTime(order)) > Date.parse(updatedAt);
  return edits.find((edit) => isEditOf(edit) && !isOvertaken(edit)) ?? null;
}

export function applyCatalogCustomerEdit(
  order: CatalogInboxEntry,
  edits: readonly CatalogCustomerEdit[],
): CatalogInboxEntry {
  const edit = findCatalogCustomerEdit(order, edits);
  if (!edit) return order;
  return {
    ...order,
    ...edit.orderPatch,
    customerSnapshot: {
      ...toFields(order.customerSnapshot),
      ...toFields(edit.orderPatch.customerSnapshot ?? edit.customerSnapshot),
    },
    localCustomerEditedAt: edit.updatedAt || "",
    localCustomerEditOnly: true,
  };
}

/** A key for one arrival of a record: a form that was answered again keeps its id. */
export function getCatalogOrderSourceKey(order: Fields): string {
  const id = toText(order.id).trim();
  if (!id) return "";
  const formIdentity = firstText(order.publicFormId, order.customerId, toFields(order.customerSnapshot).id);
  return [id, formIdentity, getArrivalTime(order)].join("|");
}

/** When the buyer sent it. A form that comes again has the same id, and is dealt with again. */
export const getArrivalTime = ({ createdAt, date, submittedAt }: Fields): string =>
  firstText(createdAt, date, submittedAt);

export function getCatalogOrderFormId({ publicFormId, customerSnapshot, formAnswers }: Fields): string {
  return firstText(publicFormId, toFields(customerSnapshot).publicFormId, toFields(formAnswers).publicFormId);
}
