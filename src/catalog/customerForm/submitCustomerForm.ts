import { buyersClient } from "../../core/backend/buyersClient";
import { readRefusal } from "../../core/backend/refusals";
import { drawSecret } from "../../core/rules/codes";
import { toText } from "../../core/rules/text";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import type { CustomerFormHolder } from "../../customers/customerFormConfig";
import { type CustomerFormRecord, type CustomerFormValues, describeCustomerForm } from "./customerFormValues";
import type { SelectedFormProduct } from "./formProducts";
import { getPublicClientAccessKey, getPublicClientKey, keepSavedBuyer, type SavedBuyer } from "./savedBuyer";

/** Of `catalogPublicSubmitCustomerForm`. */
export interface CustomerFormSubmission {
  catalogId: string;
  /** Of an online store's page, whose form asks questions of its own. */
  sectionId?: string;
  /** The buyer's earlier form, which this one replaces. */
  previousFormId: string;
  /** Opens the form to whoever has it. The device draws it: a form whose answer got lost and that is sent again stands once. */
  accessToken: string;
  /** The store finds the form among its orders. One that belongs to an order comes with that. */
  createInboxEntry: boolean;
  form: CustomerFormRecord;
}

interface FilledForm {
  catalog: CustomerFormHolder & { id: string };
  values: CustomerFormValues;
  selectedProducts?: readonly SelectedFormProduct[];
  createInboxEntry?: boolean;
}

/** Sends what a buyer has filled in, and keeps on the device how they find it again. */
export async function submitPublicCustomerForm(filled: FilledForm): Promise<SavedBuyer> {
  const { catalog, values, selectedProducts, createInboxEntry = false } = filled;
  const form = describeCustomerForm(catalog, values, selectedProducts);
  const submission = { catalogId: catalog.id, ...readAccess(catalog.id), createInboxEntry, form };
  const answer = await buyersClient.submitCustomerForm<{ id?: string; accessToken?: string }>(
    submission satisfies CustomerFormSubmission,
  );
  const buyer = { ...form, id: toText(answer.id).trim() };
  keepSavedBuyer(catalog.id, buyer, toText(answer.accessToken).trim());
  return buyer;
}

function readAccess(catalogId: string): Pick<CustomerFormSubmission, "previousFormId" | "accessToken"> {
  const knownToken = readStored(getPublicClientAccessKey(catalogId));
  if (knownToken) return { previousFormId: readStored(getPublicClientKey(catalogId)) ?? "", accessToken: knownToken };
  const accessToken = drawSecret();
  writeStored(getPublicClientAccessKey(catalogId), accessToken);
  return { previousFormId: "", accessToken };
}

/** A refusal says why. Of anything else people can only know that it didn't arrive. */
export function describeSubmissionFailure(error: unknown): string {
  return readRefusal(error) || "No se pudieron guardar tus datos. Revisa tu conexion e intenta de nuevo.";
}
