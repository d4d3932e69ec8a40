import { createHash } from "node:crypto";
import {
  type CustomerFormRecord,
  type CustomerFormValues,
  describeCustomerForm,
  getCustomerFormValues,
} from "../../src/catalog/customerForm/customerFormValues";
import type { SelectedFormProduct } from "../../src/catalog/customerForm/formProducts";
import { isValidDocumentId, toFields } from "../../src/core/rules/cloudValues";
import { hasSameContent } from "../../src/core/rules/fingerprint";
import { readPublicDesign } from "../../src/core/rules/publicDesign";
import { isCatalogBlocked } from "../../src/core/rules/storeStatus";
import { isValidEmail, sanitizePlainText } from "../../src/core/rules/text";
import { hasOtherDocument } from "../../src/customers/customerEdit/sameCustomer";
import { type CustomerFormHolder, customerFormBaseFieldIds } from "../../src/customers/customerFormConfig";
import { hasRegisteredValue } from "../../src/customers/customerList";
import { listOwnAnswers } from "../../src/sales/records/formAnswers";
import { describeAskedForm } from "../../src/store-design/sectionSettings/formQuestions";
import { normalizePremiumStoreConfig } from "../../src/store-design/storeConfig";
import type { StorePlace } from "../accessRules";
import { BUYER_ORDER_COLLECTION } from "../catalogCheckout/catalogOrders";
import { countSent } from "../catalogCheckout/sendingLimits";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { findCatalogStore } from "../publishedStores";

/**
 * What buyers tell a store of themselves. Nobody but the store reads a form, and whoever has its token: the device that sent
 * it. The cloud keeps no more of the token than it takes to know it again.
 *
 *   pending ──the store sells to them──> processed
 *      │                                     │
 *      └──from the store's own form──────────┴──a customer writes something else──> customer_update_request
 *
 * Whoever asks so is a customer once one of the store's devices has taken the form over.
 */
const FORM_COLLECTION = "public_customer_forms";

const UPDATE_REQUEST = "customer_update_request";

const LONGEST_ANSWER = 500;
const MOST_CHOICES = 40;
const SHORTEST_TOKEN = 32;
const TOKEN_BYTES = 32;

export const customerFormFunctions: FunctionGroup = {
  catalogPublicSubmitCustomerForm(request, call) {
    const catalogId = readText(request, "catalogId");
    const place = findCatalogStore(call, catalogId);
    const store = findOpenStore(call, place);
    const sectionId = readText(request, "sectionId");
    const form = sectionId ? readPageForm(request, store, sectionId) : readForm(request, store);
    const given = readText(request, "accessToken");
    const accessToken = given.length >= SHORTEST_TOKEN ? given : call.draw(TOKEN_BYTES).toString("hex");
    const id = findFormId(call, { place, previousFormId: readText(request, "previousFormId"), accessToken });

    const earlier = call.rootDocuments.get(FORM_COLLECTION, id);
    if (!earlier) countSent(call, place, "form");
    const now = call.now;
    const isByItself = request.createInboxEntry === true;
    if (isByItself) tellStore(call, { id, place, form, sectionId, now });
    const makesCustomer = isByItself && !sectionId;
    call.rootDocuments.set(FORM_COLLECTION, id, {
      ...earlier,
      id,
      ...place,
      catalogId,
      ...form,
      ...decideStatus(call, { id, place, form, earlier, makesCustomer }),
      accessTokenHash: digest(accessToken),
      createdAt: earlier?.createdAt ?? now,
      updatedAt: now,
    });
    return { id, accessToken, updated: earlier !== undefined };
  },

  catalogPublicGetCustomerForm(request, call) {
    const form = findForm(call, readText(request, "formId"), readText(request, "accessToken"));
    if (!form) throw new ServiceError("NOT_FOUND", "No encontramos este formulario.");
    const names = [...customerFormBaseFieldIds, "catalogId", "answers", "selectedProducts"];
    return { form: Object.fromEntries(names.map((name) => [name, form[name] ?? ""])) };
  },
};

function findOpenStore(call: FunctionCall, { ownerUid, storeId }: StorePlace): PlainRecord {
  const store = call.accountDocuments(ownerUid).get("stores", storeId);
  if (!store) throw new ServiceError("NOT_FOUND", "Esta tienda ya no existe.");
  if (isCatalogBlocked(store)) throw new ServiceError("FAILED_PRECONDITION", "Esta tienda no recibe datos por ahora.");
  return store;
}

/** Only what the store asks now, whatever the page was showing. */
function readForm(request: PlainRecord, store: PlainRecord): CustomerFormRecord {
  const record = readAnswers(request, store);
  if (!record.name && !record.phone) throw new ServiceError("INVALID_ARGUMENT", "Escribe tu nombre y tu teléfono.");
  return record;
}

/** Pages of an online store have forms of their own, several perhaps: its people read which one somebody filled in. */
function readPageForm(request: PlainRecord, store: PlainRecord, sectionId: string): CustomerFormRecord {
  const design = readPublicDesign(toFields(store.premiumStoreConfig));
  const section = normalizePremiumStoreConfig(design, store).builder?.sections[sectionId];
  if (section?.type !== "newsletter") {
    throw new ServiceError("FAILED_PRECONDITION", "La tienda cambió este formulario. Vuelve a abrir la página.");
  }
  const { title, formFields } = section.settings;
  const record = readAnswers(request, describeAskedForm(formFields));
  if (record.answers.length === 0) throw new ServiceError("INVALID_ARGUMENT", "Escribe algo antes de enviarlo.");
  const name = { id: "custom-form-title", label: "Formulario", type: "text", value: title };
  return { ...record, answers: title ? [name, ...record.answers] : record.answers };
}

function readAnswers({ form }: PlainRecord, asked: CustomerFormHolder): CustomerFormRecord {
  const sent = isRecord(form) ? form : {};
  const values = Object.entries(getCustomerFormValues(sent)).map(([id, value]) => [
    id,
    Array.isArray(value)
      ? value.slice(0, MOST_CHOICES).map((choice) => sanitizePlainText(choice, LONGEST_ANSWER))
      : sanitizePlainText(value, LONGEST_ANSWER),
  ]);
  const record = describeCustomerForm(asked, Object.fromEntries(values) as CustomerFormValues, sent.selectedProducts);
  if (record.email && !isValidEmail(record.email)) {
    throw new ServiceError("INVALID_ARGUMENT", "Correo inválido. Revisa los datos antes de enviar.");
  }
  return record;
}

const digest = (text: string) => createHash("sha256").update(text).digest("base64url");

interface FormAccess {
  place: StorePlace;
  previousFormId: string;
  accessToken: string;
}

/**
 * The buyer's earlier form, if it is still there. Otherwise the token itself tells which one it is: sent again after a lost
 * answer, it comes to the same.
 */
function findFormId(call: FunctionCall, { place, previousFormId, accessToken }: FormAccess): string {
  const { ownerUid, storeId } = place;
  const previous = findForm(call, previousFormId, accessToken);
  if (previous?.ownerUid === ownerUid && previous.storeId === storeId) return previousFormId;
  return digest(`${ownerUid}/${storeId}/${accessToken}`).slice(0, 28);
}

function findForm(call: FunctionCall, formId: string, accessToken: string): PlainRecord | undefined {
  const form = isValidDocumentId(formId) ? call.rootDocuments.get(FORM_COLLECTION, formId) : undefined;
  return accessToken && form?.accessTokenHash === digest(accessToken) ? form : undefined;
}

interface ReceivedForm {
  id: string;
  place: StorePlace;
  form: CustomerFormRecord;
  earlier: PlainRecord | undefined;
  /** It comes from the store's own form, and neither with an order nor from a page of its online store. */
  makesCustomer: boolean;
}

/** What the store's devices do with it next. */
function decideStatus(call: FunctionCall, received: ReceivedForm): PlainRecord {
  const { id, place, form, earlier, makesCustomer } = received;
  if (makesCustomer && (!earlier || earlier.status === "pending")) {
    return { status: UPDATE_REQUEST, linkedCustomerId: chooseCustomerId(call, received) };
  }
  if (!earlier) return { status: "pending" };
  const customerId = readText(earlier, "linkedCustomerId") || id;
  const customer = call.accountDocuments(place.ownerUid).get("customers", customerId);
  const isCustomer = customer?.storeId === place.storeId;
  const isChanged = customerFormBaseFieldIds.some((field) => form[field] && form[field] !== earlier[field]);
  const isStillAsked = earlier.status === UPDATE_REQUEST || earlier.status === "error";
  if (!isStillAsked && !(isCustomer && isChanged)) return {};
  return { status: UPDATE_REQUEST, ...(isCustomer && { linkedCustomerId: customerId }) };
}

/**
 * The form's own id. Who fills it in on two devices becomes one customer, whichever of both forms the store takes over first;
 * two with a document each don't, though their family has one phone.
 */
function chooseCustomerId(call: FunctionCall, { id, place, form, earlier = {} }: ReceivedForm): string {
  const { phone } = form;
  const { ownerUid, storeId } = place;
  const alike = { ownerUid, storeId, phone, status: UPDATE_REQUEST };
  const found = hasRegisteredValue(phone) ? call.rootDocuments.find(FORM_COLLECTION, alike) : [];
  const [, other = {}] = found.find(([, known]) => !hasOtherDocument(known, form)) ?? [];
  return readText(earlier, "linkedCustomerId") || readText(other, "linkedCustomerId") || id;
}

const WAITING = ["form_pending", "loaded"];

/**
 * Puts the form among the store's orders, in place of what it said before. Another one never takes that place, whosever name
 * and telephone somebody writes into it.
 */
function tellStore(
  call: FunctionCall,
  received: Pick<ReceivedForm, "id" | "place" | "form"> & { sectionId: string; now: string },
): void {
  const { id, place, form, sectionId, now } = received;
  const source = "public_customer_form";
  const selectedProducts = form.selectedProducts.map((product) => nameProduct(call, place, product));
  const customerSnapshot = { ...form, id, publicFormId: id, source, selectedProducts };
  const entryId = `form-${id}`;
  const entries = call.rootDocuments;
  const known = entries.get(BUYER_ORDER_COLLECTION, entryId);
  // A cart that already holds it must not lose it because it came twice.
  const isRepeated = WAITING.includes(readText(known ?? {}, "status"));
  if (isRepeated && hasSameContent(known?.customerSnapshot, customerSnapshot)) return;
  entries.set(BUYER_ORDER_COLLECTION, entryId, {
    id: entryId,
    ...place,
    source,
    status: "form_pending",
    publicFormId: id,
    ...(sectionId && { sectionId }),
    customerId: id,
    customerName: form.name,
    customerSnapshot,
    formAnswers: listOwnAnswers(form.answers),
    selectedProducts,
    createdAt: now,
    updatedAt: now,
  });
}

/** So that the till can say what it no longer has. */
function nameProduct(call: FunctionCall, { ownerUid, storeId }: StorePlace, product: SelectedFormProduct): PlainRecord {
  const { productId } = product;
  const stored = isValidDocumentId(productId) && call.accountDocuments(ownerUid).get("inventory", productId);
  const name = stored && stored.storeId === storeId ? readText(stored, "name") : "";
  return { ...product, ...(name && { name }) };
}
