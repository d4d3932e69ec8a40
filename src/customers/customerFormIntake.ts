import type { Transaction } from "firebase/firestore";
import { accountDoc, publicCustomerFormDoc } from "../core/backend/accountPaths";
import { awaitCloudWrite } from "../core/backend/awaitedWrites";
import { isOverloadError, isPermissionDeniedError } from "../core/backend/cloudErrors";
import { getCloudTime } from "../core/backend/cloudTime";
import { isPassingFailure, runCloudTransaction } from "../core/backend/cloudTransaction";
import { transactNow } from "../core/backend/writeNow";
import { type Fields, isValidDocumentId, sanitizeForCloudWrite } from "../core/rules/cloudValues";
import { generateShortId } from "../core/rules/codes";
import { normalizeSearchText } from "../core/rules/search";
import { toText } from "../core/rules/text";
import { isCustomerUpdateRequest } from "../local-first/publicInboxReads";
import {
  type AuthorizationLog,
  announceRequest,
  describeRequest,
  type RequestServices,
} from "./authorizations/authorizationLog";
import { buildCustomerChange } from "./authorizations/customerChange";
import { findMatchingStoreCustomer, isFilledInBy, isSomebodyElse } from "./buyer";
import { type CustomerForm, cleanCustomerForm, readCustomerForm } from "./customerEdit/customerForm";
import type { CustomerRecord } from "./customerRecord";

interface IntakeServices extends RequestServices {
  onCustomersWritten: (customers: CustomerRecord[]) => void;
}

/**
 * Takes over what a buyer has written in the store's form, by which they ask it to know something else of them. Whichever of
 * the store's devices comes first does it, in one transaction with the form's own end:
 *
 *   somebody new ──> a customer
 *   a customer ──┬─> an e-mail address that the store didn't know is filled in, and where they live, if it is surely them
 *                └─> all else is for its administrators to decide
 *
 * `customers` are all that the store has.
 */
export async function importPublicCustomerForm(
  form: Fields & { id: string },
  customers: readonly CustomerRecord[],
  { onCustomersWritten, ...services }: IntakeServices,
): Promise<void> {
  const found = findMatchingStoreCustomer({ ...form, publicFormId: form.id }, customers);
  const known = found && !isSomebodyElse(found, form) ? found : undefined;
  const place = publicCustomerFormDoc(form.id);
  try {
    const taken = await awaitCloudWrite(() =>
      runCloudTransaction(place.firestore, (transaction) =>
        takeOver(transaction, form.id, known?.id ?? nameNewCustomer(form)),
      ),
    );
    if (taken) onCustomersWritten([taken.customer]);
    if (taken?.request) announceRequest(taken.request, services);
  } catch (error) {
    console.warn("Un formulario de cliente no se pudo procesar:", error);
    if (isLeftToOthers(error)) return;
    await transactNow(place, async (transaction) => {
      const isWaiting = isCustomerUpdateRequest((await transaction.get(place)).data() ?? {});
      if (isWaiting) transaction.update(place, { status: "error", updatedAt: getCloudTime() });
    }).catch(() => {});
  }
}

/** Made from the form's id, so that two devices that import it at the same moment add the same customer. */
const nameNewCustomer = ({ id, linkedCustomerId }: Fields & { id: string }) =>
  isValidDocumentId(linkedCustomerId) ? toText(linkedCustomerId) : id;

/** The line broke, another device is importing it, or this profile isn't allowed to. */
const isLeftToOthers = (error: unknown) =>
  isOverloadError(error) || isPermissionDeniedError(error) || isPassingFailure(error);

interface TakenForm {
  customer: CustomerRecord;
  request?: AuthorizationLog;
}

async function takeOver(transaction: Transaction, formId: string, customerId: string): Promise<TakenForm | undefined> {
  const [formPlace, customerPlace] = [publicCustomerFormDoc(formId), accountDoc("customers", customerId)];
  const form = (await transaction.get(formPlace)).data();
  if (!form || !isCustomerUpdateRequest(form)) return undefined;
  const known = (await transaction.get(customerPlace)).data();
  const written = cleanCustomerForm(readCustomerForm(form, false));
  const storeId = toText(form.storeId);
  const now = getCloudTime();
  const end = (status: string) =>
    transaction.update(formPlace, { status, importedAt: now, linkedCustomerId: customerId });
  if (!known) {
    const times = { createdAt: now, updatedAt: now };
    const customer = {
      ...written,
      id: customerId,
      storeId,
      ...times,
      publicFormId: formId,
      createdFromPublicForm: true,
    };
    transaction.set(customerPlace, customer);
    end("imported");
    return { customer };
  }
  const missing = listMissing(known, written, formId);
  const completion = { ...missing, updatedAt: now, completedFromPublicForm: true };
  const isCompleted = Object.keys(missing).length > 0;
  const customer = { ...known, ...(isCompleted && completion), id: customerId };
  if (isCompleted) transaction.update(customerPlace, completion);
  const request = describeUpdate(customer, written, storeId);
  const isAsked = Object.keys(buildCustomerChange(request)).length > 0;
  if (isAsked) transaction.set(accountDoc("authorization_logs", request.id), request);
  end(isAsked ? "authorization_requested" : "imported");
  return { customer, request: isAsked ? request : undefined };
}

const PLACE_FIELDS = ["address", "neighborhood", "city", "department"] as const;

/**
 * What may be filled in without asking. Anybody can write a neighbour's telephone into a form, and her next order would go to
 * the address beside it. A street of one place isn't put beside the known town of another.
 */
function listMissing(known: Fields, written: CustomerForm, formId: string): Partial<CustomerForm> {
  const isCustomer = known.publicFormId === formId || isFilledInBy(known, written);
  const isOtherPlace = PLACE_FIELDS.some((field) => {
    const [before, after] = [normalizeSearchText(known[field]), normalizeSearchText(written[field])];
    return before !== "" && after !== "" && before !== after;
  });
  const fields = ["email", ...(isCustomer && !isOtherPlace ? PLACE_FIELDS : [])] as const;
  const missing = fields.filter((field) => written[field] && !toText(known[field]).trim());
  return Object.fromEntries(missing.map((field) => [field, written[field]]));
}

const describeUpdate = (customer: CustomerRecord, written: CustomerForm, storeId: string) =>
  describeRequest({
    id: generateShortId(),
    storeId,
    type: "customer_update",
    profile: { id: "public_form", name: "Formulario público" },
    description: "Solicitud de actualizacion enviada desde formulario público.",
    fields: {
      customerId: customer.id,
      customerName: toText(customer.name),
      originalCustomer: sanitizeForCloudWrite(customer),
      requestedCustomer: { ...written },
    },
  });
