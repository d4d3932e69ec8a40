import { type Fields, toFields } from "../../core/rules/cloudValues";
import { slugifyStoreName } from "../../core/rules/codes";
import { fingerprintPayload } from "../../core/rules/fingerprint";
import { digitsOnly, toLowerText, toText, toValidDate } from "../../core/rules/text";

/** What a buyer sent from the public catalog: an order, or the answers to the customers' form. */
export interface CatalogInboxEntry {
  id: string;
  [field: string]: unknown;
}

/**
 * The status of an order that a cashier has put aside: it lies in a saved cart, and no inbox lists it. Its buyer follows it all
 * the same, and the sale of that cart says how it goes on.
 */
export const PUT_ASIDE = "put_aside";

/** Answers to the customers' form, in place of an order. */
export function isPublicFormRecord({ source, status, publicFormId }: Fields): boolean {
  return source === "public_customer_form" || status === "form_pending" || toText(publicFormId).trim() !== "";
}

/** Newest first. Somebody who sent the form again appears once. */
export function dedupeCatalogInboxOrders<Entry extends Fields>(entries: readonly Entry[]): Entry[] {
  const getTime = ({ createdAt, updatedAt }: Entry) => toValidDate(createdAt || updatedAt).getTime();
  const seen = new Set<string>();
  return entries
    .toSorted((first, second) => getTime(second) - getTime(first))
    .filter((entry) => {
      const key = getCatalogInboxDedupeKey(entry);
      return !seen.has(key) && seen.add(key);
    });
}

export function getCatalogInboxDedupeKey(entry: Fields): string {
  if (!isPublicFormRecord(entry)) return `order:${entry.id || entry.orderNumber || fingerprintPayload(entry)}`;
  const identity = getPublicFormInboxIdentity(entry);
  if (identity) return `form-identity:${identity}`;
  const answers = toFields(entry.customerSnapshot || entry.formAnswers);
  const formId = entry.publicFormId || answers.publicFormId || entry.customerId || answers.id;
  if (formId) return `form:${formId}`;
  return [
    "form",
    entry.ownerUid,
    entry.storeId,
    answers.document || entry.document,
    answers.phone || entry.phone,
    toLowerText(answers.email || entry.email),
    toLowerText(answers.name || entry.customerName),
    toText(entry.createdAt).slice(0, 16),
  ]
    .map(toText)
    .join("|");
}

/**
 * The same for one person at one store, whatever form it was. Empty for somebody who said nothing of themselves, and for a form
 * on a page of the online store: who asks something there twice waits for two answers.
 */
function getPublicFormInboxIdentity(entry: Fields): string {
  if (entry.sectionId) return "";
  const answers = toFields(entry.customerSnapshot || entry.formAnswers || entry.form || entry);
  const read = (field: string) => answers[field] || entry[field];
  const store = {
    ownerUid: toText(entry.ownerUid || answers.ownerUid).trim(),
    storeId: toText(entry.storeId || answers.storeId).trim(),
  };
  const person = {
    document: digitsOnly(read("document")),
    phone: digitsOnly(read("phone")),
    email: toLowerText(read("email")).trim(),
    name: toLowerText(answers.name || entry.customerName || entry.name).trim(),
  };
  if (!store.ownerUid || !store.storeId || !Object.values(person).some(Boolean)) return "";
  return fingerprintPayload({ ...store, ...person }, "public_form_inbox")
    .replace(/[^\w-]/g, "")
    .slice(0, 80);
}

/** Where the answers to a form stand in the inbox: one person's are one entry, however often they come. */
export function buildPublicFormDocumentId(formId: string, context: Fields): string {
  return `form-${getPublicFormInboxIdentity(context) || slugifyStoreName(formId)}`;
}

/** The buyer reads why the order ended. */
export function buildStoreCancellationPatch(cancelledAt: string) {
  return {
    status: "cancelled",
    orderStatus: "cancelled",
    cancellationReason: "cancelled_by_store",
    cancelledByStore: true,
    cancelledAt,
    updatedAt: cancelledAt,
  };
}
