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
import { isCatalogBlocked, isStoreInUse } from "../../src/core/rules/storeStatus";
import { isValidEmail, sanitizePlainText } from "../../src/core/rules/text";
import { isSomebodyElse } from "../../src/customers/buyer";
import { hasOtherDocument } from "../../src/customers/customerEdit/sameCustomer";
import { type CustomerFormHolder, customerFormBaseFieldIds } from "../../src/customers/customerFormConfig";
import { hasRegisteredValue } from "../../src/customers/customerList";
import { listOwnAnswers } from "../../src/sales/records/formAnswers";
import { describeAskedForm } from "../../src/store-design/sectionSettings/formQuestions";
import { normalizePremiumStoreConfig } from "../../src/store-design/storeConfig";
import { BUYER_ORDER_COLLECTION } from "../catalogCheckout/catalogOrders";
import { countSent } from "../catalogCheckout/sendingLimits";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { findCatalogStore } from "../publishedStores";
import type { StorePlace } from "../storePlace";

/**
 * Forms in which buyers tell a store about themselves. Only the store can read a form, and the device that sent it,
 * which has the form's token. The cloud only keeps a hash of that token.
 *
 *   pending ──the store sells to them──> processed
 *      │                                     │
 *      └──from the store's own form──────────┴──a customer writes something else──> customer_update_request
 *
 * Somebody who sends such a request becomes a customer once one of the store's devices has taken the form over.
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
    const previousFormId = readText(request, "previousFormId");
    const id = findFormId(call, { place, previousFormId, accessToken, form });

    const earlier = call.rootDocuments.get(FORM_COLLECTION, id);
    const now = call.now;
    const isByItself = request.createInboxEntry === true;
    const news = isByItself ? describeNews(call, { id, place, form, sectionId, now }) : undefined;
    // A corrected form rings the staff's phones like a new one.
    if (news || !hasSameAnswers(earlier, form)) countSent(call, place, "form");
    if (news) call.rootDocuments.set(BUYER_ORDER_COLLECTION, news.id, news);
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
  if (isCatalogBlocked(store) || !isStoreInUse({ ...store, id: storeId })) {
    throw new ServiceError("FAILED_PRECONDITION", "Esta tienda no recibe datos por ahora.");
  }
  return store;
}

/** Reads the answers to the questions that the store asks now, whatever the page was showing. */
function readForm(request: PlainRecord, store: PlainRecord): CustomerFormRecord {
  const record = readAnswers(request, store);
  if (!record.name && !record.phone) throw new ServiceError("INVALID_ARGUMENT", "Escribe tu nombre y tu teléfono.");
  return record;
}

/**
 * Reads a form on a page of the online store. There can be several, so the answers also name the one that was filled
 * in.
 */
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
  form: CustomerFormRecord;
}

/**
 * Returns the id of the buyer's earlier form, if it still exists. Otherwise the id is made from the token, so that a
 * form that is sent again after a lost answer gets the same id. Somebody else on the same phone has a form of their own.
 */
function findFormId(call: FunctionCall, { place, previousFormId, accessToken, form }: FormAccess): string {
  const { ownerUid, storeId } = place;
  const previous = findForm(call, previousFormId, accessToken);
  const isOfStore = previous?.ownerUid === ownerUid && previous.storeId === storeId;
  if (isOfStore && !isSomebodyElse(previous, form)) return previousFormId;
  const nameForm = (...whose: string[]) => digest([ownerUid, storeId, accessToken, ...whose].join("/")).slice(0, 28);
  const first = findForm(call, nameForm(), accessToken);
  return first && isSomebodyElse(first, form) ? nameForm(form.name, form.phone) : nameForm();
}

function findForm(call: FunctionCall, formId: string, accessToken: string): PlainRecord | undefined {
  const form = isValidDocumentId(formId) ? call.rootDocuments.get(FORM_COLLECTION, formId) : undefined;
  return accessToken && form?.accessTokenHash === digest(accessToken) ? form : undefined;
}

function hasSameAnswers(earlier: PlainRecord | undefined, form: CustomerFormRecord): boolean {
  return Object.entries(form).every(([name, answer]) => hasSameContent(earlier?.[name], answer));
}

interface ReceivedForm {
  id: string;
  place: StorePlace;
  form: CustomerFormRecord;
  earlier: PlainRecord | undefined;
  /** True for the store's own form, when it comes neither with an order nor from a page of the online store. */
  makesCustomer: boolean;
}

/** Decides what the store's devices do next with the form. */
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
 * Returns the id of the customer that the form stands for, which is normally the form's own id. Somebody who fills in
 * the form on two devices becomes one customer, whichever of the two forms the store takes over first. Two people with
 * different documents don't, even if their family shares a phone.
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
 * Returns the form's entry for the store's inbox of orders, which takes the place of what the form said before. No other
 * form can take that place, whatever name and phone somebody writes into it. Undefined if the same entry waits there
 * already.
 */
function describeNews(
  call: FunctionCall,
  received: Pick<ReceivedForm, "id" | "place" | "form"> & { sectionId: string; now: string },
): (PlainRecord & { id: string }) | undefined {
  const { id, place, form, sectionId, now } = received;
  const source = "public_customer_form";
  const selectedProducts = form.selectedProducts.map((product) => nameProduct(call, place, product));
  const customerSnapshot = { ...form, id, publicFormId: id, source, selectedProducts };
  const entryId = `form-${id}`;
  const known = call.rootDocuments.get(BUYER_ORDER_COLLECTION, entryId);
  // A cart may already hold the form. It must not lose it because the same form came twice.
  const isRepeated = WAITING.includes(readText(known ?? {}, "status"));
  if (isRepeated && hasSameContent(known?.customerSnapshot, customerSnapshot)) return undefined;
  return {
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
  };
}

/** Adds the product's name, so that the till can name a product that it no longer has. */
function nameProduct(call: FunctionCall, { ownerUid, storeId }: StorePlace, product: SelectedFormProduct): PlainRecord {
  const { productId } = product;
  const stored = isValidDocumentId(productId) && call.accountDocuments(ownerUid).get("inventory", productId);
  const name = stored && stored.storeId === storeId ? readText(stored, "name") : "";
  return { ...product, ...(name && { name }) };
}
