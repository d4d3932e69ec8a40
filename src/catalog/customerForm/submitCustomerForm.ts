import { buyersClient } from "../../core/backend/buyersClient";
import { readRefusal } from "../../core/backend/refusals";
import { drawSecret } from "../../core/rules/codes";
import { toText } from "../../core/rules/text";
import { writeStored } from "../../core/runtime/deviceStorage";
import type { CustomerFormHolder } from "../../customers/customerFormConfig";
import { type CustomerFormRecord, type CustomerFormValues, describeCustomerForm } from "./customerFormValues";
import type { SelectedFormProduct } from "./formProducts";
import { getPublicClientAccessKey, keepSavedBuyer, readFormAccess, type SavedBuyer } from "./savedBuyer";

/** The request of `catalogPublicSubmitCustomerForm`. */
export interface CustomerFormSubmission {
  catalogId: string;
  /** The section of an online store's page whose form has questions of its own. */
  sectionId?: string;
  /** The id of the buyer's earlier form, which this one replaces. */
  previousFormId: string;
  /**
   * The secret that opens the form. It is created on the device, so that a form that is sent again after a lost answer
   * is only saved once.
   */
  accessToken: string;
  /**
   * True when the store should find the form among its orders. A form that belongs to an order arrives there with that
   * order.
   */
  createInboxEntry: boolean;
  form: CustomerFormRecord;
}

interface FilledForm {
  catalog: CustomerFormHolder & { id: string };
  values: CustomerFormValues;
  selectedProducts?: readonly SelectedFormProduct[];
  createInboxEntry?: boolean;
}

/** Sends the form, and stores on the device how the buyer can open it again. */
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
  const known = readFormAccess(catalogId);
  if (known.accessToken) return { previousFormId: known.formId, accessToken: known.accessToken };
  const accessToken = drawSecret();
  writeStored(getPublicClientAccessKey(catalogId), accessToken);
  return { previousFormId: "", accessToken };
}

/** Returns the reason for a refusal. Any other failure only means that the form didn't arrive. */
export function describeSubmissionFailure(error: unknown): string {
  return readRefusal(error) || "No se pudieron guardar tus datos. Revisa tu conexion e intenta de nuevo.";
}
